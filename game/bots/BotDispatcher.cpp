/*
 * Keeps the number of bots in step with the players in the room. Joins, departures and changes of
 * master lead to CheckIfBotsRequired, which removes a surplus or starts TopUp, while
 * BotEnterRoutine adds more bots at random intervals up to the maximum. CreateBot only raises a
 * spawn event; the bot counts once OnNewVehConnected has put its vehicle into allBots and
 * teamBots. botDict is separate and holds the AIs that registered on this client. Both filling
 * routines ask AreBotsWanted again after waiting, because mastership or the battle may have ended
 * meanwhile.
 */
#include "game/bots/BotDispatcher.h"

#include "engine/base/Random.h"
#include "engine/physics/Queries.h"
#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/map/SpawnPoints.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/bots/BotEquipment.h"
#include "game/bots/BotNameRotation.h"
#include "game/bots/BotPathView.h"
#include "game/bots/BotSettings.h"
#include "game/bots/ai/BotAI.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/server/BattleServer.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
namespace RoomKey = Vequor::Constants::RealtimePropertyKey;

ENGINE_MEMBERS(BotDispatcher, engine::Component) {
    members.Field("drawBotPaths", &BotDispatcher::drawBotPaths);
    members.Service(&BotDispatcher::profile);
    members.Service(&BotDispatcher::matchMaker);
    members.Service(&BotDispatcher::battleServer);
    members.Service(&BotDispatcher::scoreCounter);
}

namespace {

constexpr int kSandboxLevel = 100;
constexpr double kTutorialLifetime = 100000;  // seconds: for good
constexpr double kMaxJoinWait = 3;            // seconds for the spawn event to come back

bool IsMaster() {
    return BattleConnectManager::IsMasterClient();
}

// Gives 0 outside a room, which ChooseVehicle then treats as a level below the usual groups.
int RoomProperty(const char* key) {
    const Room* room = RoomClient::Current().CurrentRoom();
    return room ? room->properties[key].ToInt() : 0;
}

/// Negative when the room is overfull.
int FreePlaces() {
    const std::array<int, 2> members = MatchMaker::CountTeamMembers();
    return GameData::maxPlayers - members[0] - members[1];
}

// Bots are left out, so their own levels don't feed back into the level of the next one. Levels 3,
// 4 and 6 give 13 / 3 = 4.33, so 4; without players the result is 1.
int GetAveragePlayerLevel() {
    const auto& players = BattleController::vehicles->GetNonBotVehicles();
    float sum = 0;
    for (const auto& player : players)
        sum += static_cast<float>(player->data.playerLevel);
    return players.empty() ? 1 : RoundToInt(sum / static_cast<float>(players.size()));
}

/// The mean of some positions, on the terrain.
class Centroid {
public:
    void Add(Vector3 position) {
        sum += position;
        ++count;
    }
    /// Leaves `center` as it is when there was no position.
    void StoreIn(Vector3& center) const {
        if (count == 0) return;
        center = sum / count;
        // The mean of points on hills and in valleys can lie above or below the ground. The ray
        // starts 10 higher and looks down for the terrain; if it hits nothing, the mean height
        // stays.
        if (const auto ground = CastRay(center + Vector3::Up() * 10, -Vector3::Up(), INFINITY,
                                        BattleController::TerrainLayerMask()))
            center.y = ground->point.y;
    }

private:
    Vector3 sum;
    float count = 0;
};

}  // namespace

bool BotDispatcher::IsPlayerBot(int playerId) {
    // botDict is emptied when mastership goes to another client, so a former master answers false
    // even though it still knows the bot through allBots.
    return Instance && Instance->botDict.contains(playerId);
}

// The two lists run in parallel, so the index drawn from the weights also picks the kind. With
// weights of 1 for Target and 3 for Fighter, the index is 0 or 1, and Fighter is the likelier.
// Without weights the kind is Target.
BotBehaviours BotDispatcher::SelectRandomBotType() {
    std::vector<int> weights;
    std::vector<BotBehaviours> kinds;
    for (const auto& [kind, weight] : botTypePriorities.Items()) {
        kinds.push_back(kind);
        weights.push_back(weight);
    }
    return kinds.empty() ? BotBehaviours::Target : kinds[MiscTools::GetRandomWeightedIndex(weights)];
}

Vector3 BotDispatcher::EnemiesEpicenter() {
    return Instance ? Instance->enemiesEpicenter : Vector3();
}

Vector3 BotDispatcher::FriendsEpicenter() {
    return Instance ? Instance->friendsEpicenter : Vector3();
}

void BotDispatcher::OnCreate() {
    Instance = this;
    LoadTankInfo();
}

void BotDispatcher::OnStart() {
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &BotDispatcher::OnMainVehicleAppeared});
    subscriptions.Add(EventId::VehicleKilled, {this, &BotDispatcher::OnBotKilled});
    // The handler looks the vehicle up in BattleController::vehicles and does nothing if it isn't
    // there, hence the low priority, which lets other listeners deal with the join first.
    subscriptions.Add(EventId::VehicleJoinedBattle, {this, &BotDispatcher::OnNewVehConnected},
                      Dispatcher::LOW_PRIORITY);
    subscriptions.Add(EventId::VehicleLeftTheGame, {this, &BotDispatcher::OnVehLeftTheGame});
    subscriptions.Add(EventId::RoomBusyListTrimmed, {this, &BotDispatcher::OnRoomBusyListTrimmed});
    subscriptions.Add(EventId::NowImMaster, {this, &BotDispatcher::OnIamMaster});
    subscriptions.Add(EventId::BeforeReconnecting, {this, &BotDispatcher::OnReconnect});
    subscriptions.Add(EventId::NewPlayerConnected, {this, &BotDispatcher::OnNewPlayerConnected});
    subscriptions.Add(EventId::PlayerDisconnected, {this, &BotDispatcher::OnPlayerDisconnected});
    subscriptions.Add(EventId::SwitchMasterFromMe, {this, &BotDispatcher::OnSwitchMasterFromMe});
    BotSettings::AssetLoading();
    if (drawBotPaths) SetDrawBotPaths(true);
}

void BotDispatcher::SetDrawBotPaths(bool draws) {
    drawBotPaths = draws;
    // The old view goes first, so that switching on twice doesn't leave two of them.
    if (auto* const view = GetObject().GetInChildren<BotPathView>()) view->GetObject().Destroy();
    if (draws) SceneObject::Create("BotPaths", &GetObject()).Add<BotPathView>();
}

// A group gets an entry only together with its first vehicle, so no list in the map is empty;
// ChooseVehicle relies on that when it draws an index. The pointers refer to vehicles that
// GameData owns.
void BotDispatcher::LoadTankInfo() {
    for (const auto& vehicle : GameData::vehiclesSortedByPosition) {
        if (!vehicle->IsComingSoon() && !vehicle->IsHidden())
            vehicleInfos[vehicle->vehicleGroup].push_back(&*vehicle);
    }
}

// --- How many there are

bool BotDispatcher::AreBotsWanted() const {
    return GameData::isBotsEnabled && !profile->IsBattleTutorial() && IsMaster() &&
           BattleController::vehicles && !BattleController::IsBattleFinished();
}

// Can be called more than once, on the appearance of the player's own vehicle and on becoming
// master, so a loop that still runs is not started again. The check comes first because
// BotEnterRoutine waits for the top-up it may start.
void BotDispatcher::StartBots() {
    CheckIfBotsRequired(false);
    if (!entryLoop.IsRunning()) entryLoop = StartRoutine(BotEnterRoutine());
    if (GameData::IsTeamMode() && !epicenterLoop.IsRunning())
        epicenterLoop = StartRoutine(FindTeamsEpicenters());
}

void BotDispatcher::CheckIfBotsRequired(bool waitBeforeBotCreating) {
    if (!AreBotsWanted()) return;
    // With 10 places and teams of 6 and 5 there are -1 free places, so one bot is removed.
    // Otherwise a single TopUp runs at a time; a second one would count the same free places and
    // overfill the room.
    if (FreePlaces() < 0)
        RemoveUnnecessaryBots(-FreePlaces());
    else if (!topUp.IsRunning())
        topUp = StartRoutine(TopUp(waitBeforeBotCreating));
}

Routine BotDispatcher::TopUp(bool waitBeforeBotCreating) {
    // Holds back while a place is reserved for a player who is still loading; OnNewVehConnected or
    // OnPlayerDisconnected clears the flag.
    while (botGenerationDelayed)
        co_await NextFrame();
    if (waitBeforeBotCreating) co_await NextFrame();
    // Recounted for each bot, since players join and leave meanwhile.
    for (int tries = GameData::minBotCount; tries > 0; --tries) {
        co_await NextPhysicsStep();
        if (!AreBotsWanted() || FreePlaces() <= 0 || std::ssize(allBots) >= GameData::minBotCount) break;
        co_await CreateBotForCurrentProject();
    }
    RefreshBotCounter();
}

Routine BotDispatcher::BotEnterRoutine() {
    const auto drawEntryTime = [] {
        return World::Current().Time() +
               Random::Shared().Int(GameData::minBotEngageDelay, GameData::maxBotEngageDelay);
    };
    co_await NextPhysicsStep();
    for (double nextEntry = drawEntryTime(); AreBotsWanted();) {
        // Both routines create bots, so this one lets a running top-up finish before it looks at
        // the free places.
        co_await topUp;
        if (AreBotsWanted() && !botGenerationDelayed && FreePlaces() > 0 &&
            World::Current().Time() >= nextEntry && std::ssize(allBots) < GameData::maxBotCount) {
            co_await CreateBotForCurrentProject();
            // Drawn only after the bot was created, so the next delay counts from then. A time
            // that passes while the room is full stays due, and a bot enters soon after a place is
            // free.
            nextEntry = drawEntryTime();
        }
        co_await RealSeconds(1);
    }
}

void BotDispatcher::RefreshBotCounter() const {
    if (IsMaster())
        RoomClient::Current().SetRoomProperties(
            Value::Table({{RoomKey::BOT_COUNT, static_cast<int>(allBots.size())}}));
}

// --- Creation

Routine BotDispatcher::CreateBotForCurrentProject() {
    return CreateBot(profile->IsBattleTutorial() ? BotBehaviours::Tutorial : SelectRandomBotType());
}

Routine BotDispatcher::CreateBot(BotBehaviours kind) {
    while (!BotSettings::Instance)
        co_await NextFrame();
    const VehicleInfo* vehicle = ChooseVehicle();
    // Checked after the wait for BotSettings, during which another client may have become master.
    if (!IsMaster() || !vehicle) co_return;
    const std::optional<BotName> name = ChooseName();
    if (!name) {
        LogError("<color=orange>[BotDispatcher][CreateBot] Error! BotName is null! </color>");
        co_return;
    }
    RoomClient& client = RoomClient::Current();
    const int viewId = client.AllocateRoomViewId();
    if (viewId < 0) co_return;

    // View 12 gives player 912 and profile -912. The offset lets IsBotId tell bots by their number
    // alone, and the negative profile keeps them apart from positive profile ids.
    const int playerId = viewId + DEFAULT_BOT_ID;
    // Tutorial is kind 3 but has no type of its own here; it uses the entry at 0, that of Target.
    const auto& type =
        GameData::botBehaviourType.at(kind == BotBehaviours::Tutorial ? 0 : static_cast<int>(kind));
    const auto record = std::make_shared<TankData>(
        name->name, GetAveragePlayerLevel(), name->countryCode, /*newbie*/ false, SocialPlatform::Undefined,
        "", VQ::Bots::GetParameters(*vehicle, kind, type), GetCamouflageRandomId(type),
        GetDecalsRandomId(type),
        /*teamId*/ 0, /*hideMyFlag*/ GameData::IsTeamMode(), /*profileId*/ -playerId, /*vip*/ false, "",
        /*regeneration*/ 0, /*shield*/ 0, /*takenDamageRatio*/ 1);
    // Set before the matchmaker gets the record, so that it sees the complete id. A negative team
    // means that there is no place, and no bot is created.
    record->playerId = playerId;
    record->teamId = matchMaker->GetTeamForNewPlayer(*record);
    if (record->teamId < 0) co_return;

    const bool isTutorial = profile->IsBattleTutorial();
    // A botLifetime of 600 gives 540 to 600 seconds, so bots created together don't all reach
    // their end at once. The end is stored in network time rather than in this client's own.
    const double lifetime =
        isTutorial ? kTutorialLifetime : GameData::botLifetime * Random::Shared().Float(0.9f, 1);
    const SceneObject& point = isTutorial ? SpawnPoints::instance->GetTutorialBotSpawnPoint(record->teamId)
                                          : SpawnPoints::instance->GetRandomPoint(record->teamId);
    BotSpawnEvent{.viewId = viewId,
                  .templateName = vehicle->TemplateNameBot(),
                  .vehicleData = record,
                  .behaviour = kind,
                  .kickBotAt = client.NetworkTime() + lifetime,
                  .vehicleId = vehicle->Id(),
                  .position = point.Position(),
                  .rotation = point.Rotation()}
        .Raise();

    // The next bot's place, team and name depend on this one being registered.
    const double deadline = World::Current().RealTime() + kMaxJoinWait;
    // After 3 seconds the routine ends even without the bot, because TopUp and BotEnterRoutine
    // wait for it. A bot that joins later is still registered by OnNewVehConnected.
    while (!allBots.contains(playerId) && World::Current().RealTime() < deadline)
        co_await NextFrame();
}

const VehicleInfo* BotDispatcher::ChooseVehicle() const {
    if (profile->IsBattleTutorial()) {
        const auto* vehicle = GameData::vehicleInfos.Find(GameData::TUTORIAL_BOT_VEHICLE_ID);
        return vehicle ? vehicle->get() : nullptr;
    }
    if (vehicleInfos.empty()) return nullptr;
    const int level = RoomProperty(RoomKey::ROOM_LEVEL);
    // The room's group, else the nearest one below it that has vehicles.
    auto group = vehicleInfos.upper_bound(level == kSandboxLevel ? 1 : level);
    if (group != vehicleInfos.begin()) --group;
    return group->second[Random::Shared().Int(0, static_cast<int>(group->second.size()))];
}

std::optional<BotName> BotDispatcher::ChooseName() {
    const bool isTutorial = profile->IsBattleTutorial();
    // The tutorial skips the server's names. Elsewhere the dummy names stand in when the server's
    // list yields none.
    if (auto name = isTutorial ? std::nullopt : GetName(battleServer->Names(), true)) return name;
    if (tutorialBotNames.empty()) tutorialBotNames = GetDummyNames(isTutorial);
    return GetName(tutorialBotNames, true);
}

// --- Removal

void BotDispatcher::RemoveUnnecessaryBots(int count) {
    for (int removed = 0; removed < count; ++removed) {
        // The comparison gives index 1 only if the second team has more bots; on a tie the first
        // team loses one. The sizes are compared anew in each round, since RemoveBot takes the bot
        // out of its list at once.
        const Vehicles& team = teamBots[teamBots[1].size() > teamBots[0].size()];
        if (team.empty()) return;
        VehicleController& weakest =
            **std::ranges::min_element(team, {}, [](const auto& bot) { return bot->Statistics()->score; });
        weakest.Explode();
        RemoveBot(weakest, false);
    }
    RefreshBotCounter();
}

void BotDispatcher::RemoveBot(VehicleController& bot, bool withGenerationDelay) {
    if (!IsMaster()) return LogError("Only master can add/remove bots");
    if (!bot.IsBot()) return LogError("Trying to remove player as a bot! Cancelled.");
    // Set before the bot goes, because its departure leads to CheckIfBotsRequired, and TopUp must
    // already find the place reserved.
    if (withGenerationDelay) botGenerationDelayed = true;

    // The score is kept first, before the bot's properties are cleared from the room.
    scoreCounter->KeepScoreOf(bot);
    Value deleted = Value::Table();
    for (const std::string& key : bot.PropertiesKeys())
        deleted.Set(key, {});
    RoomClient::Current().SetRoomProperties(deleted);
    // Only here: a client that merely unloads its copy must not take the bot from those who join later.
    BotSpawnEvent::Withdraw(bot.RealtimeView().ViewId());
    // At once, though the vehicle lasts until the end of the frame: it must not be chosen again.
    UnregisterBot(bot.PlayerId());
    bot.RealtimeView().DestroyForAll();
}

// --- The registry

void BotDispatcher::RegisterBotAI(BotAI* ai) {
    if (!ai) return LogError("Trying to register NULL BotAI!");
    // The index operator makes an empty entry for a new id. An entry whose AI is gone can be
    // filled again, but a living one is never replaced.
    Handle<BotAI>& entry = botDict[ai->ThisVehicle().PlayerId()];
    if (entry) return LogError("Trying to register existing BotAI!");
    entry = ai;
}

void BotDispatcher::UnregisterBot(int playerId) {
    botDict.erase(playerId);
    allBots.erase(playerId);
    // Handles whose vehicle is already gone are swept out too, as they can no longer tell their
    // player id. Calling this for an id that was removed before does no harm to the lists.
    for (Vehicles& team : teamBots)
        std::erase_if(team, [&](const auto& bot) { return !bot || bot->PlayerId() == playerId; });
    for (const auto& [id, ai] : botDict) {
        if (ai) ai->CurrentBehaviour().ForgiveBro(playerId);
    }
}

void BotDispatcher::OnNewVehConnected(EventId, EventInfo* info) {
    VehicleController* vehicle = BattleController::vehicles->TryGetVehicle(info->As<PlayerEvent>().playerId);
    if (!vehicle) return;
    if (vehicle->IsBot()) {
        // Team 1 goes to the second list and any other team to the first. This part runs on every
        // client, so that a new master already knows all bots.
        teamBots[vehicle->data.teamId == 1].emplace_back(vehicle);
        allBots[vehicle->PlayerId()] = vehicle;
        RefreshBotCounter();
    }
    if (!IsMaster()) return;
    // The awaited vehicle is here, so the reserved place is released before the new count;
    // otherwise TopUp would go on waiting.
    botGenerationDelayed = false;
    if (!vehicle->IsMine()) CheckIfBotsRequired(true);
}

void BotDispatcher::OnVehLeftTheGame(EventId, EventInfo* info) {
    const int playerId = info->As<PlayerEvent>().playerId;
    // Comes before the early return, so the registry is cleaned even when no new bots are to be
    // considered.
    if (allBots.contains(playerId)) UnregisterBot(playerId);
    if (!GetObject().IsActiveInTree() || !BattleController::MyVehicle()) return;  // the scene is ending
    RefreshBotCounter();
    CheckIfBotsRequired(true);
}

// Outside team mode a full room gives up one bot as soon as a player connects, before he has a
// vehicle. The flag then keeps TopUp from filling the place while he loads. In team mode a surplus
// is removed only once it shows in the count.
void BotDispatcher::OnNewPlayerConnected(EventId, EventInfo*) {
    if (!IsMaster() || GameData::IsTeamMode() || botDict.empty() ||
        !BattleController::vehicles->IsCompletelyFilled())
        return;
    RemoveUnnecessaryBots(1);
    botGenerationDelayed = true;
}

/// The place of a player who drops while he loads goes back to the bots.
void BotDispatcher::OnPlayerDisconnected(EventId, EventInfo* info) {
    if (!BattleController::vehicles->TryGetVehicle(info->As<PlayerEvent>().playerId))
        botGenerationDelayed = false;
}

// --- Starting, and taking over

void BotDispatcher::OnMainVehicleAppeared(EventId, EventInfo*) {
    if (IsMaster()) StartBots();
}

void BotDispatcher::OnIamMaster(EventId, EventInfo* info) {
    const bool hasCreatedRoom = info->As<SwitchEvent>().isOn;
    // Whoever created the room has no bots to take over; OnMainVehicleAppeared starts them once
    // his vehicle is there.
    if (hasCreatedRoom) return;
    // A reservation left from earlier would hold up TopUp on the new master.
    botGenerationDelayed = false;
    StartBots();
    StartRoutine(RespawnAllCauseMaster());
}

// --- Respawn

void BotDispatcher::OnBotKilled(EventId, EventInfo* info) {
    const int victim = info->As<KillEvent>().victimId;
    // Only the client that runs the bot's AI has it in botDict, so just one client starts the
    // timer.
    if (profile->TutorialIndex() != 0 && botDict.contains(victim)) StartRoutine(RespawnBot(victim));
}

Routine BotDispatcher::RespawnBot(int playerId) {
    co_await Seconds(static_cast<float>(GameData::respawnTime));
    // Looked up again after the wait: the bot may have been removed, or mastership lost, which
    // empties botDict. A bot that is available again is left alone, for example after
    // RespawnAllCauseMaster.
    VehicleController* bot =
        botDict.contains(playerId) ? BattleController::vehicles->TryGetVehicle(playerId) : nullptr;
    if (bot && !bot->IsAvailable()) bot->MakeRespawn(true, false);
}

// The respawn timers of RespawnBot ran on the previous master, so bots that were dead at the
// change have none here.
Routine BotDispatcher::RespawnAllCauseMaster() {
    co_await NextFrame();
    Vehicles dead;
    for (const auto& [id, bot] : allBots) {
        // Without armour it was dying, and the previous master never came to announce that.
        if (bot && (!bot->IsAvailable() || bot->Armor() < 1)) dead.push_back(bot);
    }
    // Works on a copy of the handles, since allBots can change during the waits. One bot respawns
    // per physics step, and each is checked again for having been removed.
    for (const auto& bot : dead) {
        if (bot && IsMaster()) bot->MakeRespawn(true, false);
        co_await NextPhysicsStep();
    }
}

Routine BotDispatcher::FindTeamsEpicenters() {
    while (const VehicleController* mine = BattleController::MyVehicle()) {
        Centroid friends, enemies;
        // When the player is alone there are no other vehicles to average, so the spawn points of
        // both sides serve instead.
        if (BattleController::vehicles->GetAllVehiclesCount() == 1) {
            const auto& teams = SpawnPoints::instance->Points();
            for (int team = 0; team < std::ssize(teams); ++team) {
                for (const auto& point : teams[team])
                    (team == mine->data.teamId ? friends : enemies).Add(point->Position());
            }
        } else {
            for (const auto& vehicle : BattleController::vehicles->GetAllVehicles()) {
                if (vehicle->IsAvailable())
                    (vehicle->IsMain() || vehicle->IsMainsFriend() ? friends : enemies)
                        .Add(vehicle->GetObject().Position());
            }
        }
        // A side without an available vehicle keeps its last position until the next pass, 5
        // seconds later.
        friends.StoreIn(friendsEpicenter);
        enemies.StoreIn(enemiesEpicenter);
        co_await Seconds(5);
    }
}
