/*
 * Binds one map entry of the selection window to the help call that suits it best. Each refresh
 * looks for that call anew, publishes to the options model whether either mode has any call, and
 * hands the chosen call to the matchmaker. With a call the entry shows its marker and the player
 * count of the caller's room; without one it behaves like the plain player-count selector.
 */
#include "game/social/helpcalls/HelpCallMapSelector.h"

#include "engine/scene/SceneObject.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/model/catalogue/VehicleInfo.h"
#include "game/social/helpcalls/HelpCallMatchMaker.h"
#include "game/social/helpcalls/IHelpCallController.h"
#include "game/social/helpcalls/IHelpCallOptionsModel.h"

ENGINE_MEMBERS(HelpCallMapSelector, PlayerCountMapSelector) {
    members.Required("helpCallObjectsWrapper", &HelpCallMapSelector::helpCallObjectsWrapper);
    members.Service(&HelpCallMapSelector::helpCallController);
    members.Service(&HelpCallMapSelector::helpCallOptionsModel);
}

void HelpCallMapSelector::OnCreate() {
    PlayerCountMapSelector::OnCreate();
    subscriptions.Add(EventId::GameModeChanged, {this, &HelpCallMapSelector::OnGameModeChanged});
    helpCallController->OnNewHelpCall.Add(this, &HelpCallMapSelector::OnNewHelpCall);
}

void HelpCallMapSelector::Initialize(const Parameters& parameters) {
    PlayerCountMapSelector::Initialize(parameters);
    if (!MapInfo()) return;
    GetObject().SetName(engine::Format("{0} {1}", "HelpCall", engine::NameOf(MapInfo()->id)));
    // This is how a click on a chat line reaches the map. The request is reset to -1 once served,
    // so a later initialization does not select the map again.
    if (static_cast<int>(MapInfo()->id) == helpCallOptionsModel->SelectedHelpCallMapId()) {
        Select();
        helpCallOptionsModel->SetSelectedHelpCallMapId(-1);
    }
    // Runs after the selection above, so that a selected entry also publishes its call.
    FindMostSuitableHelpCall();
}

void HelpCallMapSelector::UpdateRoomStatus(bool showWaitingIndicator, bool updateMatchMakingGroup) {
    // Also while it follows a call: that room may be gone when the battle loads, and then one of this level is chosen.
    matchMaker->UpdateMatchMakingGroup(profile->InstalledVehicleInfo()->vehicleGroup, updateMatchMakingGroup);
    // Remembered because later searches that find no call pass it on to the base class.
    isWaitingForRooms = showWaitingIndicator;
    FindMostSuitableHelpCall();
}

void HelpCallMapSelector::OnClick() {
    // With no current call this publishes null and so clears the call shown for a previous map.
    helpCallOptionsModel->SetObservableHelpCall(currentHelpCall);
}

void HelpCallMapSelector::FindMostSuitableHelpCall() {
    // In the pool it shows nothing; and once the window has closed, its matchmaker may be on its way into the battle.
    if (!MapInfo() || !IsRunning()) return;
    // The old call must be released before currentHelpCall is overwritten; otherwise its end would
    // still reach this entry, and finding the same call again would subscribe twice.
    if (currentHelpCall) currentHelpCall->OnExpired.Remove(this, &HelpCallMapSelector::OnExpired);

    // The matchmaker has to be a HelpCallMatchMaker: a cast to a reference throws std::bad_cast
    // for any other type.
    auto& helpMatchMaker = dynamic_cast<HelpCallMatchMaker&>(*matchMaker);
    const auto isSuitable = [&](const std::string& room) { return helpMatchMaker.CheckIfSuitableRoom(room); };
    helpCallOptionsModel->SetIsAnyDeathModeHelpCall(
        helpCallController->AnyHelpCallAvailableForGameMode(isSuitable, GameData::GameMode::Deathmatch));
    helpCallOptionsModel->SetIsAnyTeamModeHelpCall(
        helpCallController->AnyHelpCallAvailableForGameMode(isSuitable, GameData::GameMode::Team));
    currentHelpCall = helpCallController->FindMostSuitableHelpCall(isSuitable, *MapInfo());
    // All entries share one observable call, so only the selected one may write it.
    if (IsSelected()) helpCallOptionsModel->SetObservableHelpCall(currentHelpCall);

    helpMatchMaker.HelpCallThatCreatedThisRoom = currentHelpCall;
    helpCallObjectsWrapper->SetActive(currentHelpCall != nullptr);
    // The base version is named explicitly, as the override would come back to this method without
    // end.
    if (!currentHelpCall) return PlayerCountMapSelector::UpdateRoomStatus(isWaitingForRooms, false);
    currentHelpCall->OnExpired.Add(this, &HelpCallMapSelector::OnExpired);
    // The matchmaker is pointed at the caller's existing room before the players in it are counted
    // for display.
    helpMatchMaker.SetPreviousRoom(helpMatchMaker.SelectExistingRoom(currentHelpCall->RoomName));
    SetPlayersCount(helpMatchMaker.GetPlayersCount(currentHelpCall->RoomName, true), false);
}
