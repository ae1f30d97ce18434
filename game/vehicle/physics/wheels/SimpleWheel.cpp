/*
 * Rolls a wheel by an angle that SetTorque stores and the next Calculate consumes.
 */
#include "game/vehicle/physics/wheels/SimpleWheel.h"

#include <utility>

#include "engine/scene/SceneObject.h"

using namespace engine;

ENGINE_MEMBERS(VQ::Physics::SimpleWheel, VQ::Physics::PhysicObject) {
    members.Field("radius", &SimpleWheel::radius);
}

namespace VQ::Physics {

void SimpleWheel::SetTorque(float distance) {
    if (IsEnabled()) angularVelocity = RollAngle(distance);
}

void SimpleWheel::Calculate() {
    if (!IsEnabled() || std::abs(angularVelocity) < 0.01f) return;
    // Wrapping keeps the angle small and precise over a long drive: 350 plus 20 becomes 10.
    rotation = Repeat(rotation + std::exchange(angularVelocity, 0), 360);
    GetObject().SetLocalRotation(Quaternion::AngleAxis(rotation, Vector3::Right()));
}

}  // namespace VQ::Physics
