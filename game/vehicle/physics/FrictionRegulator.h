#pragma once

#include <vector>

#include "engine/physics/Collider.h"

class VehicleController;

/// Gives a vehicle's colliders grip by its tilt while anything is inside the trigger on this object. Without a vehicle
/// of its own it is a place on the map, such as ice, and does that to the tracks of every tank inside.
class FrictionRegulator : public engine::Component {
    ENGINE_CLASS(FrictionRegulator)
public:
    void OnTriggerEnter(engine::Collider& other) override;
    void OnTriggerLeave(engine::Collider& other) override;

protected:
    void OnFrame() override;

private:
    struct Entrant {
        engine::Handle<engine::Collider> collider;
        engine::PhysicsMaterial ownMaterial;
    };

    void Regulate(engine::Collider& collider, const engine::SceneObject& vehicle) const;

    engine::Handle<VehicleController> vehicleController;
    std::vector<engine::Handle<engine::Collider>> regulatedColliders;
    float multiplier = 0.7f;     // the max friction
    float thresholdAngle = 15;   // degrees of tilt at which it is reached
    float thresholdAngle2 = 15;  // above it the larger of two colliders' frictions counts, else the smaller
    float thresholdAngle3 = 8;   // up to it there is no friction

    std::vector<Entrant> colliders;  // inside the trigger
};
