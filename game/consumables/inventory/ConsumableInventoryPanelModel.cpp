/*
 * Keeps the battle slots and the list of their ids in step, replacing both together.
 */
#include "game/consumables/inventory/ConsumableInventoryPanelModel.h"

#include "game/consumables/ConsumableInfoModel.h"

ConsumableInventoryPanelModel::ConsumableInventoryPanelModel()
    : itemIds(CAPACITY, EmptyConsumableInfoModel::EMPTY_ID) {
    items.fill(EmptySlot());
}

ConsumableInventoryItemModel ConsumableInventoryPanelModel::EmptySlot() {
    return {std::make_shared<EmptyConsumableInfoModel>(), 0};
}

void ConsumableInventoryPanelModel::InitializeParameters(Slots slots) {
    items = std::move(slots);
    // The ids are overwritten in place, as itemIds has CAPACITY entries from the start, and before
    // observers are told.
    std::ranges::transform(items, itemIds.begin(), &ConsumableInventoryItemModel::Id);
    OnPropertyChanged("Items");
}
