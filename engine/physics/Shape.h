// Collision shapes and their queries. Inputs and results are in world space.
#pragma once

#include <memory>

#include "engine/physics/Hull.h"
#include "engine/physics/TriangleBvh.h"

namespace engine {

/// A hit on a surface.
struct SurfacePoint {
    Vector3 point, normal;  // outward
    float distance = 0;     // negative inside a solid
};

struct Shape {
    enum class Kind { None, Box, Sphere, Capsule, Hull, Mesh };

    Kind kind = Kind::None;
    float radius = 0;  // of spheres and capsules
    float reach = 0;   // of a capsule: half the length of its axis segment, along y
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
    /// Cheaper, and not as tight for a hull.
    Aabb LooseBounds(const Pose& at) const { return hull.points.empty() ? Bounds(at) : hull.bounds.At(at); }
    float Volume() const;
    /// The diagonal inertia tensor for unit mass, about its centroid.
    Vector3 Inertia() const;
    Vector3 Centroid() const { return kind == Kind::Hull ? hull.center : Vector3(); }
    /// The radius of an inscribed sphere.
    float Thickness() const;
    TriangleBvh::Triangle Triangle(std::uint32_t index) const;

    /// The first hit before `hit.distance`. Rays that start inside and back faces don't hit. The direction is
    /// normalized.
    bool CastRay(const Pose& at, Vector3 origin, Vector3 direction, SurfacePoint& hit) const;
    /// The same for a swept sphere. One that overlaps the shape at the start does not hit.
    bool CastSphere(const Pose& at, Vector3 origin, float sphereRadius, Vector3 direction,
                    SurfacePoint& hit) const;
    /// The nearest point of the surface, if it is nearer than `within`.
    bool FindNearest(const Pose& at, Vector3 point, float within, SurfacePoint& nearest) const;
};

}  // namespace engine
