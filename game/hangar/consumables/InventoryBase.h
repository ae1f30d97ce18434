#pragma once

#include "game/hangar/consumables/ConsumablesInventoryItem.h"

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

    // --- For panel classes to override; a plain panel has no cells and takes nothing
    virtual int GetCapacity() const { return 0; }
    /// Whether that consumable is in the panel, and whether it may be.
    virtual bool HaveContent(int /*contentId*/) const { return false; }
    virtual bool IsMyItem(int /*contentId*/) const { return false; }

protected:
    void OnStart() override { FillInventory(); }
    /// Once, at the start.
    virtual void FillInventory() {}
    /// Brings the cells up to date.
    virtual void UpdateInventoryListStatus() {}
    /// Announces that a consumable has entered that slot, or left it.
    virtual void SendEventToApplyChanges(int /*contentId*/, bool /*state*/, int /*slot*/) {}

    /// As many empty ones as GetCapacity says, as children.
    void CreateCells();

    std::vector<engine::Handle<ConsumablesInventoryItem>> list;

private:
    engine::TemplateOf<ConsumablesInventoryItem> itemTemplate;
    std::shared_ptr<engine::SpriteAtlas> consumablesAtlas;
    engine::ActionList<> onItemClick;  // when set, it runs in place of a cell's own action
    engine::Container* container = nullptr;
};
