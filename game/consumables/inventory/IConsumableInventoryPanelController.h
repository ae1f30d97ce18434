// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/OrderedMap.h"

/// Puts consumables into the slots for battle.
class IConsumableInventoryPanelController {
public:
    virtual ~IConsumableInventoryPanelController() = default;
    /// What the player takes into battle: count by consumable id.
    virtual engine::OrderedMap<int, int> GetBattleInventoryDic() const { return {}; }
};
