#pragma once

#include "game/consumables/inventory/ConsumableInventoryModel.h"
#include "game/ports/IConsumableInventoryPanelModel.h"

/// The battle slots. There are always CAPACITY of them; an empty one holds an EmptyConsumableInfoModel.
class ConsumableInventoryPanelModel : public ModelBase, public IConsumableInventoryPanelModel {
public:
    static constexpr std::size_t CAPACITY = 3;
    using Slots = std::array<ConsumableInventoryItemModel, CAPACITY>;

    ConsumableInventoryPanelModel();
    static ConsumableInventoryItemModel EmptySlot();

    /// A slot's count is what goes into battle.
    const Slots& Items() const { return items; }
    const std::vector<int>& ItemsIds() const override { return itemIds; }
    bool Holds(int consumableId) const { return std::ranges::count(itemIds, consumableId) > 0; }

    void InitializeParameters(Slots slots);

private:
    Slots items;
    std::vector<int> itemIds;
};
