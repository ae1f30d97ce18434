/*
 * Holds the item ids in the battle slots; the interface exposes them read-only.
 */
#pragma once

#include "game/weapons/IConsumableInventoryPanelModel.h"

/// The slots for battle.
class ConsumableInventoryPanelModel : public IConsumableInventoryPanelModel {
public:
    const std::vector<int>& ItemsIds() const override { return itemsIds; }

    std::vector<int> itemsIds;
};
