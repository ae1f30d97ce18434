#pragma once

#include "game/consumables/inventory/ConsumableInventoryPanelModel.h"
#include "game/consumables/inventory/IConsumableInventoryPanelController.h"

class IConsumableKitsController;
class IConsumablesController;
class IConsumablesModel;
class IServerDataSource;

/// Lives as long as the application. It restores the slots from the profile, and slots what the player buys or wins.
class ConsumableInventoryPanelController : public engine::Object,
                                           public engine::Disposable,
                                           public IConsumableInventoryPanelController {
public:
    ConsumableInventoryPanelController(ConsumableInventoryModel& inventoryModel,
                                       IConsumablesModel& consumablesModel,
                                       IConsumablesController& consumablesController,
                                       IConsumableKitsController& consumableKitsController,
                                       ConsumableInventoryPanelModel& panelModel,
                                       IServerDataSource& serverDataSource);
    void Dispose() override;

    void Toggle(int consumableId) override;
    engine::OrderedMap<int, int> GetBattleInventoryDic() const override;
    void AutoFillInventory() override;

private:
    static constexpr int EMPTY_ID = -1;

    void ProcessProfileData(engine::Value& data);
    /// Slots what has been added, such as a prize.
    void OnStockChanged();
    void OnConsumableBought(int consumableId);
    /// Frees the slots of what is not in the stock.
    void RefreshItemsIds();
    /// Into the first free slot, unless it has one already.
    void AddConsumableId(int consumableId);
    void UpdatePanelItems();

    std::array<int, ConsumableInventoryPanelModel::CAPACITY> ids;  // no id twice, but for EMPTY_ID
    ConsumableInventoryModel& inventoryModel;
    IConsumablesModel& consumablesModel;
    IConsumablesController& consumablesController;
    IConsumableKitsController& consumableKitsController;
    ConsumableInventoryPanelModel& panelModel;
    IServerDataSource& serverDataSource;
    std::optional<std::vector<ConsumableInventoryItemModel>> stock;  // as it was last; none at first
    engine::Subscription stockChanges;
};
