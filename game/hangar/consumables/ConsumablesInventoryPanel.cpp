/*
 * Mirrors the slots of ConsumableInventoryPanelModel in the panel's cells and announces what was
 * slotted or freed. Requests arrive as events and go to the panel controller; changes of the model
 * come back through UpdateInventoryListStatus, which redraws the cells and sends the state events.
 */
#include "game/hangar/consumables/ConsumablesInventoryPanel.h"

#include "game/consumables/inventory/ConsumableInventoryModel.h"
#include "game/consumables/inventory/ConsumableInventoryPanelModel.h"
#include "game/consumables/inventory/IConsumableInventoryPanelController.h"

ENGINE_MEMBERS(ConsumablesInventoryPanel, InventoryBase) {
    members.Service(&ConsumablesInventoryPanel::stock);
    members.Service(&ConsumablesInventoryPanel::panelModel);
    members.Service(&ConsumablesInventoryPanel::panelController);
}

int ConsumablesInventoryPanel::GetCapacity() const {
    return std::tuple_size_v<ConsumableInventoryPanelModel::Slots>;
}

bool ConsumablesInventoryPanel::HaveContent(int contentId) const {
    return panelModel->Holds(contentId);
}

bool ConsumablesInventoryPanel::IsMyItem(int contentId) const {
    return stock->Find(contentId) != nullptr;
}

void ConsumablesInventoryPanel::FillInventory() {
    // The cells come first, because the update below writes into them.
    CreateCells();
    subscriptions.Add(EventId::ChangeConsumableInventoryState,
                      {this, &ConsumablesInventoryPanel::OnChangeRequested});
    slotChanges = panelModel->ModelChangesStream().SubscribeBatched(
        [this](const std::string&) { UpdateInventoryListStatus(); });
    UpdateInventoryListStatus();
}

void ConsumablesInventoryPanel::UpdateInventoryListStatus() {
    const std::vector<int> before = std::exchange(shownIds, panelModel->ItemsIds());
    for (std::size_t slot = 0; slot < list.size(); ++slot)
        list[slot]->SetContentId(slot < shownIds.size() ? shownIds[slot] : EMPTY_CELL_ID);

    // Compares by id, not by slot: going from 4, 7 to 7, 9 announces 4 as freed from slot 0 and 9
    // as slotted in slot 1, while 7 has only moved and isn't mentioned.
    const auto announce = [this](const std::vector<int>& ids, const std::vector<int>& unless, bool state) {
        for (std::size_t slot = 0; slot < ids.size(); ++slot) {
            if (ids[slot] != EMPTY_CELL_ID && std::ranges::count(unless, ids[slot]) == 0)
                SendEventToApplyChanges(ids[slot], state, static_cast<int>(slot));
        }
    };
    // Freed ids go out before new ones, and both after the cells are up to date.
    announce(before, shownIds, false);
    announce(shownIds, before, true);
}

void ConsumablesInventoryPanel::SendEventToApplyChanges(int contentId, bool state, int slot) {
    Dispatcher::Send(EventId::ConsumableInventoryStateChanged, ConsumableSlotEvent{contentId, state, slot});
}

void ConsumablesInventoryPanel::OnChangeRequested(EventId, EventInfo* info) {
    const auto [id, isSlotted, slot] = info->As<ConsumableSlotEvent>();
    // Toggle flips the state, so it is called only when the request differs from it; asking twice
    // to free a slot doesn't slot the item again.
    if (IsMyItem(id) && HaveContent(id) != isSlotted) panelController->Toggle(id);
}
