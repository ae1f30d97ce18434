#pragma once

#include "engine/scene/Component.h"

/// What a vehicle's model in the hangar tells the camera.
class HangarVehicleCamParams : public engine::Component {
    ENGINE_CLASS(HangarVehicleCamParams)
public:
    float minDistanceToVehicle = -5;  // how near the camera may come; negative, since it looks ahead
};
