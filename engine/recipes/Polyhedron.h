// Convex polyhedra, the building blocks of model recipes.
#pragma once

#include <span>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

/// The normal of a planar or nearly planar polygon; zero for a degenerate one.
Vector3 NormalOf(std::span<const Vector3> vertices);

/// Always convex, so that it can be clipped and bevelled by planes.
class Polyhedron {
public:
    struct Face {
        std::vector<Vector3> vertices;  // wound like the triangles of Mesh
        Vector3 normal;
        int bevel = 0;  // 0 for an original face, otherwise made by bevelling
    };
    std::vector<Face> faces;

    static Polyhedron Box(Vector3 size);
    /// The convex hull of these points. Throws when they are coplanar.
    static Polyhedron Around(std::span<const Vector3> points);
    /// A prism or cone around the y axis with `sides` sides; either radius may be 0.
    static Polyhedron Cylinder(float lower, float upper, float height, int sides);

    /// Clips it by a plane and caps the cut with a face.
    void Cut(Vector3 normal, float distance, int bevel = 0);
    /// Cuts all edges sharper than `sharpest` degrees, so that the new faces are `width` wide.
    void Bevel(float width, float sharpest = 25);
};

}  // namespace engine
