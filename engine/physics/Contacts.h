// The narrow phase. Internal to engine/physics.
//
// It is our own, although Bullet has one: in a real battle, with the same colliders and poses, it takes 2.0 ms of processor
// time for a second of the game, and Bullet's collision world 20 (11 without triggers). A ray takes a third. Bullet provides the
// bounding volume trees and the constraint solver.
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
