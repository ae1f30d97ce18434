#pragma once

/// A vehicle in battle, for the layers below the features.
class IVehicleController {
public:
    virtual ~IVehicleController() = default;
    virtual int Armor() const = 0;       // remaining armour
    virtual float Odometer() const = 0;  // distance driven in this battle
};
