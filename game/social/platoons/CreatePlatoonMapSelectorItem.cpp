/*
 * Opens the platoon creation mode of the map window for a player with accepted friends, and
 * otherwise shows a message. Without a known friend, a click first forces an update of the friends
 * list.
 */
#include "game/social/platoons/CreatePlatoonMapSelectorItem.h"

#include "engine/scene/SceneObject.h"
#include "game/hangar/mapselection/MapSelection.h"
#include "game/social/friends/FriendsManager.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"

ENGINE_MEMBERS(CreatePlatoonMapSelectorItem, MapSelectorItem) {
    members.Operation("OnGoToBattleClick", &CreatePlatoonMapSelectorItem::OnGoToBattleClick);
    members.Service(&CreatePlatoonMapSelectorItem::messageBox);
}

void CreatePlatoonMapSelectorItem::OnGoToBattleClick() {
    if (FriendsManager::HasAcceptedFriends()) return BeginCreation();
    // Somebody may have become one since the last update.
    if (std::exchange(isUpdatingFriends, true)) return;
    // The answer may arrive after this item is gone, so the callback holds a handle and tests it.
    // The flag is cleared even when the item no longer runs, so that a later click can ask again.
    FriendsManager::ForceUpdateFriends([self = engine::Handle(this)] {
        if (!self) return;
        self->isUpdatingFriends = false;
        if (self->IsRunning()) self->BeginCreation();
    });
}

void CreatePlatoonMapSelectorItem::BeginCreation() {
    if (FriendsManager::HasAcceptedFriends())
        GetObject().GetInParents<MapSelection>()->SetPlatoonCreationMode(true);
    else
        messageBox->Show(IMessageBox::Type::Info, Localizer::GetText("PlatoonErrorNoFriends"));
}
