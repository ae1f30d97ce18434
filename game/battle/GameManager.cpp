/*
 * Brings the player from the loaded scene into a room and onto the map. Routines wait frame by
 * frame for the room client, while events move the work on: the room list leads to EnterTheRoom,
 * and joining leads to OwnFirstSpawn. That routine gets a team from the master, has the game
 * server accept the battle and then spawns the vehicle. The negative values of matchedTeam and the
 * flag battleOptionsReceived are how event handlers and answers reach the waiting routines. After
 * a drop the same path runs again, with the record, statistics and position that the connection
 * manager has kept.
 */
#include "game/battle/GameManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/physics/Physics.h"
#include "engine/rooms/NetworkView.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "engine/system/Device.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/connection/RoomInfoManager.h"
#include "game/battle/map/SpawnPoints.h"
#include "game/battle/matchmaking/JoinReport.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/consumables/inventory/IConsumableInventoryPanelController.h"
#include "game/consumables/inventory/SuperWeaponsInventoryPanel.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/UserVehicle.h"
#include "game/model/records/Clan.h"
#include "game/ports/ILocalServers.h"
#include "game/ports/IPlatoonsController.h"
#include "game/ports/IRealtimeConnectionService.h"
#include "game/ports/ISocialSettings.h"
#include "game/server/BattleServer.h"
#include "game/server/Manager.h"
#include "game/vehicle/TankData.h"

using namespace engine;
namespace RoomKey = Vequor::Constants::RealtimePropertyKey;

ENGINE_MEMBERS(GameManager, engine::Component) {
    members.Service(&GameManager::matchMaker);
    members.Service(&GameManager::profile);
    members.Service(&GameManager::battleServer);
    members.Service(&GameManager::sceneLauncher);
    members.Service(&GameManager::inventoryPanel);
    members.Service(&GameManager::platoonsController);
    members.Service(&GameManager::roomInfoManager);
    members.Service(&GameManager::realtimeConnectionService);
    members.Service(&GameManager::http);
    members.Service(&GameManager::battleController);
    members.Service(&GameManager::connection);
    members.Service(&GameManager::gameData);
    members.Service(&GameManager::socialSettings);
    // May stay null, so FindOrCreateRoom checks it before use.
    members.OptionalService(&GameManager::localServers);
}

namespace {

constexpr int kDesktopSolverIterations = 24;

/// Chosen in the hangar, so it outlives scenes.
struct MainVehicle {
    int id = 0, group = 0;
    std::string templateName;
    std::shared_ptr<VehicleUpgrades> upgrades;
    VehicleInfo::Parameters parameters;
};
// Empty until SetMainVehicle is called; CreateVehicleRecord refuses to go on while the upgrades
// are null.
MainVehicle mainVehicle;

}  // namespace

void GameManager::SetMainVehicle(const UserVehicle& vehicle) {
    // The upgrades are shared with the UserVehicle, while the parameters are stored as a value
    // worked out now. After a change to the vehicle, this must be called again to bring the
    // parameters up to date.
    mainVehicle = {.id = vehicle.Id,
                   .group = vehicle.Info().vehicleGroup,
                   .templateName = vehicle.Info().TemplateNameBattle(),
                   .upgrades = vehicle.Upgrades,
                   .parameters = vehicle.GetRealParameters()};
}

// Outside a battle scene there is no instance and the answer is -1. While the master is being
// asked it is -2, so callers should test for a negative number and not for -1.
int GameManager::MatchedTeam() {
    return Instance ? Instance->matchedTeam : kNoTeam;
}

bool GameManager::BattleOptionsReceived() {
    return Instance && Instance->battleOptionsReceived;
}

// The parts are joined in a fixed order, since clients meet by comparing the whole string. With
// version "1.0", postfix "_x" and separated mobile players, a phone gets "1.0_xm" and a desktop
// "1.0_x".
std::string GameManager::RealtimeRoomVersion() {
    std::string version = OwnPackage().version;
    if (Http::Manager::Instance) version += Http::Manager::Instance->RealtimePostfix();
    if (GameData::divideMobilePlayers && GameData::IsMobilePlatform()) version += 'm';
    return version;
}

std::string GameManager::SerializedTransferableSettings() const {
    return profile->PlayerName() + (profile->IsHideMyFlag() ? ", True" : ", False");
}

void GameManager::OnCreate() {
    Instance = this;
    subscriptions.Add(EventId::BeforeReconnecting, {this, &GameManager::BeforeReconnecting});
    subscriptions.Add(EventId::RealtimeJoinedRoom, {this, &GameManager::OnRealtimeJoinedRoom});
    subscriptions.Add(EventId::TakeYourTeamId, {this, &GameManager::OnTeamIdReceived});
    // Built here and not with the object, because it needs the matchMaker service, which is still
    // null at construction.
    roomMaster.emplace(*this, *matchMaker);
}

void GameManager::OnStart() {
    // A scene that was started without a chosen map falls back to the default one. The number is
    // later compared with the map property of rooms.
    mapId = static_cast<int>(sceneLauncher->CurrentMap().value_or(MapId::DefaultOfflineModeMap));
    battleServer->PrepareToBattle();
    if (Device().kind != DeviceKind::Handheld) SetSolverIterations(kDesktopSolverIterations);
    StartRoutine(Connect());
}

// --- Into a room

Routine GameManager::Connect() {
    // A room replays its vehicles to a newcomer at once, so their templates must be there first.
    while (!BattleController::vehicles->IsReady())
        co_await NextFrame();
    realtimeConnectionService->ConnectToRealtime();
    // A state that is still Disconnected after the call means that no attempt began. Otherwise a
    // list that has already arrived is used at once, and failing that its event is awaited.
    if (RoomClient::Current().State() == RoomState::Disconnected)
        Dispatcher::Send(EventId::TroubleDisconnect, EventInfo_SimpleEvent());  // no server to even try
    else if (roomInfoManager->IsReceivedRoomListUpdate())
        EnterTheRoom();
    else
        roomListSubscription.Add(EventId::RealtimeRoomListReceived, {this, &GameManager::EnterTheRoom});
}

// Stops whatever step the drop interrupted, such as a search or a wait for the team, so that it
// can't run on beside the new attempt. Clearing before adding leaves a single subscription, and
// the next room list starts the entry again.
void GameManager::BeforeReconnecting(EventId, EventInfo*) {
    StopAllRoutines();
    roomListSubscription.Clear();
    roomListSubscription.Add(EventId::RealtimeRoomListReceived, {this, &GameManager::EnterTheRoom});
}

void GameManager::EnterTheRoom(EventId, EventInfo*) {
    // The list is updated again and again; without this, a later update would start a second
    // entry.
    roomListSubscription.Clear();
    // On a first connection, a player who is already in a battle is turned away. On a reconnection
    // that is expected, so the check is skipped.
    if (BattleController::PlayerInBattle() && connection->FirstConnect())
        return BattleController::EndBattle(BattleController::EndBattleCause::AlreadyInBattle);
    RoomClient::Current().RefreshNetworkTime();
    StartRoutine(WaitForRealtimeState());
}

Routine GameManager::WaitForRealtimeState() {
    // The room list can arrive before the client has settled in the lobby, and rooms are joined
    // from there.
    while (RoomClient::Current().State() != RoomState::JoinedLobby)
        co_await NextFrame();
    SelectAndJoinRoom();
}

void GameManager::SelectAndJoinRoom() {
    // By name, listed or not: a room that has closed in the meantime still admits its former players.
    if (const std::string& last = connection->LastRoomName(); !last.empty()) {
        RoomClient::Current().JoinRoom(last);
        return;
    }

    StartRoutine(FindOrCreateRoom());
}

/// Takes the room that the map item has found, unless it has ended while the map was loading or refuses the player: then
/// the best of the others, or a new one.
///
/// Friends who start together find no room, and all ask for a new one by the same name. One of them gets it; the others
/// look again until it opens.
Routine GameManager::FindOrCreateRoom() {
    constexpr float kLookInterval = 0.25f;
    RoomClient& client = RoomClient::Current();
    const std::string& previous = matchMaker->PreviousRoom();
    // Without a room found beforehand, the matchmaker first learns the group of the chosen
    // vehicle, by which it then searches.
    if (previous.empty()) matchMaker->UpdateMatchMakingGroup(mainVehicle.group, true);
    std::string roomName = previous.empty() ? "" : matchMaker->SelectExistingRoom(previous);
    const bool isAlone = localServers && localServers->ArePrivate();
    // After these 10 seconds a new room may be made even if another one seems to be opening, so a
    // room that stays closed can't hold the player up for good.
    const double deadline = World::Current().Time() + kMaxRoomOpenWaiting;
    // Ends as well when the client drops out of the lobby, since no room can be joined then.
    while (client.State() == RoomState::JoinedLobby) {
        // Just after the room name has changed, somebody's new room may not be in the list yet, so
        // making another waits. With private servers there is nobody to wait for.
        const bool mayBeUnlisted = !isAlone && Matchmaking::MatchMaker::HasRoomNameJustChanged();
        const bool mayCreate = !IsRoomBeingOpened() && !mayBeUnlisted;
        const bool createIfNeeded = mayCreate || World::Current().Time() > deadline;
        int playersCount = 0;
        // A room found beforehand is tried first; once it has failed the name is empty and the
        // search begins.
        if (roomName.empty()) roomName = matchMaker->SelectNewRoom(mapId, createIfNeeded, playersCount);
        if (!roomName.empty()) co_await JoinRoom_Routine(roomName);
        // Also covers a pass without a name, in which JoinRoom_Routine didn't run.
        while (client.State() == RoomState::Joining)
            co_await NextFrame();
        if (client.IsInRoom()) co_return;
        // Drops the room that failed from the list and empties the name in one step, so the next
        // pass chooses afresh and not the same room again.
        if (!roomName.empty()) roomInfoManager->Forget(std::exchange(roomName, {}));
        co_await Seconds(kLookInterval);
    }
}

/// Whether somebody has just created a room for this map and mode. It stays closed until his battle has begun.
bool GameManager::IsRoomBeingOpened() const {
    // Map and mode must both match: a closed room on another map doesn't delay the making of a new
    // one.
    return std::ranges::any_of(roomInfoManager->GetAllRoomsList(), [this](const RoomInfo* room) {
        return !room->isOpen && room->properties[RoomKey::MAP_ID] == Value(mapId) &&
               room->properties[RoomKey::GAME_MODE] == Value(static_cast<int>(GameData::Mode()));
    });
}

// The name is taken by value, so the routine owns it across its waits.
Routine GameManager::JoinRoom_Routine(std::string roomName) {
    // Looks once a second, at most ten times, and then tries to join anyway. A room that opens
    // after 2.5 seconds is noticed at the fourth look, after 3 seconds. The room is looked up
    // afresh after a wait because the list may have changed; one that has vanished from it is
    // tried at once.
    for (int waited = 0; waited < kMaxRoomOpenWaiting; ++waited) {
        const RoomInfo* room = roomInfoManager->GetRoomInfo(roomName);
        if (!room || room->isOpen) break;
        co_await Seconds(1);
    }
    RoomClient& client = RoomClient::Current();
    client.JoinRoom(roomName);
    while (client.State() == RoomState::Joining)
        co_await NextFrame();
    // The map is read from the room that was really joined. A refused join isn't reported;
    // FindOrCreateRoom goes on searching.
    if (client.IsInRoom())
        ReportJoinBattle(*profile, client.CurrentRoom()->properties[RoomKey::MAP_ID].ToInt());
}

// --- Into the battle

void GameManager::OnRealtimeJoinedRoom(EventId, EventInfo*) {
    // The clock is refreshed first, because the join time read from it is later subtracted from
    // another reading.
    RoomClient::Current().RefreshNetworkTime();
    myJoinRoomTime = RoomClient::Current().NetworkTime();
    // Filled for a new battle only. After a drop the static inventory stays as the battle has left
    // it, so used items don't come back.
    if (connection->FirstConnect()) {
        BattleController::battleInventory = inventoryPanel->GetBattleInventoryDic();
        for (const auto& [id, count] : SuperWeaponsInventoryPanel::GetSuperWeaponsInventoryDic(*profile))
            BattleController::battleInventory.Set(id, count);
    }
    StartRoutine(OwnFirstSpawn());
}

// Runs after a join, whether it is the first or a return. The order matters: the record gets its
// player number, the room sees the properties, the team is settled, the server accepts, and the
// vehicle appears last.
Routine GameManager::OwnFirstSpawn() {
    RoomClient& client = RoomClient::Current();
    const std::shared_ptr<TankData> record =
        connection->FirstConnect() ? CreateVehicleRecord() : connection->MyLastTankData();
    // Set for a kept record too, since the number must be the one that the present room has given.
    record->playerId = client.LocalPlayer()->number;
    co_await NextFrame();  // the room's replay arrives behind the join
    SetPlayerProperties(*record, connection->MyLastPlayerStat().get());

    // Without teams nobody has to be asked, and the player gets team 0.
    if (GameData::IsTeamMode())
        co_await RequestTeam(record);
    else
        matchedTeam = 0;
    // RequestTeam has already begun to leave the room, so there is nothing left to do here.
    if (matchedTeam < 0) co_return;
    // The record carries the team to the other clients, and Spawn chooses the starting point by
    // it.
    record->teamId = matchedTeam;

    // The server is told once per battle: a returning player was reported at his first entry, and
    // the tutorial isn't reported.
    if (!profile->IsBattleTutorial() && connection->FirstConnect() && client.IsInRoom()) {
        StartBattleReport(GameData::isBotsEnabled);
        // The server's answer sets the flag. A refusal leaves it false, so no vehicle is spawned.
        while (!battleOptionsReceived)
            co_await NextFrame();
        if (GameData::isBotsEnabled)
            battleServer->StartTimer(TruncateToInt(client.NetworkTime() - myJoinRoomTime));
    }
    // Without a room the connection manager is already taking the player back to the hangar.
    if (client.IsInRoom()) Spawn(record);
}

std::shared_ptr<TankData> GameManager::CreateVehicleRecord() const {
    if (!mainVehicle.upgrades) throw Error("no vehicle was chosen for the battle");
    constexpr int kRegeneration = 0, kShield = 0;
    constexpr float kTakenDamageRatio = 1;
    // The arguments go by position, so their order must match TankData's constructor. The wanted
    // team is a wish; OwnFirstSpawn replaces it with the matched one.
    return std::make_shared<TankData>(
        profile->PlayerName(), profile->Level(), gameData->CountryCode(), profile->IsNewbie(),
        ISocialSettings::Platform, socialSettings->GetSocialService().Uid(), mainVehicle.parameters,
        mainVehicle.upgrades->CamouflageId(), mainVehicle.upgrades->DecalId(), matchMaker->WantedTeam(),
        profile->IsHideMyFlag(), profile->ID(), profile->IsPlayerVIP(),
        profile->Clan() ? profile->Clan()->Name : "", kRegeneration, kShield, kTakenDamageRatio);
}

// Publishes the vehicle's values and the score under short keys, which must stay the same for
// clients that are to understand each other. Null statistics, as for a newcomer, give zeros. A
// player who returns with 120 points gets 120 both as his score and as his score at entry.
void GameManager::SetPlayerProperties(const TankData& record, const PlayerStat* statistics) const {
    Value properties = Value::Table({{"hl", record.armor},
                                     {"mar", record.maxArmor},
                                     {"at", record.attack},
                                     {"ra", record.rocketAttack},
                                     {"sp", record.speed},
                                     {"rf", record.rof},
                                     {"ir", record.ircmRof},
                                     {"sc", statistics ? statistics->score : 0},
                                     {ScoreCounter::kScoreAtEntry, statistics ? statistics->score : 0},
                                     {"dt", statistics ? statistics->deaths : 0},
                                     {"kl", statistics ? statistics->kills : 0},
                                     {"st", SerializedTransferableSettings()},
                                     {"rg", record.regeneration},
                                     {"sh", record.shield},
                                     {"tdr", record.takenDamageRatio}});
    // The key is left out when the player has no platoon.
    if (const std::string platoons = platoonsController->SerializedPlatoonIds(); !platoons.empty())
        properties.Set("pl", platoons);
    RoomClient::Current().SetPlayerProperties(properties);
}

/// Leaves `matchedTeam` negative, and the room, when the master has no place or doesn't answer. Whoever came in while the last
/// place was given away looks for another room, once.
Routine GameManager::RequestTeam(std::shared_ptr<TankData> record) {
    // Must come before the request: OnTeamIdReceived ignores an answer unless this value is set.
    matchedTeam = kAwaitingTeam;
    const double deadline = World::Current().Time() + MAX_ENTER_ROOM_WAITING;
    int askedMaster = 0;
    while (matchedTeam == kAwaitingTeam && World::Current().Time() < deadline) {
        // A request is lost when the master leaves before he reads it, so his successor is asked again.
        const Room* room = RoomClient::Current().CurrentRoom();
        // The exchange remembers whom was asked and tells whether that is new. With master 1, the
        // change from 0 to 1 sends a request and the next passes wait; when player 4 takes over, 1
        // differs from 4 and a second request goes out. The deadline isn't extended by that.
        if (room && std::exchange(askedMaster, room->master) != room->master)
            Dispatcher::Send(EventId::FirstRequestToMaster, EventInfo_U({record}), Dispatcher::ToMaster);
        else
            co_await NextFrame();
    }
    if (matchedTeam >= 0) co_return;
    // Tells a refusal from silence and leaves -1 either way: -1 means that the room is full, -2
    // that no answer came in 6 seconds.
    const bool isFull = std::exchange(matchedTeam, kNoTeam) == kNoTeam;
    // The flag is set by the first refusal, so a second one ends in the disconnect below. A
    // timeout doesn't reach the exchange and leaves the flag alone.
    if (isFull && connection->FirstConnect() && !std::exchange(looksForAnotherRoom, true)) {
        LogInfo("The last place in the room was just taken: looking for another room");
        // Subscribed before the return to the lobby, so that the list sent there isn't missed.
        roomListSubscription.Add(EventId::RealtimeRoomListReceived, {this, &GameManager::EnterTheRoom});
        co_return connection->ReturnToLobby();
    }
    DisconnectFor(isFull ? "NoPlaceInRoomForPlayer" : "NoResponseFromMaster");
    connection->ForcedDisconnect();
}

void GameManager::OnTeamIdReceived(EventId, EventInfo* info) {
    const int team = info->As<TeamEvent>().teamId;
    // An answer after the deadline is ignored, because the player is already leaving. A number
    // other than 0 or 1 counts as a refusal.
    if (matchedTeam == kAwaitingTeam) matchedTeam = team == 0 || team == 1 ? team : kNoTeam;
}

void GameManager::StartBattleReport(bool roomWasFulled) {
    // The answer may come after the scene has gone, so the callback holds a handle, which is then
    // empty, and not a bare pointer.
    const auto onAnswer = [self = Handle(this)](bool isAccepted) {
        if (!self) return;
        self->battleOptionsReceived = isAccepted;
        // The creator opens the room only after the server has accepted his battle. Until then it
        // is listed as closed, which is what IsRoomBeingOpened and JoinRoom_Routine look for in
        // other clients.
        if (!isAccepted)
            self->connection->ForcedDisconnect();
        else if (self->roomMaster->IsRoomCreator())
            RoomClient::Current().SetRoomOpen(true);
    };
    // Needs a current room and a chosen vehicle. OwnFirstSpawn sees to both: it checks the room
    // just before, and CreateVehicleRecord has thrown if the upgrades were missing.
    battleServer->StartBattle(*RoomClient::Current().CurrentRoom(), *mainVehicle.upgrades,
                              mainVehicle.parameters, BattleController::battleInventory,
                              roomMaster->IsRoomCreator(), roomWasFulled, onAnswer);
}

void GameManager::Spawn(const std::shared_ptr<TankData>& record) const {
    Vector3 position = connection->MyLastPosition();
    Quaternion rotation = connection->MyLastRotation();
    // A newcomer, or a returning player who has to respawn, starts at a point for his team and
    // number. Otherwise the vehicle goes back to where it was before the drop.
    if (connection->FirstConnect() || connection->RespawnAfterReconnect()) {
        const SceneObject& point = SpawnPoints::instance->GetFirstPoint(record->teamId, record->playerId);
        position = point.Position();
        rotation = point.Rotation();
    }
    // Buffered, so that the room repeats the call to players who join later; they would not see
    // this vehicle otherwise.
    battleController->RealtimeView()->CallAllBuffered(
        "VehicleSpawn", {mainVehicle.templateName, position, rotation, RoomClient::Current().AllocateViewId(),
                         record, SuperWeaponsInventoryPanel::GetFirstWeaponId(*profile), mainVehicle.id});
}

// Sends the same cause to the statistics and to listeners in the game. It doesn't disconnect by
// itself: RequestTeam does that afterwards.
void GameManager::DisconnectFor(const std::string& cause) const {
    http->ReportStats("battle", "disconnect",
                      {{"tankId", std::to_string(profile->InstalledVehicle())}, {"cause", cause}});
    Dispatcher::Send(EventId::RealtimeDisconnectWithCause, TextEvent{cause});
}
