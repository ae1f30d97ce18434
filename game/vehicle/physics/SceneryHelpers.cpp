/*
 * Holds four independent components that react to physics events. AreaEjector collects the bodies
 * in its sphere and pushes them in each physics step. CustomTrigger and JointHandler pass an event
 * on to the actions of their template. FrictionRegulator counts the colliders in its trigger and,
 * each frame, sets the friction of its vehicle's colliders from that count and the tilt.
 */
#include "game/vehicle/physics/SceneryHelpers.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
using VQ::Physics::AreaEjector;
using VQ::Physics::CustomTrigger;

// --- AreaEjector

ENGINE_MEMBERS(VQ::Physics::AreaEjector, engine::Component) {
    members.Field("ejectForce", &AreaEjector::ejectForce);
}

void AreaEjector::OnCreate() {
    const float radius = Handle(GetObject().Get<SphereCollider>())->Radius();
    // Kept squared because the push divides it by a squared distance, which makes the factor
    // exactly 1 at the surface.
    sqrRadius = radius * radius;
    SetEnabled(false);
}

void AreaEjector::OnTriggerEnter(Collider& other) {
    // Colliders without a rigid body, such as fixed scenery, can't be pushed.
    if (!other.Body()) return;
    affectedBodies.emplace_back(other.Body());
    SetEnabled(true);
}

void AreaEjector::OnTriggerLeave(Collider& other) {
    const auto body = std::find(affectedBodies.begin(), affectedBodies.end(), other.Body());
    if (body != affectedBodies.end()) affectedBodies.erase(body);
    SetEnabled(!affectedBodies.empty());
}

void AreaEjector::OnPhysicsStep() {
    // Bodies destroyed while inside are dropped before the loop dereferences them. If none remain,
    // this also switches the component off.
    std::erase(affectedBodies, nullptr);
    SetEnabled(!affectedBodies.empty());
    for (const Handle<RigidBody>& body : affectedBodies) {
        const Vector3 away = body->Position() - GetObject().Position();
        const float sqrDistance = Dot(away, away);
        // Doubling the distance quarters the push: with a radius of 4 and an ejectForce of 1 it is
        // 4 at distance 2, and 1 at distance 4.
        if (sqrDistance > 0)
            body->AddForce(Normalized(away) * (sqrRadius / sqrDistance * ejectForce),
                           ForceMode::VelocityChange);
    }
}

// --- Relays

ENGINE_MEMBERS(VQ::Physics::CustomTrigger, engine::Component) {
    members.Event("onTriggerEnter", &CustomTrigger::onTriggerEnter);
    members.Field("destroy", &CustomTrigger::destroy);
}

void CustomTrigger::OnTriggerEnter(Collider&) {
    // The flag is set before the event is raised, so an entry that comes while the actions run is
    // ignored as well.
    if (std::exchange(isSpent, destroy)) return;  // it stays until the end of the frame
    onTriggerEnter();
    if (!destroy) return;
    if (Collider* collider = GetObject().Get<Collider>()) collider->Destroy();
    Destroy();
}

ENGINE_MEMBERS(JointHandler, engine::Component) {
    members.Event("onJointBreak", &JointHandler::onJointBreak);
}

// --- FrictionRegulator

ENGINE_MEMBERS(FrictionRegulator, engine::Component) {
    members.Required("vehicleController", &FrictionRegulator::vehicleController);
    members.Field("regulatedColliders", &FrictionRegulator::regulatedColliders);
    members.Field("multiplier", &FrictionRegulator::multiplier);
    members.Field("thresholdAngle", &FrictionRegulator::thresholdAngle);
    members.Field("thresholdAngle2", &FrictionRegulator::thresholdAngle2);
    members.Field("thresholdAngle3", &FrictionRegulator::thresholdAngle3);
}

void FrictionRegulator::OnTriggerEnter(Collider& other) {
    ++collidersInside;
    LogError("Added {0}", other.GetObject().Name());
}

void FrictionRegulator::OnTriggerLeave(Collider& other) {
    --collidersInside;
    LogError("Removed {0}", other.GetObject().Name());
}

void FrictionRegulator::OnFrame() {
    const float tilt = Angle(vehicleController->GetObject().Up(), Vector3::Up());
    // Both conditions are needed: an upright vehicle slides even with something in the trigger,
    // and a tilted one slides while it is empty.
    const bool grips = collidersInside > 0 && tilt > thresholdAngle3;
    for (const Handle<Collider>& collider : regulatedColliders) {
        PhysicsMaterial material = collider->Material();
        // At 12 degrees the defaults give 12 / 15 * 0.7 = 0.56. The other collider can still lower
        // that, as the maximum only counts above 15 degrees.
        material.friction = grips ? InverseLerp(0, thresholdAngle, tilt) * multiplier : 0;
        material.frictionCombine =
            grips && tilt > thresholdAngle2 ? CombineMode::Maximum : CombineMode::Minimum;
        collider->SetMaterial(material);
    }
}
