#pragma once

#include <vector>

#include "engine/scene/Component.h"

class VehicleController;

/// Gives a vehicle's colliders grip by its tilt while anything is inside the trigger on this object.
class FrictionRegulator : public engine::Component {
    ENGINE_CLASS(FrictionRegulator)
public:
    void OnTriggerEnter(engine::Collider& other) override;
    void OnTriggerLeave(engine::Collider& other) override;

protected:
    void OnFrame() override;

private:
    engine::Handle<VehicleController> vehicleController;
    std::vector<engine::Handle<engine::Collider>> regulatedColliders;
    float multiplier = 0.7f;     // the max friction
    float thresholdAngle = 15;   // degrees of tilt at which it is reached
    float thresholdAngle2 = 15;  // above it the larger of two colliders' frictions counts, else the smaller
    float thresholdAngle3 = 8;   // up to it there is no friction

    int collidersInside = 0;
};
