#pragma once

/// What others may know of a vehicle in battle.
class IVehicleController {
public:
    virtual ~IVehicleController() = default;
    virtual int Armor() const = 0;       // what is left of it
    virtual float Odometer() const = 0;  // driven in this battle
};
