/*
 * Simulates spring-mounted parts in their parent's local space. Calculate turns the parent's
 * movement since the last step into a velocity and a limited offset, and UpdateView puts the
 * result on the object. The antenna shares that simulation but shows the velocity as a rotation.
 * ResetObject supplies the positions that the first Calculate starts from.
 */
#include "game/vehicle/physics/SimpleSpring.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/World.h"
#include "game/vehicle/physics/VehicleAccelerationHandler.h"

using namespace engine;

ENGINE_MEMBERS(VQ::Physics::SimpleSpring, VQ::Physics::PhysicObject) {
    members.Field("tension", &SimpleSpring::tension);
    members.Field("damping", &SimpleSpring::damping);
    members.Field("forceMultiplier", &SimpleSpring::forceMultiplier);
    members.Field("maxLength", &SimpleSpring::maxLength);
}

ENGINE_MEMBERS(VQ::Physics::SimpleAntenna, VQ::Physics::SimpleSpring) {
    members.Field("smoothness", &SimpleAntenna::smoothness);
}

namespace VQ::Physics {

void SimpleSpring::OnCreate() {
    initialLocalPos = GetObject().LocalPosition();
}

void SimpleSpring::ResetObject() {
    currentLocalPos = oldLocalPosition = initialLocalPos;
    GetObject().SetLocalPosition(initialLocalPos);
    // Taking the parent's present position keeps a teleport from counting as motion in the next
    // step.
    parentOldPos = GetObject().Parent()->Position();
    force = {};
}

void SimpleSpring::Calculate() {
    if (!IsEnabled()) return;
    const SceneObject& parent = *GetObject().Parent();
    const Vector3 parentMotion = parent.WorldToLocal().Direction(parent.Position() - parentOldPos);
    const Vector3 displaced = currentLocalPos + Scale(parentMotion, forceMultiplier);
    // With a multiplier of 1, a parent that moves 0.1 along x changes a resting part's velocity by
    // -0.1 * (tension + damping), so both terms oppose the motion.
    force += (initialLocalPos - displaced) * tension + (oldLocalPosition - displaced) * damping;
    oldLocalPosition = displaced;
    parentOldPos = parent.Position();

    const Vector3 offset = currentLocalPos + force * World::kPhysicsStep - initialLocalPos;
    currentLocalPos = initialLocalPos + VehicleAccelerationHandler::Clamp(offset, -maxLength, maxLength);
}

void SimpleSpring::UpdateView(float) {
    if (IsEnabled()) GetObject().SetLocalPosition(currentLocalPos);
}

void SimpleAntenna::ResetObject() {
    SimpleSpring::ResetObject();
    GetObject().SetLocalRotation(Quaternion::Identity());
}

void SimpleAntenna::UpdateView(float) {
    if (!IsEnabled()) return;
    // x and z swap places because movement along one axis bends the antenna around the other.
    const Quaternion bent = Quaternion::Euler(force.z, force.y, force.x);
    GetObject().SetLocalRotation(Slerp(GetObject().LocalRotation(), bent, smoothness));
}

}  // namespace VQ::Physics
