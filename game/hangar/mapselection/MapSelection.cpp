/*
 * Runs the window in which the player picks a map or a friend's platoon for the battle. OnOpen
 * starts the platoon polling and the selection countdown and schedules Refill, which builds the
 * list. Mode and level changes rebuild that list through SetMapsList, while platoon news touches
 * only the platoon entries. The choice isn't stored: Selected asks the entries, and proposed marks
 * a choice that the window made by itself and may still replace. OnDisable disconnects and cancels
 * the pending calls.
 */
#include "game/hangar/mapselection/MapSelection.h"

#include <algorithm>

#include "engine/graphics/Sprite.h"
#include "engine/input/Devices.h"
#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "game/battle/connection/RoomInfoManager.h"
#include "game/hangar/consumables/IConsumablesController.h"
#include "game/hangar/mapselection/MapSelectorItemPool.h"
#include "game/hangar/mapselection/PlayerCountMapSelector.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/ports/IRealtimeConnectionService.h"
#include "game/social/platoons/PlatoonMapSelectorItem.h"
#include "game/social/platoons/PlatoonSettings.h"
#include "game/social/platoons/PlatoonsController.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/controls/AdvancedScrollRect.h"
#include "game/ui/windows/GenericWindowController.h"

using namespace engine;

ENGINE_MEMBERS(MapSelection::GameModeToggles) {
    members.Field("gameMode", &GameModeToggles::gameMode);
    members.Field("toggle", &GameModeToggles::toggle);
}

ENGINE_MEMBERS(MapSelection, engine::Component) {
    members.Required("mapsScrollView", &MapSelection::mapsScrollView);
    members.Required("mapsContainer", &MapSelection::mapsContainer);
    members.Required("mapTemplate", &MapSelection::mapTemplate);
    members.Required("randomMapTemplate", &MapSelection::randomMapTemplate);
    members.Field("createPlatoonTemplate", &MapSelection::createPlatoonTemplate);
    members.Field("platoonCreationTemplate", &MapSelection::platoonCreationTemplate);
    members.Field("platoonTemplate", &MapSelection::platoonTemplate);
    members.Required("mapsPreviewAtlas", &MapSelection::mapsPreviewAtlas);
    members.Required("hint", &MapSelection::hint);
    members.Required("invitation", &MapSelection::invitation);
    members.Field("gameModeTabs", &MapSelection::gameModeTabs);
    members.Event("onSelectorClickEvents", &MapSelection::onSelectorClickEvents);
    members.Event("onTimeOut", &MapSelection::onTimeOut);
    members.Operation("OnOpen", &MapSelection::OnOpen);
    members.Operation("EnterBattle", &MapSelection::EnterBattle);
    members.Operation("ShowPlatoon", &MapSelection::ShowPlatoon);
    members.Service(&MapSelection::consumablesController);
    members.Service(&MapSelection::gameData);
    members.Service(&MapSelection::profile);
    members.Service(&MapSelection::mapSelectorItemPool);
    members.Service(&MapSelection::platoonsController);
    members.Service(&MapSelection::platoonSettings);
    members.Service(&MapSelection::roomInfoManager);
    members.Service(&MapSelection::realtimeConnectionService);
}

namespace {

// Seconds
constexpr float kPlatoonsInterval = 5;
constexpr float kProposalTime = 2;  // in which the first list of platoons arrives

/// Null for the entry that starts a platoon.
MapSelectorBase* AsMap(const Handle<MapSelectorItem>& item) {
    return dynamic_cast<MapSelectorBase*>(item.Get());
}

/// Null for all but a platoon's entry.
PlatoonMapSelectorItem* AsPlatoon(const Handle<MapSelectorItem>& item) {
    return dynamic_cast<PlatoonMapSelectorItem*>(item.Get());
}

// The entry that starts a platoon has no map, so it counts as not playable.
bool IsPlayable(const Handle<MapSelectorItem>& item) {
    return AsMap(item) && AsMap(item)->IsMapAvailableForPlay();
}

/// The daily rewards change with the server's day, so the window doesn't stay open across its end.
float SelectionSeconds(const IProfile& profile) {
    // One second is taken off so that the time runs out just before the day does: with 11 seconds
    // left it gives 10, provided that is below MAP_SELECT_TIMEOUT. A negative result falls back to
    // the full timeout.
    const double untilNewDay = profile.NextDayServerTime() - 1 - GameData::CorrectedCurrentTimeStamp();
    const bool endsSoon = untilNewDay >= 0 && untilNewDay < MapSelection::MAP_SELECT_TIMEOUT;
    return endsSoon ? static_cast<float>(untilNewDay) : MapSelection::MAP_SELECT_TIMEOUT;
}

}  // namespace

void MapSelection::OnCreate() {
    // These handlers stay attached while the window is closed, which is why OnPlayerLevelChanged
    // and OnPlatoonsChanged test IsRunning.
    subscriptions.Add(EventId::PlayerLevelChanged, {this, &MapSelection::OnPlayerLevelChanged});
    roomInfoManager->OnMustUpdateRooms.Add(this, &MapSelection::UpdateItemsRooms);
    platoonsController->platoonsDataChanged.Add(this, &MapSelection::OnPlatoonsChanged);
    platoonsController->myPlatoonsDataChanged.Add(this, &MapSelection::OnPlatoonsChanged);
    mapsScrollView->OnItemFocused.Add(this, &MapSelection::UpdateInvitation);
    for (const GameModeToggles& tab : gameModeTabs)
        tab.toggle->onValueChanged.Add({this, &MapSelection::OnGameModeToggled});
    // Not when it closes: it comes back from the fuel window with the same list.
    GetObject().Get<GenericWindowController>()->OnClosedAndRemovedFromHistory.Add(
        this, &MapSelection::EndPlatoonCreation);
}

void MapSelection::OnOpen() {
    realtimeConnectionService->ConnectToRealtime();
    // Has to come before the calls scheduled below, since it would cancel those as well.
    CancelAllCalls();
    // A friend may have created one since the hangar started, or does so now.
    CallEvery({platoonsController, &PlatoonsController::GetPlatoonsList}, 0, kPlatoonsInterval);
    StartSelectionTime();
    CallLater({this, &MapSelection::Refill}, 0);  // the open event comes before the window is active
}

void MapSelection::StartSelectionTime() {
    // Without this the earlier deadline would still fire after a restart.
    CancelCall({this, &MapSelection::MapSelectTimeout});
    CallLater({this, &MapSelection::MapSelectTimeout}, SelectionSeconds(*profile));
}

void MapSelection::OnFrame() {
    const Devices& devices = Devices::Get();
    const Mouse& mouse = devices.GetMouse();
    const bool isIdle = devices.Touches().empty() && devices.TypedInput().empty() &&
                        mouse.delta == Vector2() && mouse.wheel == Vector2();
    // Each restart works the time out anew, so the limit at the end of the day also applies to a
    // player who stays busy.
    if (!isIdle) StartSelectionTime();
}

/// The mode and the platoons may have changed while the window was closed.
void MapSelection::Refill() {
    UpdateGameModeButtons();
    // SetMapsList carries over whatever Selected returns, so the old entries have to be gone
    // before it runs.
    Clear();  // with the choice of last time
    SetMapsList();
    UpdateItemsRoomsStatus(true);
}

void MapSelection::EnterBattle() {
    consumablesController->EnterBattle();
}

void MapSelection::OnDisable() {
    // Ends the connection that OnOpen asked for. The cancelled calls include the platoon polling,
    // the countdown and a Refill that hasn't run yet.
    realtimeConnectionService->Disconnect();
    CancelAllCalls();
}

void MapSelection::OnPlayerLevelChanged(EventId, EventInfo*) {
    // A closed window can skip this, because Refill builds the list at the next opening.
    if (IsRunning()) SetMapsList();
}

/// The maps stay as they are, and with them what the player has chosen and where he has scrolled to.
void MapSelection::OnPlatoonsChanged() {
    if (!IsRunning() || !OffersPlatoons()) return;
    UpdatePlatoonEntries();
    // With nothing selected, as when the chosen platoon's entry has gone, the last map is taken. A
    // choice that is still the window's own is made again, so a friend's platoon that has just
    // arrived can win. Otherwise the player chose, and his choice stays.
    if (!Selected())
        SelectMap(profile->LastMapId());
    else if (Selected() == proposed.Get())
        Propose();
    UpdateInvitation();
    UpdateItemsRooms();
}

// --- Game modes

void MapSelection::OnGameModeToggled(bool isOn) {
    // A tab that goes off reports with isOn false; ignoring that keeps one change of tab from
    // being handled twice.
    const auto tab = std::ranges::find_if(gameModeTabs, [](const auto& tab) { return tab.toggle->IsOn(); });
    if (isOn && tab != gameModeTabs.end()) OnGameModeClick(tab->gameMode);
}

void MapSelection::OnGameModeClick(GameData::GameMode mode) {
    if (GameData::IsMode(mode)) return;
    gameData->SetMode(mode);
    // Asks the game data rather than the argument, so the flag follows the mode that is really in
    // force.
    if (!GameData::IsTeamMode()) platoonCreationMode = false;
    UpdateGameModeButtons();  // the game data may have refused the mode
    SetMapsList();
}

void MapSelection::UpdateGameModeButtons() {
    for (const GameModeToggles& tab : gameModeTabs) {
        // Silently, or the toggle would lead back into OnGameModeToggled.
        if (GameData::IsMode(tab.gameMode)) tab.toggle->SetOnSilently(true);
    }
}

void MapSelection::SetPlatoonCreationMode(bool on) {
    // The exchange returns the former value, so setting the same mode again leaves the list and
    // its scroll position alone.
    if (std::exchange(platoonCreationMode, on) == on) return;
    UpdateGameModeButtons();
    SetMapsList();
}

// --- The list

void MapSelection::Clear() {
    // The member is emptied before the loop, because Despawn calls OnItemDespawned, which would
    // otherwise erase from the vector being walked.
    for (const auto& item : std::exchange(mapSelectors, {}))
        item->Despawn();
    mapsScrollView->SetCurrentFocus(nullptr);
}

/// The player's choice survives.
void MapSelection::SetMapsList() {
    const MapSelectorBase* const selected = Selected();
    // Kept as map data, since Clear despawns the entries. A choice that the window proposed is
    // dropped, so that Propose can decide afresh. If a platoon's entry was chosen, only its map is
    // carried over, because SelectMap passes over platoons.
    const std::shared_ptr<MapInfo> choice =
        selected && selected != proposed.Get() ? selected->MapInfo() : nullptr;
    Clear();

    std::vector<std::shared_ptr<MapInfo>> maps;
    for (const auto& [id, map] : GameData::allMapsDic)
        maps.push_back(map);
    // In descending order of the pair, the level counts first: (true, true), (true, false),
    // (false, true), (false, false). Maps with equal pairs keep their order from allMapsDic.
    std::ranges::stable_sort(maps, std::greater(), [](const auto& map) {
        return std::pair(map->IsAvailableByLevel(), map->isEnabled);
    });
    const ItemTemplate& ordinary =
        platoonCreationMode && platoonCreationTemplate ? platoonCreationTemplate : mapTemplate;
    // The random entry is left out during platoon creation, and also when exactly one map is
    // available.
    const bool offersRandomMap = !platoonCreationMode && GameData::availableMapsDic.Size() != 1;
    for (const std::shared_ptr<MapInfo>& map : maps) {
        const bool isRandom = map->id == MapId::random_map;
        if (!isRandom || offersRandomMap)
            InsertMap(isRandom ? randomMapTemplate : ordinary, mapSelectors.size(), {map, mapsPreviewAtlas});
    }
    // Comes after the maps, because platoon entries take their positions from them and
    // OffersPlatoons is false for an empty list.
    if (OffersPlatoons()) UpdatePlatoonEntries();
    // The order of the cases is their precedence: an entry that counts as selected from its
    // insertion beats the player's earlier choice, and that beats a proposal.
    if (MapSelectorBase* answersHelpCall = Selected())
        answersHelpCall->Select();
    else if (choice)
        SelectMap(static_cast<int>(choice->id));
    else
        Propose();
    UpdateInvitation();
    UpdateItemsRooms();
}

// The position is both the sibling index and the index in mapSelectors, which keeps the two orders
// in step. It may be at most the current size, which appends.
MapSelectorItem& MapSelection::Insert(const ItemTemplate& model, std::size_t position) {
    MapSelectorItem& item = mapSelectorItemPool->Spawn(model, mapsContainer->GetObject());
    item.GetObject().SetSiblingIndex(static_cast<int>(position));
    item.OnDespawn.Add(this, &MapSelection::OnItemDespawned);
    mapSelectors.insert(mapSelectors.begin() + static_cast<std::ptrdiff_t>(position), item);
    return item;
}

void MapSelection::InsertMap(const ItemTemplate& model, std::size_t position,
                             const MapSelectorBase::Parameters& parameters) {
    // The cast throws std::bad_cast for an entry that isn't a map, so the one that starts a
    // platoon goes through Insert alone.
    auto& item = dynamic_cast<MapSelectorBase&>(Insert(model, position));
    item.ScrollInit(*mapsContainer, *mapsScrollView);
    item.Initialize(parameters);
    item.SetOnClickEvents(onSelectorClickEvents);
}

bool MapSelection::OffersPlatoons() const {
    // The list must not be empty, because UpdateCreatePlatoonItemState reads its front entry.
    return GameData::IsTeamMode() && !platoonCreationMode && !mapSelectors.empty();
}

/// Entries of platoons that still exist stay.
void MapSelection::UpdatePlatoonEntries() {
    // Platoons are compared by value, so an entry survives when the controller lists the same
    // platoon as another object.
    const auto isGone = [this](const Platoon& platoon) {
        return std::ranges::none_of(platoonsController->Platoons(),
                                    [&](const auto& listed) { return *listed == platoon; });
    };
    // Despawn takes an entry out of mapSelectors through OnItemDespawned, so the loop doesn't walk
    // the member itself. The entry that starts a platoon is removed each time, and put back below
    // if it still applies.
    for (const auto& item : Items(mapSelectors)) {
        if (!AsMap(item) || (AsPlatoon(item) && isGone(*AsPlatoon(item)->Platoon()))) item->Despawn();
    }
    UpdateCreatePlatoonItemState();
    UpdatePlatoonMapSelectionItems();
}

void MapSelection::UpdateCreatePlatoonItemState() {
    if (!createPlatoonTemplate || !platoonSettings->Enabled || !platoonsController->MyPlatoons().empty())
        return;
    // Second place if the random map leads the list, otherwise first. AsMap isn't null here, since
    // UpdatePlatoonEntries has just removed the only kind of entry without a map.
    Insert(createPlatoonTemplate, AsMap(mapSelectors.front())->MapInfo()->id == MapId::random_map ? 1 : 0);
}

/// Friends' platoons follow the last map that the player can choose.
void MapSelection::UpdatePlatoonMapSelectionItems() {
    if (!platoonTemplate) return;
    // Walks back over the entries that can't be played. With three playable maps followed by two
    // locked ones it stops at 3, so new platoons go in at 3, 4 and so on, ahead of the locked
    // maps.
    std::size_t position = mapSelectors.size();
    while (position > 0 && !IsPlayable(mapSelectors[position - 1]))
        --position;
    const auto isShown = [this](const Platoon& platoon) {
        return std::ranges::any_of(mapSelectors, [&](const auto& item) {
            return AsPlatoon(item) && *AsPlatoon(item)->Platoon() == platoon;
        });
    };
    for (const auto& platoon : platoonsController->Platoons()) {
        if (isShown(*platoon)) continue;
        const std::optional<MapId> mapId = platoon->Map();
        const auto* map = mapId ? GameData::allMapsDic.Find(*mapId) : nullptr;
        // Skips a platoon whose map is unset or not in the catalogue. The cast drops the fraction
        // of the current time, so an expiry of 100 still passes at 100.9 and fails at 101.
        if (map &&
            platoon->ExpirationTime >= static_cast<std::int64_t>(GameData::CorrectedCurrentTimeStamp()))
            InsertMap(platoonTemplate, position++, {*map, mapsPreviewAtlas, platoon});
    }
}

void MapSelection::OnItemDespawned(MapSelectorItem& item) {
    std::erase(mapSelectors, Handle(item));
}

// Null when no map or platoon entry is selected, which callers must expect after a despawn.
MapSelectorBase* MapSelection::Selected() const {
    const auto item = std::ranges::find_if(
        mapSelectors, [](const auto& item) { return AsMap(item) && AsMap(item)->IsSelected(); });
    return item == mapSelectors.end() ? nullptr : AsMap(*item);
}

/// Or the first one. With an entry in focus, the first click on any map's button starts the battle.
void MapSelection::SelectMap(int id) {
    MapSelectorBase* chosen = nullptr;
    for (const auto& item : mapSelectors) {
        if (!IsPlayable(item) || AsPlatoon(item)) continue;
        // The first playable map is the fallback, and a later match replaces it. With maps 4, 7
        // and 9, id 7 takes 4 and then 7, while id 8 stays with 4.
        if (!chosen || static_cast<int>(AsMap(item)->MapInfo()->id) == id) chosen = AsMap(item);
    }
    if (chosen) chosen->Select();
}

/// The entry that the player may join; null when there is none.
MapSelectorBase* MapSelection::FriendsPlatoon() const {
    // The list can also show platoons outside MyPlatoonIds; those don't count here, nor do those
    // on a map that can't be played. The first match in list order wins.
    const std::vector<int> ours = platoonsController->MyPlatoonIds();
    const auto platoon = std::ranges::find_if(mapSelectors, [&](const auto& item) {
        return IsPlayable(item) && AsPlatoon(item) &&
               std::ranges::count(ours, AsPlatoon(item)->Platoon()->ID);
    });
    return platoon == mapSelectors.end() ? nullptr : AsMap(*platoon);
}

/// Tells of a platoon whose entry is behind all maps, where nobody looks for it.
void MapSelection::UpdateInvitation() {
    MapSelectorBase* const entry = FriendsPlatoon();
    const bool isShown = entry && !entry->IsSelected();
    // The hint and the invitation share the space of one message: exactly one of them is active.
    // Once the entry is selected, the hint returns.
    hint->SetActive(!isShown);
    invitation->GetObject().Parent()->SetActive(isShown);
    if (!isShown) return;
    // The cast can't give null, because FriendsPlatoon returns only platoon entries.
    const Platoon& platoon = *dynamic_cast<PlatoonMapSelectorItem*>(entry)->Platoon();
    invitation->SetText(platoon.Player->NickName + " " +
                        Localizer::GetText("lblPlatoonCreated", Localizer::GetText(platoon.MapName)));
}

void MapSelection::ShowPlatoon() {
    // The entry is looked up again, as it may have gone since the invitation appeared; the update
    // below then hides the invitation.
    if (MapSelectorBase* const platoon = FriendsPlatoon()) platoon->Select();
    UpdateInvitation();
}

/// A platoon of friends comes first.
void MapSelection::Propose() {
    if (MapSelectorBase* const platoon = FriendsPlatoon())
        platoon->Select();
    else
        SelectMap(profile->LastMapId());
    // Read back from the entries, because SelectMap may find nothing playable, which leaves this
    // null. Later updates compare it with Selected to tell this choice from the player's.
    proposed = Selected();
    CancelCall({this, &MapSelection::EndProposal});  // that of another mode
    CallLater({this, &MapSelection::EndProposal}, kProposalTime);
}

void MapSelection::UpdateItemsRoomsStatus(bool updateMatchMakingGroup) {
    for (const auto& item : mapSelectors) {
        // Entries that don't take part in matchmaking are skipped. The first argument is true as
        // long as no room list has been received.
        if (auto* follower = dynamic_cast<Matchmaking::IMatchMakable*>(item.Get()))
            follower->UpdateRoomStatus(!roomInfoManager->IsReceivedRoomListUpdate(), updateMatchMakingGroup);
    }
}
