#include "engine/physics/Collider.h"

#include "engine/base/Log.h"
#include "engine/physics/Simulation.h"

ENGINE_MEMBERS(engine::PhysicsMaterial) {
    members.Field("friction", &engine::PhysicsMaterial::friction);
    members.Field("bounce", &engine::PhysicsMaterial::bounce);
    members.Field("frictionCombine", &engine::PhysicsMaterial::frictionCombine);
    members.Field("bounceCombine", &engine::PhysicsMaterial::bounceCombine);
}
ENGINE_MEMBERS(engine::Collider, engine::Component) {
    members.Field("trigger", &engine::Collider::trigger);
    members.Field("material", &engine::Collider::material);
}
ENGINE_MEMBERS(engine::BoxCollider, engine::Collider) {
    members.Field("center", &engine::BoxCollider::center);
    members.Field("size", &engine::BoxCollider::size);
}
ENGINE_MEMBERS(engine::SphereCollider, engine::Collider) {
    members.Field("center", &engine::SphereCollider::center);
    members.Field("radius", &engine::SphereCollider::radius);
}
ENGINE_MEMBERS(engine::CapsuleCollider, engine::Collider) {
    members.Field("center", &engine::CapsuleCollider::center);
    members.Field("radius", &engine::CapsuleCollider::radius);
    members.Field("height", &engine::CapsuleCollider::height);
    members.Field("axis", &engine::CapsuleCollider::axis);
}
ENGINE_MEMBERS(engine::MeshCollider, engine::Collider) {
    members.Field("mesh", &engine::MeshCollider::mesh);
    members.Field("convex", &engine::MeshCollider::convex);
}

namespace engine {
namespace {

Vector3 Absolute(Vector3 v) {
    return {std::abs(v.x), std::abs(v.y), std::abs(v.z)};
}
float Largest(Vector3 v) {
    return std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)});
}

}  // namespace

Collider::Collider() : state(std::make_unique<ColliderState>(*this)) {}
Collider::~Collider() = default;

void Collider::OnEnable() {
    Simulation::Current().Add(*state);
}
void Collider::OnDisable() {
    Simulation::Current().Remove(*state);
}

RigidBody* Collider::Body() const {
    return state->body ? &state->body->owner : GetObject().GetInParents<RigidBody>();
}

void Collider::SetTrigger(bool on) {
    if (trigger == on) return;
    trigger = on;
    ShapeChanged();
    if (state->running) Simulation::Current().EndPairs(*state);
}

void Collider::ShapeChanged() {
    state->shapeChanged = true;
    if (state->running) Simulation::Current().RemakeShape(*state);
}

Bounds Collider::WorldBounds() const {
    const Aabb& box = state->SceneBox();
    return Bounds::FromMinMax(box.min, box.max);
}

Vector3 Collider::ClosestPoint(Vector3 point) const {
    state->UpdateShape();
    SurfacePoint nearest;
    const bool found = state->shape.FindNearest(state->ScenePose(), point, INFINITY, nearest);
    return found && nearest.distance > 0 ? nearest.point : point;
}

bool Collider::CastRay(const Ray& ray, float distance, RayHit& hit) const {
    state->UpdateShape();
    SurfacePoint on{{}, {}, distance};
    if (!state->shape.CastRay(state->ScenePose(), ray.origin, Normalized(ray.direction), on)) return false;
    hit = {on.point, on.normal, on.distance, const_cast<Collider*>(this)};
    return true;
}

void Collider::AddTriangles(std::vector<Vector3>& vertices) const {
    state->UpdateShape();
    const Shape& shape = state->shape;
    const Pose pose = state->ScenePose();
    if (shape.kind == Shape::Kind::None) return;
    if (shape.kind == Shape::Kind::Mesh) {
        for (std::uint32_t i = 0; i < shape.triangles->Triangles().size(); ++i) {
            for (const Vector3 vertex : shape.Triangle(i).vertices)
                vertices.push_back(pose.ToWorld(vertex));
        }
        return;
    }
    const Hull hull =
        shape.IsRound() ? Hull::OfBox({shape.radius, shape.radius + shape.reach, shape.radius}) : shape.hull;
    for (const Hull::Face& face : hull.faces) {
        for (int i = 2; i < face.count; ++i) {
            for (const int k : {0, i - 1, i})
                vertices.push_back(pose.ToWorld(hull.points[hull.loops[face.first + k]]));
        }
    }
}

int Collider::ContactCount() const {
    return static_cast<int>(std::count_if(state->pairs.begin(), state->pairs.end(),
                                          [](const Pair* pair) { return pair->notified; }));
}

Shape BoxCollider::MakeShape(Vector3 scale, Vector3& middle, Quaternion&) const {
    middle = center;
    return Shape::OfBox(Absolute(Scale(size, scale)) * 0.5f);
}

Shape SphereCollider::MakeShape(Vector3 scale, Vector3& middle, Quaternion&) const {
    middle = center;
    return Shape::OfSphere(std::abs(radius) * Largest(scale));
}

Shape CapsuleCollider::MakeShape(Vector3 scale, Vector3& middle, Quaternion& localRotation) const {
    middle = center;
    scale = Absolute(scale);
    float along = scale.y, across = std::max(scale.x, scale.z);
    if (axis == CapsuleAxis::X) {
        localRotation = Quaternion::Euler(0, 0, -90);
        along = scale.x;
        across = std::max(scale.y, scale.z);
    } else if (axis == CapsuleAxis::Z) {
        localRotation = Quaternion::Euler(90, 0, 0);
        along = scale.z;
        across = std::max(scale.x, scale.y);
    }
    const float thick = std::abs(radius) * across;
    return Shape::OfCapsule(thick, std::max(std::abs(height) * along / 2 - thick, 0.0f));
}

Shape MeshCollider::MakeShape(Vector3 scale, Vector3&, Quaternion&) const {
    if (!mesh || mesh->TriangleCount() == 0) return {};
    if (convex) {
        Shape shape = Shape::OfHull(mesh->GetHull().Scaled(scale));
        if (shape.kind == Shape::Kind::None)
            LogError("{0}: the mesh {1} is flat and can't be a convex collider", GetObject().Path(),
                     mesh->Path());
        return shape;
    }
    return Shape::OfMesh(mesh->Triangles(), scale);
}

SceneObject& Collision::Object() const {
    RigidBody* const body = other.Body();
    return body ? body->GetObject() : other.GetObject();
}

}  // namespace engine
