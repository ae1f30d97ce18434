// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Enum.h"
#include "game/weapons/VehicleEffect.h"

ENGINE_ENUM(SuperWeaponType, None = 0, MachineGun = 1, AGS = 2, ATGW = 3)

/// Whose vehicle parameter a battle item's power is computed from.
ENGINE_ENUM(DamageCalcContext, None = 0, Owner = 1, Target = 2)

/// The battle item that a consumable creates.
class IConsumableItemModel {
public:
    virtual ~IConsumableItemModel() = default;
    virtual DamageCalcContext PowerContext() const = 0;
    virtual VehicleEffect::ParameterType PowerParameter() const = 0;
    virtual VehicleEffect::ModifierType PowerModifier() const = 0;
    virtual float PowerValue() const = 0;
};

/// A consumable of the catalogue.
class IConsumableInfoModel {
public:
    virtual ~IConsumableInfoModel() = default;
    virtual int Id() const = 0;
    virtual std::string Name() const = 0;
    virtual const IConsumableItemModel& Item() const = 0;
    virtual std::string Icon() const = 0;
    virtual int MaxInBattle() const = 0;
    virtual bool IsSuperWeapon() const = 0;
    virtual const std::vector<VehicleEffect>& Effects() const = 0;
    virtual ::SuperWeaponType SuperWeaponType() const = 0;
};
