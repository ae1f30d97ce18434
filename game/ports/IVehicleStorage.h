#pragma once

#include "engine/base/Object.h"

class HangarVehicle;

/// The vehicles that stand in the hangar.
class IVehicleStorage {
public:
    inline static engine::Handle<IVehicleStorage> Instance;  // none outside of the hangar

    virtual ~IVehicleStorage() = default;
    virtual HangarVehicle* Find(int vehicleId) const = 0;  // null when it isn't there
};
