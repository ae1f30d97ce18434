#pragma once

#include <vector>

/// The consumables that the player takes into battle.
class IConsumableInventoryPanelModel {
public:
    virtual ~IConsumableInventoryPanelModel() = default;
    /// One for each slot, -1 for an empty one.
    virtual const std::vector<int>& ItemsIds() const = 0;
};
