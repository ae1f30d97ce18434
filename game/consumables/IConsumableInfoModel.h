// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Enum.h"
#include "game/weapons/VehicleEffect.h"

ENGINE_ENUM(SuperWeaponType, None = 0, MachineGun = 1, AGS = 2, ATGW = 3)

/// A consumable of the catalogue.
class IConsumableInfoModel {
public:
    virtual ~IConsumableInfoModel() = default;
    virtual int Id() const = 0;
    virtual std::string Icon() const = 0;
    virtual const std::vector<VehicleEffect>& Effects() const = 0;
    virtual ::SuperWeaponType SuperWeaponType() const = 0;
};
