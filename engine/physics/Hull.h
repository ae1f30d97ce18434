// A convex polyhedron: the contact shape of boxes and convex meshes.
#pragma once

#include <span>
#include <vector>

#include "engine/physics/Geometry.h"

namespace engine {

struct Hull {
    struct Face {
        Vector3 normal;    // outward
        float offset;      // Dot(normal, point) of its plane
        int first, count;  // in `loops`; (B-A) x (C-A) points outward
    };
    std::vector<Vector3> points;
    std::vector<Face> faces;
    std::vector<int> loops;      // vertex indices around the faces
    std::vector<Vector3> edges;  // unique edge directions, for the separating-axis test
    Aabb bounds;                 // of the points; not kept by Place
    Vector3 center;

    static Hull OfBox(Vector3 half);
    /// The hull around these points, simplified to at most kMaxPoints; without faces when they are all on one
    /// plane.
    static Hull Around(std::span<const Vector3> points);
    static constexpr int kMaxPoints = 64;
    Hull Scaled(Vector3 scale) const;

    /// Overwrites `to` with this hull transformed by `pose`, reusing its memory.
    void Place(const Pose& pose, Hull& to) const;
    float Volume() const;

private:
    void Finish();
};

}  // namespace engine
