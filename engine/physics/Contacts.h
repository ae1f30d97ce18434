// The narrow phase. Internal to engine/physics.
#pragma once

#include <span>

#include "engine/physics/Shape.h"

namespace engine {

/// A triangle of a mesh shape, scaled and prepared for many tests.
struct MeshTriangle {
    Float4 min, max;  // its AABB
    TriangleBvh::Triangle triangle;
    Vector3 normal;   // of length 1
    int convexEdges;  // see TriangleBvh::ConvexEdges
};

/// One side of a test.
struct PlacedShape {
    const Shape& shape;
    const Pose& pose;
    std::span<const MeshTriangle> triangles;  // of a mesh: at least those near the other side
};

/// A contact point between two shapes that touch or nearly touch, in world space.
struct Contact {
    Vector3 point;   // on the second shape
    Vector3 normal;  // from the second shape to the first
    float distance;  // separation; negative is penetration depth
};

/// Appends the contacts closer than `margin`. Meshes are one-sided, and two meshes never collide.
void FindContacts(const PlacedShape& a, const PlacedShape& b, float margin, std::vector<Contact>& contacts);
/// Whether they intersect; a mesh counts as a two-sided surface.
bool Overlap(const PlacedShape& a, const PlacedShape& b);

}  // namespace engine
