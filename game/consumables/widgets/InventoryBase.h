#pragma once

#include "engine/base/Observable.h"
#include "game/app/Dispatcher.h"
#include "game/consumables/widgets/ConsumablesInventoryItem.h"

class ConsumableInventoryPanelModel;
class IConsumableInventoryPanelController;

/// A row of cells in the hangar, each holding a consumable or nothing.
class InventoryBase : public engine::Component {
    ENGINE_CLASS(InventoryBase)
public:
    static constexpr int EMPTY_CELL_ID = -1;

    std::vector<ConsumablesInventoryItem*> GetFactoryItemsWithContentId(int contentId) const;
    bool HasFactoryItemWithContentId(int id) const { return !GetFactoryItemsWithContentId(id).empty(); }
    int EmptyCellsCount() const {
        return static_cast<int>(GetFactoryItemsWithContentId(EMPTY_CELL_ID).size());
    }
    bool HasEmptyCell() const { return EmptyCellsCount() > 0; }

protected:
    /// One cell for each id; they are made on the first call, as children.
    void ShowContents(const std::vector<int>& contentIds);

private:
    engine::TemplateOf<ConsumablesInventoryItem> itemTemplate;
    std::shared_ptr<engine::SpriteAtlas> consumablesAtlas;
    engine::ActionList<> onItemClick;  // when set, it runs in place of a cell's own action
    engine::Container* container = nullptr;
    std::vector<engine::Handle<ConsumablesInventoryItem>> list;
};

/// Shows the battle slots. It carries out ChangeConsumableInventoryState, and sends ConsumableInventoryStateChanged for
/// every consumable that enters or leaves them.
class ConsumablesInventoryPanel : public InventoryBase {
    ENGINE_CLASS(ConsumablesInventoryPanel)
protected:
    void OnStart() override;

private:
    void FillInventory();
    void OnChangeRequested(EventId, EventInfo* info);

    ConsumableInventoryPanelModel* panelModel = nullptr;
    IConsumableInventoryPanelController* panelController = nullptr;
    std::vector<int> shownIds;
    engine::Subscription slotChanges;
    Dispatcher::Subscriptions subscriptions;
};
