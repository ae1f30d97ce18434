/*
 * Sets the friction of colliders each frame from the tilt of their vehicle. With a vehicle
 * assigned, the entrants only decide whether its listed colliders grip. Without one, the entrants
 * that carry a track are regulated themselves and get their material back on leaving.
 */
#include "game/vehicle/physics/FrictionRegulator.h"

#include <algorithm>

#include "engine/physics/RigidBody.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/physics/Caterpillars.h"

using namespace engine;

ENGINE_MEMBERS(FrictionRegulator, engine::Component) {
    members.Field("vehicleController", &FrictionRegulator::vehicleController);
    members.Field("regulatedColliders", &FrictionRegulator::regulatedColliders);
    members.Field("multiplier", &FrictionRegulator::multiplier);
    members.Field("thresholdAngle", &FrictionRegulator::thresholdAngle);
    members.Field("thresholdAngle2", &FrictionRegulator::thresholdAngle2);
    members.Field("thresholdAngle3", &FrictionRegulator::thresholdAngle3);
}

void FrictionRegulator::OnTriggerEnter(Collider& other) {
    // The material is saved before OnFrame can change it, as OnTriggerLeave restores it from here.
    colliders.push_back({other, other.Material()});
}

void FrictionRegulator::OnTriggerLeave(Collider& other) {
    const auto entrant =
        std::ranges::find(colliders, &other, [](const Entrant& e) { return e.collider.Get(); });
    if (entrant == colliders.end()) return;
    if (!vehicleController) other.SetMaterial(entrant->ownMaterial);
    colliders.erase(entrant);
}

void FrictionRegulator::OnFrame() {
    // A destroyed collider must go first: it would count as an entrant and be dereferenced below.
    std::erase_if(colliders, [](const Entrant& entrant) { return !entrant.collider; });
    if (vehicleController) {
        for (const Handle<Collider>& collider : regulatedColliders)
            Regulate(*collider, vehicleController->GetObject());
        return;
    }
    for (const auto& [collider, ownMaterial] : colliders) {
        if (collider->GetObject().Get<VQ::Physics::Caterpillars::ICaterpillar>())
            Regulate(*collider, collider->Body()->GetObject());
    }
}

void FrictionRegulator::Regulate(Collider& collider, const SceneObject& vehicle) const {
    const float tilt = Angle(vehicle.Up(), Vector3::Up());
    const bool grips = !colliders.empty() && tilt > thresholdAngle3;
    PhysicsMaterial material = collider.Material();
    // With the default thresholds, a tilt of 10 degrees gives 10 / 15 * 0.7, about 0.47, combined
    // by the minimum. At 8 degrees or less it is 0.
    material.friction = grips ? InverseLerp(0, thresholdAngle, tilt) * multiplier : 0;
    material.frictionCombine = grips && tilt > thresholdAngle2 ? CombineMode::Maximum : CombineMode::Minimum;
    collider.SetMaterial(material);
}
