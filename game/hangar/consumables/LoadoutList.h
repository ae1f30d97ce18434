#pragma once

#include "engine/base/Observable.h"
#include "game/hangar/consumables/ConsumableKitOfferItem.h"
#include "game/hangar/consumables/HangarConsumableItem.h"

class ConsumableInventoryModel;
class IConsumableKitsModel;

/// The rows of the loadout window, as this object's children: the discounted kits, then each consumable in stock.
class LoadoutList : public engine::Component {
    ENGINE_CLASS(LoadoutList)
protected:
    void OnEnable() override;
    void OnDisable() override { stockChanges = {}; }

private:
    void AddKitOffers();
    /// Rows are only added while the window is open, so that a purchase doesn't scroll the list.
    void AddMissingConsumables();

    engine::TemplateOf<HangarConsumableItem> consumableTemplate, superWeaponTemplate;
    engine::TemplateOf<ConsumableKitOfferItem> kitOfferTemplate;
    std::shared_ptr<engine::SpriteAtlas> consumablesAtlas;
    engine::Handle<InventoryBase> inventoryPanel;  // the battle slots that the rows' toggles show

    engine::Container* container = nullptr;
    ConsumableInventoryModel* stock = nullptr;
    IConsumableKitsModel* kits = nullptr;

    std::vector<int> shownIds;
    engine::Subscription stockChanges;
};
