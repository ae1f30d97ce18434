/*
 * Rebuilds the player's stock from the server's profile data. One handler is subscribed to both
 * the full profile and its changes; either way ProcessProfileData pairs each record with its
 * catalogue entry and replaces the model's whole stock. The catalogue has to be filled before
 * that, since records it doesn't know are left out. Dispose ends both subscriptions.
 */
#include "game/consumables/inventory/ConsumableInventoryController.h"

#include "engine/base/Log.h"
#include "game/consumables/inventory/ConsumableInventoryModel.h"
#include "game/model/IServerDataSource.h"
#include "game/ports/IConsumablesModel.h"
#include "game/util/CollectionExtensions.h"

using CollectionExtensions::Extract;
using engine::Value;

ConsumableInventoryController::ConsumableInventoryController(ConsumableInventoryModel& inventoryModel,
                                                             IConsumablesModel& consumablesModel,
                                                             IServerDataSource& serverDataSource)
    : inventoryModel(inventoryModel), consumablesModel(consumablesModel), serverDataSource(serverDataSource) {
    const IServerDataProcessor::Handler handler{this, &ConsumableInventoryController::ProcessProfileData};
    serverDataSource.ProfileServerDataProcessor().Subscribe(handler);
    serverDataSource.ProfileServerChangesProcessor().Subscribe(handler);
}

void ConsumableInventoryController::Dispose() {
    // Built from the same object and method as in the constructor, so that it names the same
    // subscription.
    const IServerDataProcessor::Handler handler{this, &ConsumableInventoryController::ProcessProfileData};
    serverDataSource.ProfileServerDataProcessor().Unsubscribe(handler);
    serverDataSource.ProfileServerChangesProcessor().Unsubscribe(handler);
}

void ConsumableInventoryController::ProcessProfileData(Value& data) {
    // Data without "Consumables" leaves the stock untouched, whereas an empty table clears it.
    if (!data.Has("Consumables")) return;
    std::vector<ConsumableInventoryItemModel> stock;
    for (const auto& [key, record] : std::as_const(data)["Consumables"].Members()) {
        // The id is taken from the record itself, not from the key it is stored under. A count of
        // 0 is kept as an item.
        int id = 0, count = 0;
        // The profile reads the same records, and reports those that are incomplete.
        if (!Extract(record, "id", id, false) || !Extract(record, "count", count, false)) continue;
        if (const auto* consumable = consumablesModel.InfoModels().Find(id))
            stock.push_back({*consumable, count});
        else
            engine::LogWarning("Can't find consumable with id {0}", id);
    }
    // Handed over once after the loop, so that observers see one change with the complete stock.
    inventoryModel.InitializeItems(std::move(stock));
}
