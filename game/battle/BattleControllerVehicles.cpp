/*
 * Keeps the roster of a battle: one entry per player id with the vehicle and its enemies, lists of
 * all, bot and human vehicles, and the client's own vehicle. LoadAllVehicles fills the template
 * map, VehicleSpawn picks from it by name, and Register files the new vehicle in the entries and
 * lists, from which the look-ups answer. Friend or foe is decided once, at registration, so a
 * vehicle's team and clan must be set by then; a later change would not move it between enemy
 * lists. RemoveVehicle undoes what Register did.
 */
#include "game/battle/BattleControllerVehicles.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/services/Container.h"
#include "game/app/Events.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/battle/BattleController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/VehicleFactory.h"

using AssetBundles::AssetBundleManager;
using namespace engine;

namespace {

// The enemy getters return references, so their empty answer must be an object that outlives the
// call.
const BattleControllerVehicles::List kNobody;

}  // namespace

BattleControllerVehicles::BattleControllerVehicles(int capacity, const IProfile& profile, bool isTeamMode,
                                                   Container& scope)
    : capacity(capacity), profile(profile), isTeamMode(isTeamMode), scope(scope) {}

// --- Look-up

VehicleController* BattleControllerVehicles::TryGetVehicle(int playerId) const {
    const Entry* entry = entries.Find(playerId);
    return entry ? entry->vehicle.Get() : nullptr;
}

bool BattleControllerVehicles::ContainsVehicleName(std::string_view playerName) const {
    return std::ranges::any_of(allVehicles,
                               [&](const auto& vehicle) { return vehicle->data.playerName == playerName; });
}

bool BattleControllerVehicles::TryGetAvailableVehicles(List& available) const {
    available.clear();
    std::ranges::copy_if(allVehicles, std::back_inserter(available),
                         [](const auto& vehicle) { return vehicle->IsAvailable(); });
    return !available.empty();
}

std::vector<int> BattleControllerVehicles::GetPlayerIds() const {
    std::vector<int> ids;
    for (const auto& [playerId, entry] : entries)
        ids.push_back(playerId);
    return ids;
}

bool BattleControllerVehicles::EnoughToSpawnBonuses() const {
    if (GetAllVehiclesCount() < GameData::BonusChancesData.minPlayersForSpawn) return false;
    // Comparing with the first vehicle is enough, since sharing a clan name is transitive. A first
    // vehicle without a clan isn't even its own clan mate, so the room counts as mixed. With an
    // empty list the lambda never runs, so front() isn't reached.
    return !std::ranges::all_of(
        allVehicles, [this](const auto& vehicle) { return AreClanmates(*allVehicles.front(), *vehicle); });
}

// --- Sides

bool BattleControllerVehicles::AreFriends(const VehicleController& a, const VehicleController& b,
                                          bool ignoreClan) const {
    // In team mode clans play no part and `ignoreClan` changes nothing. In deathmatch with
    // `ignoreClan` nobody is a friend, not even a vehicle of itself.
    return isTeamMode ? a.data.teamId == b.data.teamId : !ignoreClan && AreClanmates(a, b);
}

bool BattleControllerVehicles::AreClanmates(const VehicleController& a, const VehicleController& b) {
    // Two empty names are equal too; without the first test, all players without a clan would be
    // allies.
    return !a.data.clanName.empty() && a.data.clanName == b.data.clanName;
}

bool BattleControllerVehicles::AreClanmates(int playerId1, int playerId2) const {
    const VehicleController* a = TryGetVehicle(playerId1);
    const VehicleController* b = TryGetVehicle(playerId2);
    return a && b && AreClanmates(*a, *b);
}

const BattleControllerVehicles::List& BattleControllerVehicles::GetVehicleEnemies(
    const VehicleController& vehicle) const {
    if (const Entry* entry = entries.Find(vehicle.PlayerId())) return entry->enemies;
    // A vehicle that is already destroyed gets the empty list without a warning.
    if (!vehicle.GetObject().IsDestroyed()) LogWarning("{0} has no enemies!", vehicle.GetObject().Name());
    return kNobody;
}

const BattleControllerVehicles::List& BattleControllerVehicles::GetMyEnemies() const {
    // The entry needs its own check: RemoveVehicle drops it but leaves `myVehicle` set.
    const Entry* entry = myVehicle ? entries.Find(myVehicle->PlayerId()) : nullptr;
    return entry ? entry->enemies : kNobody;
}

std::vector<int> BattleControllerVehicles::GetMessageReceivers() const {
    std::vector<int> ids;
    if (!myVehicle) return ids;
    // Bots get no messages. Until the own vehicle is known there is no team to compare with, hence
    // the early return above.
    for (const auto& vehicle : nonBotVehicles) {
        if (!isTeamMode || AreFriends(*vehicle, *myVehicle, true)) ids.push_back(vehicle->PlayerId());
    }
    return ids;
}

// --- Changes

Routine BattleControllerVehicles::LoadAllVehicles() {
    std::vector<std::shared_ptr<Template>> loaded;
    // The tutorial needs just two templates, the player's and the bot's, so it loads them by name,
    // one after the other, instead of the whole bundle.
    if (profile.IsBattleTutorial()) {
        const std::string names[] = {
            GameData::vehicleInfos.At(GameData::CurrentTutorialVehicleId())->TemplateNameBattle(),
            GameData::vehicleInfos.At(GameData::TUTORIAL_BOT_VEHICLE_ID)->TemplateNameBot()};
        for (const std::string& name : names) {
            auto model = co_await AssetBundleManager::LoadGameAssetAsync<Template>(kBundle, name);
            loaded.push_back(std::move(model));
        }
    } else {
        loaded = co_await AssetBundleManager::LoadAllGameAssetsAsync<Template>(kBundle);
    }
    for (std::shared_ptr<Template>& model : loaded) {
        // The bundle holds battle items as well; only templates with a VehicleController are kept.
        // The key is the name that VehicleSpawn looks up, and a repeated name replaces the earlier
        // template.
        if (model && model->Get<VehicleController>()) vehiclesTemplates[model->Original().Name()] = model;
    }
    // Set last: the loads above suspend, and until then the map is incomplete.
    isReady = true;
}

VehicleController* BattleControllerVehicles::VehicleSpawn(std::string_view name, Vector3 position,
                                                          Quaternion rotation, int viewId,
                                                          const Value& payload, bool isBot) {
    const int playerId = payload[0].AsObject<TankData>()->playerId;
    const auto model = vehiclesTemplates.find(name);
    if (model == vehiclesTemplates.end()) {
        LogError("Player {0} can't be spawned: there is no vehicle template '{1}'", playerId, name);
        return nullptr;
    }
    // Checked before the factory runs, so a refused spawn creates no object. A second vehicle
    // under the same id would replace the entry while the lists kept both.
    if (ContainsVehicle(playerId)) {
        LogError("Player {0} can't be spawned: he has a vehicle already", playerId);
        return nullptr;
    }

    VehicleController& vehicle =
        scope.Get<VehicleFactory>().Create(*model->second, position, rotation, viewId, payload, isBot);
    if (vehicle.GetObject().IsDestroyed()) return nullptr;  // its view was refused: its owner has left, say
    // A bot can be this client's as well, so `isBot` must be ruled out. Once set, `myVehicle`
    // isn't replaced by a later spawn until Clear.
    const bool isOwnSpawn = !myVehicle && !isBot && vehicle.IsMine();
    if (isOwnSpawn) myVehicle = vehicle;
    vehicle.InitializeVehicle();
    if (!vehicle.IsInitialized()) return nullptr;

    // Registered before the event goes out, so its listeners can already find the vehicle by
    // player id.
    Register(vehicle, isBot);
    Dispatcher::Send(EventId::VehicleJoinedBattle, PlayerEvent{playerId});
    if (isOwnSpawn)
        scope.Get<BattleController>().SetMainVehicle(vehicle);
    else if (isBot && vehicle.IsMine())
        vehicle.MakeRespawn(position, rotation, true);
    return &vehicle;
}

void BattleControllerVehicles::Register(VehicleController& vehicle, bool isBot) {
    Entry added{.vehicle = vehicle, .enemies = {}};
    // The new vehicle isn't in `entries` yet, so it is never compared with itself; in deathmatch
    // it could otherwise become its own enemy. Example: A and B share a clan and C has none. When
    // C joins a deathmatch, A and B each gain C, and C gets A and B.
    for (auto& [playerId, other] : entries) {
        if (AreFriends(*other.vehicle, vehicle)) continue;
        other.enemies.push_back(vehicle);
        added.enemies.push_back(other.vehicle);
    }
    entries.Set(vehicle.PlayerId(), std::move(added));
    allVehicles.push_back(vehicle);
    (isBot ? botVehicles : nonBotVehicles).push_back(vehicle);
}

void BattleControllerVehicles::RemoveVehicle(int playerId) {
    const Entry* entry = entries.Find(playerId);
    if (!entry) return;
    // Copied because `entry` is no longer valid after Remove, while the erasures below still
    // compare with the vehicle.
    const Handle<VehicleController> vehicle = entry->vehicle;
    entries.Remove(playerId);
    for (auto& [id, other] : entries)
        std::erase(other.enemies, vehicle);
    for (List* list : {&allVehicles, &botVehicles, &nonBotVehicles})
        std::erase(*list, vehicle);
}

// Templates and `isReady` survive, so vehicles can be spawned again without another load.
// Resetting `myVehicle` lets the next own spawn be recognized.
void BattleControllerVehicles::Clear() {
    entries.Clear();
    for (List* list : {&allVehicles, &botVehicles, &nonBotVehicles})
        list->clear();
    myVehicle = nullptr;
}
