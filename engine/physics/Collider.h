// Colliders: the shapes of objects for physics.
#pragma once

#include <memory>
#include <span>

#include "engine/physics/CollisionMesh.h"
#include "engine/scene/Component.h"

namespace engine {

class RigidBody;
struct ColliderState;
struct RayHit;
struct Shape;

/// How the materials of two colliders are combined. When their modes differ, the later one in this list wins.
ENGINE_ENUM(CombineMode, Average, Minimum, Multiply, Maximum)

struct PhysicsMaterial {
    ENGINE_RECORD(PhysicsMaterial)
    float friction = 0.6f;  // 0 slides forever
    float bounce = 0;       // restitution; 1 loses no speed
    CombineMode frictionCombine = CombineMode::Average, bounceCombine = CombineMode::Average;
};

/// The base of all colliders. A collider belongs to the nearest body on its object or an ancestor; without
/// one it is static and follows its object. All properties may change at any time.
class Collider : public Component {
    ENGINE_CLASS(Collider)
public:
    Collider();
    ~Collider() override;

    /// The body it belongs to, or null.
    RigidBody* Body() const;
    /// A trigger has no collision response, and reports what enters and leaves it.
    bool IsTrigger() const { return trigger; }
    void SetTrigger(bool on);
    const PhysicsMaterial& Material() const { return material; }
    void SetMaterial(const PhysicsMaterial& value) { material = value; }

    /// Its world-space AABB at the object's current transform.
    Bounds WorldBounds() const;
    /// The nearest point of the collider; the point itself when it lies inside.
    Vector3 ClosestPoint(Vector3 point) const;
    /// Casts the ray at this collider alone, whatever its layer. Nothing when it starts inside.
    bool CastRay(const Ray& ray, float distance, RayHit& hit) const;
    /// Appends its surface as world-space triangles, three vertices each. Round shapes are replaced by their
    /// bounding boxes.
    void AddTriangles(std::vector<Vector3>& vertices) const;
    /// The number of colliders that have been reported as entering and not yet as leaving.
    int ContactCount() const;

protected:
    void OnEnable() override;
    void OnDisable() override;

    /// To be called when something that MakeShape reads has changed.
    void ShapeChanged();

private:
    friend class Simulation;
    friend struct ColliderState;
    /// Builds its shape at that scale, and outputs its unscaled centre and rotation in the object's space.
    virtual Shape MakeShape(Vector3 scale, Vector3& center, Quaternion& localRotation) const = 0;

    bool trigger = false;
    PhysicsMaterial material;
    std::unique_ptr<ColliderState> state;
};

class BoxCollider : public Collider {
    ENGINE_CLASS(BoxCollider)
public:
    Vector3 Center() const { return center; }
    void SetCenter(Vector3 value) { center = value, ShapeChanged(); }
    Vector3 Size() const { return size; }
    void SetSize(Vector3 value) { size = value, ShapeChanged(); }

private:
    Shape MakeShape(Vector3 scale, Vector3& center, Quaternion& localRotation) const override;
    Vector3 center, size = Vector3::One();
};

class SphereCollider : public Collider {
    ENGINE_CLASS(SphereCollider)
public:
    Vector3 Center() const { return center; }
    void SetCenter(Vector3 value) { center = value, ShapeChanged(); }
    float Radius() const { return radius; }
    void SetRadius(float value) { radius = value, ShapeChanged(); }

private:
    Shape MakeShape(Vector3 scale, Vector3& center, Quaternion& localRotation) const override;
    Vector3 center;
    float radius = 0.5f;
};

ENGINE_ENUM(CapsuleAxis, X, Y, Z)

class CapsuleCollider : public Collider {
    ENGINE_CLASS(CapsuleCollider)
public:
    Vector3 Center() const { return center; }
    void SetCenter(Vector3 value) { center = value, ShapeChanged(); }
    float Radius() const { return radius; }
    void SetRadius(float value) { radius = value, ShapeChanged(); }
    /// From tip to tip.
    float Height() const { return height; }
    void SetHeight(float value) { height = value, ShapeChanged(); }
    CapsuleAxis Axis() const { return axis; }
    void SetAxis(CapsuleAxis value) { axis = value, ShapeChanged(); }

private:
    Shape MakeShape(Vector3 scale, Vector3& center, Quaternion& localRotation) const override;
    Vector3 center;
    float radius = 0.5f, height = 2;
    CapsuleAxis axis = CapsuleAxis::Y;
};

/// A concave triangle mesh, for static and kinematic objects only, or its convex hull.
class MeshCollider : public Collider {
    ENGINE_CLASS(MeshCollider)
public:
    const std::shared_ptr<CollisionMesh>& Mesh() const { return mesh; }
    void SetMesh(std::shared_ptr<CollisionMesh> value) { mesh = std::move(value), ShapeChanged(); }
    bool IsConvex() const { return convex; }
    void SetConvex(bool on) { convex = on, ShapeChanged(); }

private:
    Shape MakeShape(Vector3 scale, Vector3& center, Quaternion& localRotation) const override;
    std::shared_ptr<CollisionMesh> mesh;
    bool convex = false;
};

/// The argument of OnCollisionEnter and its like; valid during the call.
struct Collision {
    struct Point {
        Vector3 point, normal;  // towards this object
    };
    Collider& own;
    Collider& other;
    Vector3 relativeVelocity;  // of the other, before the impact
    std::span<const Point> points;

    /// That of the other's body, or of the collider when it has none.
    SceneObject& Object() const;
};

}  // namespace engine
