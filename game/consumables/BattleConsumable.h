// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/services/Factory.h"

class IConsumableInfoModel;
class VehicleController;

/// A consumable that a vehicle took into battle.
class BattleConsumable {
public:
    using Factory = engine::Factory<BattleConsumable, VehicleController&, const IConsumableInfoModel&>;

    BattleConsumable(VehicleController& owner, const IConsumableInfoModel& info) : owner(owner), info(info) {}

    bool ReadyForUse() const { return false; }
    /// False when it is not ready.
    bool Use() { return false; }

    VehicleController& owner;
    const IConsumableInfoModel& info;
};
