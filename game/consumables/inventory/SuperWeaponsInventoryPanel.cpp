/*
 * Works out which super weapons a battle adds, and how many of each. The static inventoryList
 * carries state between calls: a tutorial battle refills it with the ids of all tutorial
 * consumables, and later calls outside the tutorial check those ids against the player's inventory
 * and the catalogue. Ids that fail the check are removed, so even a plain query can change the
 * list.
 */
#include "game/consumables/inventory/SuperWeaponsInventoryPanel.h"

#include "engine/base/Log.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/records/ConsumableProfileData.h"
#include "game/ports/IConsumablesModel.h"

namespace {

template <class Map>
void LogMissing(std::string_view mapName, const Map& map, int id) {
    std::string ids;
    for (const auto& [known, value] : map)
        ids += (ids.empty() ? "" : ", ") + std::to_string(known);
    engine::LogInfo("GetSuperWeaponsInventoryDic(): {0} ({1}) doesn't contain {2} key", mapName, ids, id);
}

}  // namespace

SuperWeaponsInventoryPanel::Table SuperWeaponsInventoryPanel::ForBattleTutorial(IProfile& profile) {
    // Leaves before the list is cleared, so the ids of an earlier tutorial battle survive for
    // GetSuperWeaponsInventoryDic.
    if (!profile.IsBattleTutorial()) return {};
    const IConsumablesModel& catalogue = GameData::Instance->ConsumablesModel();
    inventoryList.clear();
    for (const auto& [id, consumable] : catalogue.InfoModels()) {
        if (consumable->IsTutorial()) inventoryList.push_back(id);
    }
    if (inventoryList.empty()) return {};
    // Only the first weapon is lent, in its full battle count, but the list keeps all the tutorial
    // ids.
    return {{inventoryList.front(), catalogue.GetInfo(inventoryList.front())->MaxInBattle()}};
}

SuperWeaponsInventoryPanel::Table SuperWeaponsInventoryPanel::GetSuperWeaponsInventoryDic(IProfile& profile) {
    Table table = ForBattleTutorial(profile);
    if (!table.IsEmpty()) return table;

    const IConsumablesModel& catalogue = GameData::Instance->ConsumablesModel();
    // The count is what the player owns, limited to the range from 0 to MaxInBattle: 5 owned with
    // a maximum of 3 gives 3. A weapon with a count of 0 still gets an entry, and so stays in the
    // list.
    for (const int id : inventoryList) {
        const auto* owned = profile.ConsumableInventory().Find(id);
        const IConsumableInfoModel* consumable = catalogue.GetInfo(id);
        if (!owned)
            LogMissing("ProfileInfo.consumableInventory", profile.ConsumableInventory(), id);
        else if (!consumable)
            LogMissing("GameData.consumableInfos", catalogue.InfoModels(), id);
        else
            table.Set(id, std::max(0, std::min((*owned)->count, consumable->MaxInBattle())));
    }
    // Removes the ids that were just logged as missing, so that they aren't logged again at each
    // call.
    std::erase_if(inventoryList, [&](int id) { return !table.Has(id); });
    return table;
}

int SuperWeaponsInventoryPanel::GetFirstWeaponId(IProfile& profile) {
    // This can refill or trim the list as well. An entry whose count is 0 still qualifies as the
    // first weapon.
    const Table table = GetSuperWeaponsInventoryDic(profile);
    return table.IsEmpty() ? 0 : table.Items().front().first;
}
