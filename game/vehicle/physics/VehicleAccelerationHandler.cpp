/*
 * Tilts the hull by two separate motions that OnLateFrame combines. OnPhysicsStep derives a target
 * tilt from the change in velocity, which the sway then follows smoothly. Recoil kicks a damped
 * spring, the rock, that swings back to zero by itself. AddForce and Recoil only change stored
 * state, so their effect shows in later steps and frames.
 */
#include "game/vehicle/physics/VehicleAccelerationHandler.h"

#include "engine/physics/RigidBody.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/World.h"

using namespace engine;

ENGINE_MEMBERS(VQ::Physics::VehicleAccelerationHandler, engine::Component) {
    members.Required("body", &VehicleAccelerationHandler::body);
    members.Required("bodyTransform", &VehicleAccelerationHandler::bodyTransform);
    members.Field("overrideSettings", &VehicleAccelerationHandler::overrideSettings);
    members.Field("accelerationMultiplier", &VehicleAccelerationHandler::accelerationMultiplier);
    members.Field("accelerationLimit", &VehicleAccelerationHandler::accelerationLimit);
}

namespace VQ::Physics {

void VehicleAccelerationHandler::OnCreate() {
    initialRotation = prefferedRotation = sway = bodyTransform->LocalRotation();
    if (overrideSettings) return;
    accelerationMultiplier = ACCELERATION_MULTIPLIER;
    accelerationLimit = ACCELERATION_LIMIT;
}

void VehicleAccelerationHandler::AddForce(Vector3 force) {
    const Vector3 local = bodyTransform->DirectionToLocal(force);
    additionalVelocity += {-local.x, local.y, local.z};
}

void VehicleAccelerationHandler::Recoil(Vector3 direction) {
    constexpr float kDegreesPerSecond = 115;
    const Vector3 local = bodyTransform->DirectionToLocal(direction);
    // A shot straight along the hull's z axis adds -115 degrees per second around x, and one along
    // x adds 115 around z.
    rockSpeed += Vector3{-local.z, 0, local.x} * kDegreesPerSecond;
}

Vector3 VehicleAccelerationHandler::Clamp(Vector3 vector, float min, float max) {
    return {engine::Clamp(vector.x, min, max), engine::Clamp(vector.y, min, max),
            engine::Clamp(vector.z, min, max)};
}

void VehicleAccelerationHandler::OnPhysicsStep() {
    const Vector3 velocity = bodyTransform->DirectionToLocal(body->Velocity()) + additionalVelocity;
    // With a limit of 1 and a multiplier of 25, a change of 0.2 tilts by 5 degrees and a change of
    // 3 by 25.
    const Vector3 tilt =
        Clamp(velocity - lastVelocity, -accelerationLimit, accelerationLimit) * accelerationMultiplier;
    // The stored velocity includes the push, so a push of 1 counts as a change of +1, then -0.5,
    // then -0.25 as it fades.
    lastVelocity = velocity;
    additionalVelocity *= ADDITIONAL_VELOCITY_DAMPING;

    const Quaternion target = Dot(tilt, tilt) > ACCELERATION_SQR_TOLLERANCE
                                  ? Quaternion::Euler(-tilt.z, 0, -tilt.x)
                                  : initialRotation;
    prefferedRotation = Slerp(prefferedRotation, target, World::kPhysicsStep * SMOOTHNESS);
}

void VehicleAccelerationHandler::OnLateFrame() {
    constexpr float kStiffness = 110, kDamping = 7, kMaxStep = 0.03f;
    const float deltaTime = World::Current().DeltaTime(), step = std::min(deltaTime, kMaxStep);
    // The capped step keeps the spring stable in a long frame. Its damping is weak, so the hull
    // swings past its rest pose, with a period of about 0.64 seconds.
    rockSpeed -= (rock * kStiffness + rockSpeed * kDamping) * step;
    rock += rockSpeed * step;
    sway = Slerp(sway, prefferedRotation, deltaTime * SMOOTHNESS);
    bodyTransform->SetLocalRotation(sway * Quaternion::Euler(rock));
}

}  // namespace VQ::Physics
