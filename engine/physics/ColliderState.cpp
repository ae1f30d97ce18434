/*
 * Keeps a collider's shape, pose and boxes in step with its scene object. Update rebuilds the
 * shape if needed and moves it for the simulation, while SceneBox answers from its own cache and
 * leaves the simulated pose alone. Both compare transform versions, and a rebuild resets the two
 * stored versions to 0 so that each notices it.
 */
#include "engine/physics/ColliderState.h"

#include "engine/base/Log.h"
#include "engine/physics/BodyState.h"

namespace engine {
namespace {

// Being squared, it allows a relative difference of 1e-4: a uniform scale of 2 may drift to about
// 2.0002.
constexpr float kSameScale = 1e-8f;  // the squared relative difference up to which a shape is kept

}  // namespace

bool ColliderState::IsDynamic() const {
    return body && body->IsDynamic();
}

void ColliderState::UpdateShape() {
    const Vector3 now = Object().WorldScale();
    // A scale that isn't finite leaves shapeChanged set, so a pending rebuild is tried again
    // later.
    if (!IsFinite(now) || (!shapeChanged && LengthSquared(now - scale) <= kSameScale * LengthSquared(scale)))
        return;
    shapeChanged = false;
    // Without this, Update would miss a rebuild that SceneBox triggered, as shapeChanged is
    // already cleared by then.
    transformVersion = sceneBoxVersion = 0;
    scale = now;
    center = {};
    localRotation = {};
    shape = owner.MakeShape(scale, center, localRotation);
    const Aabb reach = shape.Bounds(Pose());
    if (!IsFinite(reach.min) || !IsFinite(reach.max) || !IsFinite(center)) {
        LogError("{0}: the collider touches nothing, its size is not a number", Object().Path());
        shape = {};
        center = {};
    }
    if (body) body->massChanged = true;
}

Pose ColliderState::ScenePose() const {
    const Quaternion rotation = Object().Rotation();
    // The centre is stored unscaled: an offset of 1 at scale 2 lies 2 away from the object.
    return Pose::At(Object().Position() + rotation * Scale(center, scale), rotation * localRotation);
}

const Aabb& ColliderState::SceneBox() {
    const std::uint32_t version = Object().TransformVersion();
    if (shapeChanged || version != sceneBoxVersion) {
        UpdateShape();
        sceneBox = shape.Bounds(ScenePose());
        sceneBoxVersion = version;
    }
    return sceneBox;
}

bool ColliderState::Update() {
    const std::uint32_t version = Object().TransformVersion();
    if (!shapeChanged && version == transformVersion) return false;
    UpdateShape();
    // Must follow UpdateShape, which zeroes the version when it rebuilds.
    const bool isNewShape = std::exchange(transformVersion, version) == 0;
    const Pose now = ScenePose();
    if (!IsFinite(now.origin) || !IsFinite(now.x) || !IsFinite(now.y)) {
        LogError("{0}: the collider stays where it was, its new place is not a number", Object().Path());
        return false;
    }
    // The usual case for a moving body: the step has put its colliders there already.
    const auto isSame = [](Vector3 a, Vector3 b) { return LengthSquared(a - b) < 1e-9f; };
    if (!isNewShape && body && isSame(now.origin, pose.origin) && isSame(now.x, pose.x) &&
        isSame(now.y, pose.y))
        return false;
    Place(now);
    if (body) local = Pose::At(body->position, body->rotation).Relative(pose);
    return true;
}

// Climbs from the object to the body's, applying each local rotation before the local position: a
// centre of (0, 0, 1) under a half turn about Y at (1, 0, 0) becomes (1, 0, -1). Needs a body, and
// gives nothing if the climb passes the root without meeting it.
std::optional<Pose> ColliderState::RigidPoseInBody() const {
    if (shapeChanged || transformVersion == 0 || LengthSquared(scale - Vector3::One()) > kSameScale)
        return std::nullopt;
    Vector3 position = center;
    Quaternion rotation = localRotation;
    for (const SceneObject *at = object, *top = &body->Object(); at != top; at = at->Parent()) {
        if (!at || at->LocalScale() != Vector3::One()) return std::nullopt;
        if (const Quaternion turn = at->LocalRotation(); turn != Quaternion()) {
            position = turn * position;
            rotation = turn * rotation;
        }
        position += at->LocalPosition();
    }
    if (!IsFinite(position) || !IsFinite(rotation)) return std::nullopt;
    return Pose::At(position, rotation);
}

void ColliderState::Place(const Pose& at) {
    pose = at;
    box = shape.LooseBounds(pose);
}

}  // namespace engine
