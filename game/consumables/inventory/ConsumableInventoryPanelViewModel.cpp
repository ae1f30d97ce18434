/*
 * Connects the battle slots to their page. Each slot of the panel model becomes an item view
 * model; a tap on it goes to the panel controller, and a change of the model's "Items" rebuilds
 * the whole list. When the hangar has started, the free slots are filled first and the list is
 * built after that.
 */
#include "game/consumables/inventory/ConsumableInventoryPanelViewModel.h"

#include "game/consumables/inventory/ConsumableInventoryPanelModel.h"
#include "game/consumables/inventory/IConsumableInventoryPanelController.h"

ENGINE_MEMBERS(ConsumableInventoryPanelItemViewModel, ViewModelBase) {
    members.Property("Image", &ConsumableInventoryPanelItemViewModel::Image);
    members.Property("Count", &ConsumableInventoryPanelItemViewModel::Count);
    members.Operation("Toggle", &ConsumableInventoryPanelItemViewModel::Toggle);
}

// An empty slot needs no special case: its EmptyConsumableInfoModel names the sprite of the empty
// cell as its icon.
SpriteEntity ConsumableInventoryPanelItemViewModel::Image() const {
    return {slot.ConsumableInfoModel->AtlasId(), slot.ConsumableInfoModel->Icon()};
}

void ConsumableInventoryPanelItemViewModel::Toggle() {
    panelController.Toggle(slot.Id());
}

ENGINE_MEMBERS(ConsumableInventoryPanelViewModel, ViewModelBase) {
    using Panel = ConsumableInventoryPanelViewModel;
    members.Source("panelModel", &Panel::panelModel);
    members.Step("UpdateElements", &Panel::UpdateElements).OnEvent({EventId::AfterHangarInit});
    // The name must be the one that the panel model passes to OnPropertyChanged, or the list would
    // no longer follow the slots.
    members.Step("UpdateInventoryItemViewModels", &Panel::UpdateInventoryItemViewModels).OnChange({"Items"});
    members.Property("InventoryItemViewModels", &Panel::InventoryItemViewModels);
    members.Operation("FillConsumables", &Panel::FillConsumables);
}

void ConsumableInventoryPanelViewModel::FillConsumables() {
    panelController.AutoFillInventory();
}

void ConsumableInventoryPanelViewModel::UpdateElements() {
    // The list is built explicitly after the fill, so that the page gets its slots even if the
    // fill had nothing to change.
    FillConsumables();
    UpdateInventoryItemViewModels();
}

void ConsumableInventoryPanelViewModel::UpdateInventoryItemViewModels() {
    ViewModelList slots;
    for (const ConsumableInventoryItemModel& slot : panelModel->Items())
        slots.push_back(std::make_shared<ConsumableInventoryPanelItemViewModel>(slot, panelController));
    // The name must match the property registered above, as bindings are notified by it.
    Set(inventoryItemViewModels, std::move(slots), "InventoryItemViewModels");
}
