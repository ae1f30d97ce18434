#pragma once

#include "engine/base/Delegate.h"
#include "game/ports/ISceneLauncher.h"

class IConsumableInfoModel;

/// Sells consumables, and holds the chosen map while the player picks them for the battle.
class IConsumablesController {
public:
    virtual ~IConsumablesController() = default;

    /// Into a battle slot, or out of it.
    virtual void ToggleConsumable(const IConsumableInfoModel& consumable) = 0;
    /// Buys one pack. OnConsumableBuying is raised inside this call, unless the player lacks the VIP status or the
    /// money: he is offered the bank then, and no event follows.
    virtual void BuyConsumable(const IConsumableInfoModel& consumable) = 0;
    /// Keeps both for EnterBattle, then raises MapParamsLoaded.
    virtual void SetMapParams(MapId mapId, ISceneLauncher::ExtraBindings extraBindings) = 0;
    virtual void EnterBattle() = 0;
    /// Saves the profile, and with it the battle slots.
    virtual void SaveInventory() = 0;

    engine::Event<> OnConsumableBuying;
    /// These take the consumable's id. After a success the profile has the new stock already.
    engine::Event<int> OnConsumableBoughtSuccess, ConsumableBoughtFailed, OnConsumableToggled;
    engine::Event<> MapParamsLoaded;
};
