#pragma once

#include "game/hangar/mapselection/MapSelectorItem.h"

class IMessageBox;

/// The entry that switches the map window to the maps on which a platoon can be created.
class CreatePlatoonMapSelectorItem : public MapSelectorItem {
    ENGINE_CLASS(CreatePlatoonMapSelectorItem)
public:
    void OnGoToBattleClick();

private:
    void BeginCreation();

    bool isUpdatingFriends = false;
    IMessageBox* messageBox = nullptr;
};
