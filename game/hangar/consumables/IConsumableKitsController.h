#pragma once

#include "engine/base/Delegate.h"
#include "game/model/Price.h"

class ConsumableKitsInfoModel;

/// Sells kits of consumables.
class IConsumableKitsController {
public:
    virtual ~IConsumableKitsController() = default;
    /// OnConsumableKitBuying is raised inside this call, unless the player lacks the VIP status or the money: he is
    /// offered the bank then, and no event follows.
    virtual void BuyKit(const ConsumableKitsInfoModel& kit, const VQ::Price& shownPrice) = 0;

    engine::Event<> OnConsumableKitBuying, OnConsumableKitBoughtSuccess, OnConsumableKitBoughtFailed;
};
