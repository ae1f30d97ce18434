/*
 * Asks the entry's matchmaker which room it would join on this map and shows that room's player
 * count.
 */
#include "game/hangar/mapselection/PlayerCountMapSelector.h"

#include "engine/interface/Label.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/model/catalogue/VehicleInfo.h"

ENGINE_MEMBERS(PlayerCountMapSelector, MapSelectorBase) {
    members.Required("lblPlayersCount", &PlayerCountMapSelector::lblPlayersCount);
    members.Field("waitingIndicator", &PlayerCountMapSelector::waitingIndicator);
}

ENGINE_MEMBERS(MapSelector, PlayerCountMapSelector) {}

void PlayerCountMapSelector::UpdateRoomStatus(bool showWaitingIndicator, bool updateMatchMakingGroup) {
    if (!MapInfo()) return;
    // The installed vehicle decides the group, which is set before a room is chosen.
    matchMaker->UpdateMatchMakingGroup(profile->InstalledVehicleInfo()->vehicleGroup, updateMatchMakingGroup);
    // Filled in by SelectNewRoom; left at 0, it hides the label.
    int count = 0;
    matchMaker->SetPreviousRoom(matchMaker->SelectNewRoom(static_cast<int>(MapInfo()->id), false, count));
    SetPlayersCount(count, showWaitingIndicator);
}

void PlayerCountMapSelector::SetPlayersCount(int count, bool showWaitingIndicator) {
    lblPlayersCount->GetObject().SetActive(IsMapAvailableForPlay() &&
                                           count > 0);  // "0 fighting" tells nobody anything
    // While waiting, a count of 7 leaves the label active but empty, and the indicator, if there
    // is one, shows instead.
    lblPlayersCount->SetText(showWaitingIndicator || count < 0 ? "" : std::to_string(count));
    if (waitingIndicator) waitingIndicator->SetActive(showWaitingIndicator);
}
