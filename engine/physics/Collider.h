// The forms that things have for physics.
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

/// How the values of two touching colliders become one. Where they differ, the later mode of this list
/// counts.
ENGINE_ENUM(CombineMode, Average, Minimum, Multiply, Maximum)

struct PhysicsMaterial {
    ENGINE_RECORD(PhysicsMaterial)
    float friction = 0.6f;  // 0 slides forever
    float bounce = 0;       // 1 loses no speed
    CombineMode frictionCombine = CombineMode::Average, bounceCombine = CombineMode::Average;
};

/// The base of all colliders. One belongs to the nearest body on its object or above; without a body it
/// stands still, and whoever moves its object moves it. Everything may change at any time.
class Collider : public Component {
    ENGINE_CLASS(Collider)
public:
    Collider();
    ~Collider() override;

    /// The body it belongs to, or null.
    RigidBody* Body() const;
    /// A trigger stops nothing, and tells who enters and leaves it.
    bool IsTrigger() const { return trigger; }
    void SetTrigger(bool on);
    const PhysicsMaterial& Material() const { return material; }
    void SetMaterial(const PhysicsMaterial& value) { material = value; }

    /// The box along the world's axes that holds it, at the object's present place.
    Bounds WorldBounds() const;
    /// The nearest point of the collider; the point itself when it lies inside.
    Vector3 ClosestPoint(Vector3 point) const;
    /// Casts the ray at this collider alone, whatever its layer. Nothing when it starts inside.
    bool CastRay(const Ray& ray, float distance, RayHit& hit) const;
    /// Adds the corners of its surface, three for each triangle, at the object's present place. Round forms come as
    /// the boxes around them.
    void AddTriangles(std::vector<Vector3>& vertices) const;
    /// How many colliders are in touch with it now: those whose entering was told, and their leaving not yet.
    int ContactCount() const;

protected:
    void OnEnable() override;
    void OnDisable() override;

    /// To be called when something that MakeShape reads has changed.
    void ShapeChanged();

private:
    friend class Simulation;
    friend struct ColliderState;
    /// Its form at that scale, around `center` in the object's space (unscaled) and turned by `turn` there.
    virtual Shape MakeShape(Vector3 scale, Vector3& center, Quaternion& turn) const = 0;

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
    Shape MakeShape(Vector3 scale, Vector3& center, Quaternion& turn) const override;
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
    Shape MakeShape(Vector3 scale, Vector3& center, Quaternion& turn) const override;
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
    Shape MakeShape(Vector3 scale, Vector3& center, Quaternion& turn) const override;
    Vector3 center;
    float radius = 0.5f, height = 2;
    CapsuleAxis axis = CapsuleAxis::Y;
};

/// Triangles as they are, for what stands still or is kinematic; or the convex hull around them, for all.
class MeshCollider : public Collider {
    ENGINE_CLASS(MeshCollider)
public:
    const std::shared_ptr<CollisionMesh>& Mesh() const { return mesh; }
    void SetMesh(std::shared_ptr<CollisionMesh> value) { mesh = std::move(value), ShapeChanged(); }
    bool IsConvex() const { return convex; }
    void SetConvex(bool on) { convex = on, ShapeChanged(); }

private:
    Shape MakeShape(Vector3 scale, Vector3& center, Quaternion& turn) const override;
    std::shared_ptr<CollisionMesh> mesh;
    bool convex = false;
};

/// What OnCollisionEnter and its like are told. It lasts as long as the call.
struct Collision {
    struct Point {
        Vector3 point, normal;  // towards this object
    };
    Collider& own;
    Collider& other;
    Vector3 relativeVelocity;  // of the other, as it was before they touched
    std::span<const Point> points;

    /// That of the other's body, or of the collider when it has none.
    SceneObject& Object() const;
};

}  // namespace engine
