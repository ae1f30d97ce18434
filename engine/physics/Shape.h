// The form of a collider, and what rays, balls and points meet on it. Places and results are the world's.
#pragma once

#include <memory>

#include "engine/physics/Hull.h"
#include "engine/physics/TriangleBvh.h"

namespace engine {

/// Where something met the surface.
struct SurfacePoint {
    Vector3 point, normal;  // outward
    float distance = 0;     // below 0 for a point inside of a solid
};

struct Shape {
    enum class Kind { None, Box, Sphere, Capsule, Hull, Mesh };

    Kind kind = Kind::None;
    float radius = 0;  // of spheres and capsules
    float reach = 0;   // of a capsule: from its middle to the centres of its caps, along y
    Vector3 half;      // of a box
    Hull hull;         // of boxes and convex meshes
    std::shared_ptr<const TriangleBvh> triangles;
    Vector3 scale = Vector3::One();  // of the triangles; above 0

    static Shape OfBox(Vector3 half);
    static Shape OfSphere(float radius);
    static Shape OfCapsule(float radius, float reach);
    /// None when it is flat.
    static Shape OfHull(Hull hull);
    /// None when it is flat by its scale; mirrored by a scale below 0.
    static Shape OfMesh(std::shared_ptr<const TriangleBvh> triangles, Vector3 scale);

    bool IsRound() const { return kind == Kind::Sphere || kind == Kind::Capsule; }
    Aabb Bounds(const Pose& at) const;
    float Volume() const;
    /// For a mass of 1 around its own middle.
    Vector3 Inertia() const;
    Vector3 Centroid() const { return kind == Kind::Hull ? hull.center : Vector3(); }
    /// The radius of a ball that fits in everywhere.
    float Thickness() const;
    TriangleBvh::Triangle Triangle(std::uint32_t index) const;

    /// The first hit before `hit.distance`. A ray that starts inside meets nothing, nor does one that meets a
    /// triangle from behind. The direction has length 1.
    bool CastRay(const Pose& at, Vector3 origin, Vector3 direction, SurfacePoint& hit) const;
    /// The same for a ball. One that touches the shape from the start meets nothing.
    bool CastSphere(const Pose& at, Vector3 origin, float ball, Vector3 direction, SurfacePoint& hit) const;
    /// The nearest point of the surface, if it is nearer than `within`.
    bool FindNearest(const Pose& at, Vector3 point, float within, SurfacePoint& nearest) const;
};

/// A place where two shapes touch, or nearly do.
struct Contact {
    Vector3 point;   // on the second shape
    Vector3 normal;  // from the second shape to the first
    float distance;  // below 0 as deep as they overlap
};

/// Adds the contacts that are nearer than `margin`. A mesh is solid from its front only, and two meshes never
/// touch.
void FindContacts(const Shape& a, const Pose& atA, const Shape& b, const Pose& atB, float margin,
                  std::vector<Contact>& contacts);
/// Whether they share any point; a mesh is its surface, from both sides.
bool Overlap(const Shape& a, const Pose& atA, const Shape& b, const Pose& atB);

}  // namespace engine
