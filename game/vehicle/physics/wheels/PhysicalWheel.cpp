/*
 * Copies the pose of a WheelCollider to the visible parts once per physics step. SetTorque only
 * stores a roll angle, which the next Calculate uses up, while Turn goes straight to the collider.
 * Calculate moves the wheel first, because the damper is then stretched towards the wheel's new
 * position. ResetObject must come before the first Calculate, or the smoothed height starts from
 * 0.
 */
#include "game/vehicle/physics/wheels/PhysicalWheel.h"

#include "engine/base/Log.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/Queries.h"
#include "engine/physics/WheelCollider.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

ENGINE_MEMBERS(VQ::Physics::PhysicalWheel, VQ::Physics::PhysicObject) {
    members.Field("visualTransform", &PhysicalWheel::visualTransform);
    members.Field("damper", &PhysicalWheel::damper);
    members.Field("joint", &PhysicalWheel::joint);
    members.Field("isDriving", &PhysicalWheel::isDriving);
    members.Field("isTurning", &PhysicalWheel::isTurning);
    members.Field("steeringRatio", &PhysicalWheel::steeringRatio);
}

namespace VQ::Physics {
namespace {

// The offset is in the parent's space, so the world position is set first and then read back as a
// local one.
void PlaceWithOffset(SceneObject& object, Vector3 position, Vector3 localOffset) {
    object.SetPosition(position);
    object.SetLocalPosition(object.LocalPosition() + localOffset);
}

}  // namespace

void PhysicalWheel::OnCreate() {
    wheelCollider = GetObject().Get<WheelCollider>();
    visualInitialLocalPos = visualTransform->LocalPosition();
    // A damper without a usable mesh disables the joint too, so neither is moved later.
    if (damper && !SetUpDamper()) damper = joint = nullptr;
    if (joint) jointInitialPos = joint->LocalPosition();
}

bool PhysicalWheel::SetUpDamper() {
    const MeshRenderer* const renderer = damper->Get<MeshRenderer>();
    if (!renderer || !renderer->SharedMesh()) {
        LogError(renderer ? "Damper mesh not found!" : "Damper mesh filter component not found!");
        return false;
    }
    const float meshLength = renderer->LocalBounds().Size().z;
    damperLocalPos = damper->LocalRotation() * Vector3{0, 0, -meshLength * damper->LocalScale().z};
    // A mesh 0.5 long gives 2 per unit, so a span of 0.6 needs a z scale of 1.2.
    damperScalePerUnit = 1 / meshLength;
    return true;
}

void PhysicalWheel::OnDisable() {
    if (!visualTransform) return;
    // Goes back to the rest pose, since Calculate no longer moves the wheel while it is disabled.
    visualTransform->SetLocalPosition(visualInitialLocalPos);
    visualTransform->SetLocalRotation(Quaternion::Identity());
}

void PhysicalWheel::ResetObject() {
    lastVisualPosY = visualTransform->Position().y;
}

void PhysicalWheel::Calculate() {
    if (!IsEnabled()) return;
    Vector3 position;
    Quaternion rotation;
    wheelCollider->GetPose(position, rotation);
    // Only the world height is smoothed; x and z follow the collider exactly, so the wheel doesn't
    // trail behind the vehicle.
    position.y = lastVisualPosY = Lerp(lastVisualPosY, position.y, VISUAL_SMOOTHNESS);
    PlaceWithOffset(*visualTransform, position, visualInitialLocalPos);
    if (joint) PlaceWithOffset(*joint, position, jointInitialPos);

    if (isDriving) {
        // Clearing the angle keeps a step without a new SetTorque from rolling the wheel again.
        // Normalizing stops rounding errors from building up, as each result is the next step's
        // input.
        const Quaternion roll = Quaternion::AngleAxis(std::exchange(angularVelocity, 0), Vector3::Right());
        visualTransform->SetLocalRotation(Normalized(visualTransform->LocalRotation() * roll));
    } else {
        visualTransform->SetRotation(rotation);
    }
    if (damper) StretchDamper();
}

void PhysicalWheel::StretchDamper() {
    const Vector3 span = visualTransform->LocalPosition() - damperLocalPos;
    const Vector3 scale = damper->LocalScale();
    damper->SetLocalScale({scale.x, scale.y, Length(span) * damperScalePerUnit});
    damper->SetLocalRotation(Quaternion::LookRotation(span));
}

float PhysicalWheel::Radius() const {
    return wheelCollider->Radius();
}

bool PhysicalWheel::IsOnTheGround() const {
    return wheelCollider->IsGrounded();
}

void PhysicalWheel::SetTorque(float distance) {
    // Replaces an angle that is still waiting instead of adding to it.
    if (isDriving && IsEnabled()) angularVelocity = RollAngle(distance);
}

void PhysicalWheel::Turn(float value) {
    if (isTurning) wheelCollider->SetSteerAngle(steeringRatio * value);
}

// Without ground contact both outputs become zero vectors and the result is false.
bool PhysicalWheel::TryGetGroundTouchHit(Vector3& hitPoint, Vector3& hitNormal) {
    const std::optional<RayHit> hit = wheelCollider->GroundHit();
    hitPoint = hit ? hit->point : Vector3();
    hitNormal = hit ? hit->normal : Vector3();
    return hit.has_value();
}

}  // namespace VQ::Physics
