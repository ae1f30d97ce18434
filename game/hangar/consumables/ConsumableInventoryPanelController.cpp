/*
 * Decides which consumables stand in the battle slots and how many of each go into battle. The
 * shared state is ids, with one consumable id or EMPTY_ID per slot. Profile data, purchases,
 * toggles and stock changes edit it, and UpdatePanelItems then rebuilds the panel's model from ids
 * and the current stock. Toggles, purchases and auto-fill call RefreshItemsIds first, so that
 * slots of consumables no longer in the inventory are free again.
 */
#include "game/hangar/consumables/ConsumableInventoryPanelController.h"

#include "game/hangar/consumables/IConsumableKitsController.h"
#include "game/hangar/consumables/IConsumablesController.h"
#include "game/model/IServerDataSource.h"
#include "game/ports/IConsumablesModel.h"
#include "game/util/Conversion.h"

using Controller = ConsumableInventoryPanelController;

Controller::ConsumableInventoryPanelController(ConsumableInventoryModel& inventoryModel,
                                               IConsumablesModel& consumablesModel,
                                               IConsumablesController& consumablesController,
                                               IConsumableKitsController& consumableKitsController,
                                               ConsumableInventoryPanelModel& panelModel,
                                               IServerDataSource& serverDataSource)
    : inventoryModel(inventoryModel),
      consumablesModel(consumablesModel),
      consumablesController(consumablesController),
      consumableKitsController(consumableKitsController),
      panelModel(panelModel),
      serverDataSource(serverDataSource) {
    ids.fill(EMPTY_ID);
    stockChanges =
        inventoryModel.ModelChangesStream().Subscribe([this](const std::string&) { OnStockChanged(); });
    consumablesController.OnConsumableBoughtSuccess.Add(this, &Controller::OnConsumableBought);
    consumablesController.OnConsumableToggled.Add(this, &Controller::Toggle);
    consumableKitsController.OnConsumableKitBoughtSuccess.Add(this, &Controller::AutoFillInventory);
    serverDataSource.ProfileServerDataProcessor().Subscribe({this, &Controller::ProcessProfileData});
    serverDataSource.ProfileServerChangesProcessor().Subscribe({this, &Controller::ProcessProfileData});
}

void Controller::Dispose() {
    // Assigning an empty subscription ends the one to the stock; the other lines mirror the
    // constructor.
    stockChanges = {};
    consumablesController.OnConsumableBoughtSuccess.Remove(this, &Controller::OnConsumableBought);
    consumablesController.OnConsumableToggled.Remove(this, &Controller::Toggle);
    consumableKitsController.OnConsumableKitBoughtSuccess.Remove(this, &Controller::AutoFillInventory);
    serverDataSource.ProfileServerDataProcessor().Unsubscribe({this, &Controller::ProcessProfileData});
    serverDataSource.ProfileServerChangesProcessor().Unsubscribe({this, &Controller::ProcessProfileData});
}

void Controller::ProcessProfileData(engine::Value& data) {
    const engine::Value& saved = std::as_const(data)["ConsumableInventoryPanelItems"];
    // Data without a saved panel leaves the current slots alone.
    if (!saved.IsList() || saved.Size() == 0) return;
    ids.fill(EMPTY_ID);
    for (std::size_t slot = 0; slot < std::min(ids.size(), saved.Size()); ++slot) {
        const int id = ConvertTo<int>(saved[slot]).value_or(EMPTY_ID);
        // Positions are kept: a saved 7, 7, 9 becomes 7, empty, 9, since a repeated or negative id
        // leaves its slot empty.
        if (id >= 0 && std::ranges::count(ids, id) == 0) ids[slot] = id;
    }
    // At once: the profile saves the panel's ids, perhaps before a hangar has filled it.
    UpdatePanelItems();
}

void Controller::Toggle(int consumableId) {
    if (!inventoryModel.Find(consumableId)) return;
    RefreshItemsIds();
    // A consumable already in a slot is taken out; with no free slot, a new one changes nothing.
    if (const auto slot = std::ranges::find(ids, consumableId); slot != ids.end())
        *slot = EMPTY_ID;
    else
        AddConsumableId(consumableId);
    UpdatePanelItems();
}

void Controller::OnStockChanged() {
    const auto before = std::exchange(stock, inventoryModel.Items());
    const auto hasGrown = [&](const ConsumableInventoryItemModel& item) {
        const auto was = std::ranges::find(*before, item.Id(), &ConsumableInventoryItemModel::Id);
        return was == before->end() || was->Count < item.Count;
    };
    for (const ConsumableInventoryItemModel& item : inventoryModel.Items()) {
        // On the first call there is no earlier stock, so what the player already owns isn't taken
        // for purchases. Later a count going from 2 to 3, or a new entry, counts as one.
        if (before && hasGrown(item)) OnConsumableBought(item.Id());
    }
    // Needed even when nothing has grown, because the counts in the slots may have dropped.
    UpdatePanelItems();
}

void Controller::OnConsumableBought(int consumableId) {
    RefreshItemsIds();
    // A purchase may arrive both as an event and as grown stock; the second call finds the id in
    // place and adds nothing.
    AddConsumableId(consumableId);
    UpdatePanelItems();
}

void Controller::AutoFillInventory() {
    RefreshItemsIds();
    // Follows the order of InfoModels until the slots are full; consumables already placed keep
    // theirs.
    for (const auto& [id, consumable] : consumablesModel.InfoModels()) {
        if (inventoryModel.Find(id)) AddConsumableId(id);
    }
    UpdatePanelItems();
}

engine::OrderedMap<int, int> Controller::GetBattleInventoryDic() const {
    engine::OrderedMap<int, int> inventory;
    // Read from the panel rather than from ids, because the counts there are already capped for
    // battle.
    for (const ConsumableInventoryItemModel& slot : panelModel.Items()) {
        if (slot.Id() != EMPTY_ID) inventory.Set(slot.Id(), slot.Count);
    }
    return inventory;
}

void Controller::RefreshItemsIds() {
    std::ranges::replace_if(
        ids, [&](int id) { return !inventoryModel.Find(id); }, EMPTY_ID);
}

void Controller::AddConsumableId(int consumableId) {
    const auto freeSlot = std::ranges::find(ids, EMPTY_ID);
    if (freeSlot != ids.end() && std::ranges::count(ids, consumableId) == 0) *freeSlot = consumableId;
}

void Controller::UpdatePanelItems() {
    ConsumableInventoryPanelModel::Slots slots;
    std::ranges::transform(ids, slots.begin(), [&](int id) -> ConsumableInventoryItemModel {
        const ConsumableInventoryItemModel* owned = inventoryModel.Find(id);
        // Only the panel shows an empty slot, and ids keeps the id. Saved ids that arrive before
        // the stock thus appear once the stock is there.
        if (!owned) return ConsumableInventoryPanelModel::EmptySlot();
        // With 12 owned and a limit of 5 the slot holds 5; a negative count becomes 0.
        return {owned->ConsumableInfoModel,
                std::max(0, std::min(owned->Count, owned->ConsumableInfoModel->MaxInBattle()))};
    });
    panelModel.InitializeParameters(std::move(slots));
}
