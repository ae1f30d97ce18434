// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Enum.h"

ENGINE_ENUM(SuperWeaponType, None = 0, MachineGun = 1, AGS = 2, ATGW = 3)

/// A consumable of the catalogue.
class IConsumableInfoModel {
public:
    virtual ~IConsumableInfoModel() = default;
    virtual ::SuperWeaponType SuperWeaponType() const = 0;
};
