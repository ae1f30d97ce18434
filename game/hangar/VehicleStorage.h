#pragma once

#include "engine/scene/Component.h"
#include "game/hangar/IVehicleStorage.h"

/// Empty so far: no vehicle is shown in the hangar yet.
class VehicleStorage : public engine::Component, public IVehicleStorage {
    ENGINE_CLASS(VehicleStorage)
public:
    HangarVehicle* Find(int) const override { return nullptr; }

protected:
    void OnCreate() override { Instance = this; }
};
