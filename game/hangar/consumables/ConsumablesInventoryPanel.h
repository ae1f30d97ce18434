#pragma once

#include "engine/base/Observable.h"
#include "game/app/Dispatcher.h"
#include "game/hangar/consumables/InventoryBase.h"

class ConsumableInventoryModel;
class ConsumableInventoryPanelModel;
class IConsumableInventoryPanelController;

/// ChangeConsumableInventoryState, ConsumableInventoryStateChanged
struct ConsumableSlotEvent {
    int consumableId = 0;
    bool isSlotted = false;
    int slot = 0;

    using Payload = EventInfo_U;
    auto Fields() { return std::tie(consumableId, isSlotted, slot); }
};

/// Shows the battle slots. It carries out ChangeConsumableInventoryState, and sends ConsumableInventoryStateChanged for
/// every consumable that enters or leaves them.
class ConsumablesInventoryPanel : public InventoryBase {
    ENGINE_CLASS(ConsumablesInventoryPanel)
public:
    int GetCapacity() const override;
    bool HaveContent(int contentId) const override;
    /// Those that the player has in stock.
    bool IsMyItem(int contentId) const override;

protected:
    /// The slots go with it, before the frame's changes arrive.
    void OnDestroy() override { slotChanges.End(); }

private:
    void FillInventory() override;
    void UpdateInventoryListStatus() override;
    void SendEventToApplyChanges(int contentId, bool state, int slot) override;
    void OnChangeRequested(EventId, EventInfo* info);

    ConsumableInventoryModel* stock = nullptr;
    ConsumableInventoryPanelModel* panelModel = nullptr;
    IConsumableInventoryPanelController* panelController = nullptr;
    std::vector<int> shownIds;
    engine::Subscription slotChanges;
    Dispatcher::Subscriptions subscriptions;
};
