#pragma once

#include "engine/base/Object.h"

class IVehicleShop {
public:
    inline static engine::Handle<IVehicleShop> Instance;  // null outside the hangar

    virtual ~IVehicleShop() = default;
    virtual int SelectedItemId() const = 0;  // the vehicle that is shown; 0 for none
    virtual void SelectItem(int vehicleId) = 0;
};
