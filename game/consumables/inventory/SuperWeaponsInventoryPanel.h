#pragma once

#include <vector>

#include "engine/base/OrderedMap.h"

class IProfile;

/// The super weapons that a battle adds to the player's slots: the one that the battle tutorial lends him. Those that
/// he rents stand in the slots like any consumable.
class SuperWeaponsInventoryPanel {
public:
    /// Count by consumable id.
    using Table = engine::OrderedMap<int, int>;

    /// The first tutorial consumable, whatever the player owns; empty outside the battle tutorial.
    static Table ForBattleTutorial(IProfile& profile);
    /// The tutorial's table, or else those of an earlier tutorial battle's weapons that the player owns.
    static Table GetSuperWeaponsInventoryDic(IProfile& profile);
    /// 0 for none.
    static int GetFirstWeaponId(IProfile& profile);

private:
    inline static std::vector<int> inventoryList;
};
