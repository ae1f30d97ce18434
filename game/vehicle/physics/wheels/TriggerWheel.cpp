/*
 * Keeps the contact count behind the ground check from trigger events, ignoring other triggers.
 */
#include "game/vehicle/physics/wheels/TriggerWheel.h"

#include <algorithm>

#include "engine/physics/Collider.h"

ENGINE_MEMBERS(TriggerWheel, VQ::Physics::PhysicObject) {}

void TriggerWheel::OnTriggerEnter(engine::Collider& other) {
    if (!other.IsTrigger()) ++contactsCount;
}

void TriggerWheel::OnTriggerLeave(engine::Collider& other) {
    // The floor of 0 absorbs a leave without a counted enter.
    if (!other.IsTrigger()) contactsCount = std::max(contactsCount - 1, 0);
}
