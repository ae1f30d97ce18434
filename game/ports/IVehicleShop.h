#pragma once

class IVehicleShop {
public:
    virtual ~IVehicleShop() = default;
    /// Makes an open shop follow the installed vehicle.
    virtual void ShowVehicle(int vehicleId) = 0;
};
