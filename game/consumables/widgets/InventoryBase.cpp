/*
 * Shows lists of consumable ids as a row of cells, and keeps the row of battle slots in step with
 * their model. A request event becomes a toggle on the controller, a change of the model refills
 * the row, and the refill announces what came and went. The panel itself never edits the slots.
 */
#include "game/consumables/widgets/InventoryBase.h"

#include "game/consumables/inventory/ConsumableInventoryPanelModel.h"
#include "game/consumables/inventory/IConsumableInventoryPanelController.h"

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

void InventoryBase::ShowContents(const std::vector<int>& contentIds) {
    // Only missing cells are created, so later calls reuse the row and just change its contents.
    while (list.size() < contentIds.size()) {
        auto* cell = FactoryItem::Factory(*container).Create(itemTemplate, GetObject());
        cell->Initialize(static_cast<int>(list.size()), consumablesAtlas,
                         onItemClick.IsEmpty() ? nullptr : &onItemClick);
        list.emplace_back(cell);
    }
    for (std::size_t slot = 0; slot < contentIds.size(); ++slot)
        list[slot]->SetContentId(contentIds[slot]);
}

ENGINE_MEMBERS(ConsumablesInventoryPanel, InventoryBase) {
    members.Service(&ConsumablesInventoryPanel::panelModel);
    members.Service(&ConsumablesInventoryPanel::panelController);
}

void ConsumablesInventoryPanel::OnStart() {
    subscriptions.Add(EventId::ChangeConsumableInventoryState,
                      {this, &ConsumablesInventoryPanel::OnChangeRequested});
    slotChanges =
        panelModel->ModelChangesStream().SubscribeBatched([this](const std::string&) { FillInventory(); });
    FillInventory();
}

void ConsumablesInventoryPanel::FillInventory() {
    // The new ids are stored before any event goes out. Going from 2, 6, 4 to -1, 6, 4 announces
    // only that 2 has left, because unchanged ids and empty cells are skipped.
    const std::vector<int> before = std::exchange(shownIds, panelModel->ItemsIds());
    ShowContents(shownIds);
    const auto announce = [](const std::vector<int>& ids, const std::vector<int>& unless, bool isSlotted) {
        for (const int id : ids) {
            if (id != EMPTY_CELL_ID && std::ranges::count(unless, id) == 0)
                Dispatcher::Send(EventId::ConsumableInventoryStateChanged, EventInfo_U({id, isSlotted}));
        }
    };
    announce(before, shownIds, false);
    announce(shownIds, before, true);
}

void ConsumablesInventoryPanel::OnChangeRequested(EventId, EventInfo* info) {
    auto& request = info->As<EventInfo_U>();
    const int id = request.Item(0).As<int>();
    // Toggle flips the state, so it is called only when the wanted state differs; otherwise a
    // repeated request to put an item in would take it out.
    if (panelModel->Holds(id) != request.Item(1).As<bool>()) panelController->Toggle(id);
}
