// Solid bodies with flat faces: what recipes are made of.
#pragma once

#include <span>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

/// Bulges outwards everywhere, so that it can be cut and bevelled by planes.
class Polyhedron {
public:
    struct Face {
        std::vector<Vector3> vertices;  // seen from outside: as Mesh wants its triangles
        Vector3 normal;
        int bevel = 0;  // 0 for a face of the shape itself, else made by softening an edge
    };
    std::vector<Face> faces;

    static Polyhedron Box(Vector3 size);
    /// The smallest one that holds all these points. Throws when they lie in one plane.
    static Polyhedron Around(std::span<const Vector3> points);
    /// A prism or cone around the y axis with `sides` corners; either radius may be 0.
    static Polyhedron Cylinder(float lower, float upper, float height, int sides);

    /// Takes away what lies on the plane's outer side; the cut becomes a face.
    void Cut(Vector3 normal, float distance, int bevel = 0);
    /// Cuts all edges sharper than `sharpest` degrees, so that the new faces are `width` wide.
    void Bevel(float width, float sharpest = 25);
};

}  // namespace engine
