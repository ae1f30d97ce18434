/*
 * Fills the loadout window anew whenever it is enabled, with kit offers first and then a row for
 * each consumable in stock. While it stays enabled, stock changes append rows for new consumables,
 * and nothing here removes a row.
 */
#include "game/hangar/consumables/LoadoutList.h"

#include "engine/scene/SceneObject.h"
#include "game/consumables/inventory/ConsumableInventoryModel.h"
#include "game/ports/IConsumableKitsModel.h"

ENGINE_MEMBERS(LoadoutList, engine::Component) {
    members.Required("consumableTemplate", &LoadoutList::consumableTemplate);
    members.Required("superWeaponTemplate", &LoadoutList::superWeaponTemplate);
    members.Required("kitOfferTemplate", &LoadoutList::kitOfferTemplate);
    members.Required("consumablesAtlas", &LoadoutList::consumablesAtlas);
    members.Required("inventoryPanel", &LoadoutList::inventoryPanel);
    members.Service(&LoadoutList::container);
    members.Service(&LoadoutList::stock);
    members.Service(&LoadoutList::kits);
}

void LoadoutList::OnEnable() {
    GetObject().DestroyChildren();
    // The rows are gone, so their ids must go too, or AddMissingConsumables would skip those
    // consumables.
    shownIds.clear();
    AddKitOffers();
    AddMissingConsumables();
    stockChanges =
        stock->ModelChangesStream().SubscribeBatched([this](const std::string&) { AddMissingConsumables(); });
}

void LoadoutList::AddKitOffers() {
    for (const auto& [id, kit] : kits->InfoModels()) {
        if (kit->HasActiveDiscount() && !kit->IsHidden())
            FactoryItem::Factory(*container).Create(kitOfferTemplate, GetObject())->Initialize(kit);
    }
}

void LoadoutList::AddMissingConsumables() {
    for (const ConsumableInventoryItemModel& owned : stock->Items()) {
        // The whole stock is walked on each change; with 3 and 5 shown and 3, 5 and 8 owned, only
        // 8 gets a row.
        if (std::ranges::count(shownIds, owned.Id()) > 0) continue;
        shownIds.push_back(owned.Id());
        const auto& rowTemplate =
            owned.ConsumableInfoModel->IsSuperWeapon() ? superWeaponTemplate : consumableTemplate;
        FactoryItem::Factory(*container)
            .Create(rowTemplate, GetObject())
            ->Initialize(owned.Id(), *inventoryPanel, *consumablesAtlas);
    }
}
