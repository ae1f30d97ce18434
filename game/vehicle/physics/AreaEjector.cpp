/*
 * Pushes bodies away from the centre of a sphere trigger. Enter and leave events maintain the list
 * of bodies and switch the component on and off with it. Each physics step then pushes what is
 * listed.
 */
#include "game/vehicle/physics/AreaEjector.h"

#include <algorithm>

#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
using VQ::Physics::AreaEjector;

ENGINE_MEMBERS(VQ::Physics::AreaEjector, engine::Component) {
    members.Field("ejectForce", &AreaEjector::ejectForce);
}

void AreaEjector::OnCreate() {
    const float radius = Handle(GetObject().Get<SphereCollider>())->Radius();
    sqrRadius = radius * radius;
    SetEnabled(false);
}

void AreaEjector::OnTriggerEnter(Collider& other) {
    if (!other.Body()) return;
    affectedBodies.emplace_back(other.Body());
    SetEnabled(true);
}

void AreaEjector::OnTriggerLeave(Collider& other) {
    const auto body = std::find(affectedBodies.begin(), affectedBodies.end(), other.Body());
    // Removes a single entry, so a body with two colliders is still pushed while the second one is
    // inside.
    if (body != affectedBodies.end()) affectedBodies.erase(body);
    SetEnabled(!affectedBodies.empty());
}

void AreaEjector::OnPhysicsStep() {
    std::erase(affectedBodies, nullptr);
    SetEnabled(!affectedBodies.empty());
    for (const Handle<RigidBody>& body : affectedBodies) {
        const Vector3 away = body->Position() - GetObject().Position();
        const float sqrDistance = Dot(away, away);
        // The centre itself gives no direction and would divide by zero. With a radius of 2 and an
        // ejectForce of 1, a body at distance 1 gains 4 per step, and one at the surface gains 1.
        if (sqrDistance > 0)
            body->AddForce(Normalized(away) * (sqrRadius / sqrDistance * ejectForce),
                           ForceMode::VelocityChange);
    }
}
