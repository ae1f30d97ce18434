#pragma once

#include "engine/base/OrderedMap.h"

/// Puts consumables into the battle slots.
class IConsumableInventoryPanelController {
public:
    virtual ~IConsumableInventoryPanelController() = default;
    /// Out of its slot, or into the first free one. Nothing happens for one that the player doesn't own.
    virtual void Toggle(int consumableId) = 0;
    /// What the player takes into battle: count by consumable id.
    virtual engine::OrderedMap<int, int> GetBattleInventoryDic() const = 0;
    /// Drops what the player no longer owns, and fills the free slots from the stock in catalogue order.
    virtual void AutoFillInventory() = 0;
};
