// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IConsumableInventoryPanelModel.h"

/// The slots for battle.
class ConsumableInventoryPanelModel : public IConsumableInventoryPanelModel {
public:
    const std::vector<int>& ItemsIds() const override { return itemsIds; }

    std::vector<int> itemsIds;
};
