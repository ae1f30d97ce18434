#include "engine/physics/BodyState.h"

#include "engine/base/Log.h"

namespace engine {

namespace {

/// Where the scale is 0, so is the result.
Vector3 Unscaled(Vector3 v, Vector3 scale) {
    const auto part = [](float value, float by) { return std::abs(by) > 1e-6f ? value / by : 0; };
    return {part(v.x, scale.x), part(v.y, scale.y), part(v.z, scale.z)};
}

bool IsUnscaled(const SceneObject& object) {
    return object.LocalScale() == Vector3::One() && (!object.Parent() || IsUnscaled(*object.Parent()));
}

}  // namespace

BodyState::BodyState(RigidBody& owner)
    : owner(owner), bullet(btRigidBody::btRigidBodyConstructionInfo(1, nullptr, nullptr)) {}

void BodyState::WakeUp() {
    asleep = false;
    restSeconds = 0;
}

void BodyState::SyncBulletBody() {
    const Vector3 middle = position + rotation * offset;
    bullet.setCenterOfMassTransform(
        btTransform(btQuaternion(rotation.x, rotation.y, rotation.z, rotation.w), ToBullet(middle)));
    bullet.updateInertiaTensor();
}

void BodyState::UpdateMass() {
    massChanged = false;
    const Vector3 written = Object().WorldScale(), scale = IsFinite(written) ? written : Vector3::One();
    float volume = 0;
    Vector3 middle;
    for (const ColliderState* collider : colliders) {
        if (collider->owner.IsTrigger()) continue;
        volume += collider->shape.Volume();
        middle += collider->local.ToWorld(collider->shape.Centroid()) * collider->shape.Volume();
    }
    if (owner.ownCenterOfMass)
        center = owner.centerOfMass;
    else if (volume > 0)
        center = Unscaled(middle / volume, scale);
    else
        center = {};

    offset = Scale(center, scale);

    // The inertia tensor is diagonal in the body's axes: vehicles and crates are built along them.
    Vector3 inertia = volume > 0 ? Vector3() : Vector3::One() * (0.1f * owner.mass);
    for (const ColliderState* collider : colliders) {
        if (collider->owner.IsTrigger() || volume <= 0) continue;
        const Pose& at = collider->local;
        const Vector3 own = collider->shape.Inertia();
        const Vector3 off = at.ToWorld(collider->shape.Centroid()) - offset;
        const Vector3 turned =
            Scale(at.x, at.x) * own.x + Scale(at.y, at.y) * own.y + Scale(at.z, at.z) * own.z;
        inertia += (turned + Vector3::One() * LengthSquared(off) - Scale(off, off)) *
                   (owner.mass * collider->shape.Volume() / volume);
    }
    // Nothing pulls a kinematic body along.
    bullet.setMassProps(IsDynamic() ? owner.mass : 0, ToBullet(IsDynamic() ? inertia : Vector3()));
    SyncBulletBody();
}

void BodyState::Show(Vector3 at, Quaternion turned) {
    SceneObject& object = Object();
    object.SetPose(at, turned);
    shownPosition = object.Position();
    shownRotation = object.Rotation();
    transformVersion = object.TransformVersion();
}

void BodyState::ReadTransform() {
    SceneObject& object = Object();
    const std::uint32_t version = object.TransformVersion();
    if (version == transformVersion) return;
    transformVersion = version;
    const Vector3 writtenPosition = object.Position();
    const Quaternion writtenRotation = object.Rotation();
    if (!IsFinite(writtenPosition) || !IsFinite(writtenRotation)) {
        LogError("{0}: the body stays where it was, its new place is not a number", object.Path());
        return Show(position, rotation);
    }
    // Only the written part counts: the other may lag behind the body through interpolation.
    Teleport(writtenPosition == shownPosition ? position : writtenPosition,
             writtenRotation == shownRotation ? rotation : writtenRotation);
}

bool BodyState::ReadColliders() {
    // The colliders of an active body have moved in the world, but usually not within the body. Their local
    // transforms tell that without the cost of computing their world transforms.
    const bool isRigid = IsActive() && IsUnscaled(Object());
    const Pose at = Pose::At(position, rotation);
    bool changed = false;
    for (ColliderState* collider : colliders) {
        const std::optional<Pose> local = isRigid ? collider->RigidPoseInBody() : std::nullopt;
        if (!local) {
            changed |= collider->Update();
        } else if (moved || *local != collider->local) {
            collider->local = *local;
            collider->Place(at * *local);
            changed = true;
        }
    }
    return changed;
}

void BodyState::PlaceColliders() {
    const Pose at = Pose::At(position, rotation);
    for (ColliderState* collider : colliders)
        collider->Place(at * collider->local);
}

void BodyState::Teleport(Vector3 newPosition, Quaternion newRotation) {
    if (newPosition != position) position = lastPosition = newPosition;
    if (newRotation != rotation) rotation = lastRotation = newRotation;
    shownPosition = Object().Position();
    shownRotation = Object().Rotation();
    transformVersion = Object().TransformVersion();
    moved = true;
    WakeUp();
    SyncBulletBody();
}

}  // namespace engine
