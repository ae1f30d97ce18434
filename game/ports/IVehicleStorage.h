#pragma once

#include "engine/base/Object.h"

class HangarVehicle;

/// The vehicle instances in the hangar.
class IVehicleStorage {
public:
    virtual ~IVehicleStorage() = default;
    virtual HangarVehicle* Find(int vehicleId) const = 0;  // null when not found, and outside the hangar
};
