/*
 * Creates a panel's cells and finds them by content; searching for EMPTY_CELL_ID yields the free
 * ones.
 */
#include "game/hangar/consumables/InventoryBase.h"

ENGINE_MEMBERS(InventoryBase, engine::Component) {
    members.Required("itemTemplate", &InventoryBase::itemTemplate);
    members.Required("consumablesAtlas", &InventoryBase::consumablesAtlas);
    members.Event("onItemClick", &InventoryBase::onItemClick);
    members.Service(&InventoryBase::container);
}

std::vector<ConsumablesInventoryItem*> InventoryBase::GetFactoryItemsWithContentId(int contentId) const {
    std::vector<ConsumablesInventoryItem*> found;
    for (const auto& cell : list) {
        if (cell && cell->ContentId() == contentId) found.push_back(cell.Get());
    }
    return found;
}

void InventoryBase::CreateCells() {
    for (int slot = 0; slot < GetCapacity(); ++slot) {
        // Cells are appended in slot order, so a cell's index in list equals its slot number. The
        // click actions are passed by address and belong to the panel.
        auto* cell = FactoryItem::Factory(*container).Create(itemTemplate, GetObject());
        cell->Initialize(slot, consumablesAtlas, onItemClick.IsEmpty() ? nullptr : &onItemClick);
        list.emplace_back(cell);
    }
}
