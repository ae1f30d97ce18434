// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/OrderedMap.h"

class IProfile;

/// The slots for super weapons.
class SuperWeaponsInventoryPanel {
public:
    static engine::OrderedMap<int, int> GetSuperWeaponsInventoryDic(IProfile&) { return {}; }
    static int GetFirstWeaponId(IProfile&) { return 0; }
};
