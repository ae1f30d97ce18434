#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Value.h"
#include "engine/scene/Routine.h"

class IProfile;
class VehicleController;
namespace engine {
class Container;
class Template;
}  // namespace engine

/// The vehicle registry of a battle, reached as `BattleController::vehicles`: who is in the battle, and who fights whom.
/// It also loads the vehicle templates and spawns from them.
class BattleControllerVehicles {
public:
    /// The lists are live: copy one before a loop that spawns or removes vehicles.
    using List = std::vector<engine::Handle<VehicleController>>;

    /// The asset bundle with the templates of vehicles and battle items.
    static constexpr const char* kBundle = "vehicles/battle";

    /// `capacity` is the number of vehicles in a full room; `scope` provides the vehicle factory.
    BattleControllerVehicles(int capacity, const IProfile& profile, bool isTeamMode,
                             engine::Container& scope);

    // --- Look-up
    /// Null when that player id isn't registered.
    VehicleController* TryGetVehicle(int playerId) const;
    bool ContainsVehicle(int playerId) const { return entries.Has(playerId); }
    bool ContainsVehicleName(std::string_view playerName) const;
    VehicleController* MyVehicle() const { return myVehicle.Get(); }
    const List& GetAllVehicles() const { return allVehicles; }
    const List& GetBotVehicles() const { return botVehicles; }
    const List& GetNonBotVehicles() const { return nonBotVehicles; }
    /// Overwrites `available` with the vehicles that are in play; false when there is none.
    bool TryGetAvailableVehicles(List& available) const;
    std::vector<int> GetPlayerIds() const;
    int GetAllVehiclesCount() const { return static_cast<int>(allVehicles.size()); }
    bool IsCompletelyFilled() const { return GetAllVehiclesCount() >= capacity; }
    /// False in a nearly empty room, and in one that a single clan fills.
    bool EnoughToSpawnBonuses() const;

    // --- Sides
    /// Team mates in team mode; clan mates in deathmatch, unless `ignoreClan`.
    bool AreFriends(const VehicleController& a, const VehicleController& b, bool ignoreClan = false) const;
    static bool AreClanmates(const VehicleController& a, const VehicleController& b);
    bool AreClanmates(int playerId1, int playerId2) const;
    /// Empty, with a warning, for a vehicle that isn't registered.
    const List& GetVehicleEnemies(const VehicleController& vehicle) const;
    const List& GetMyEnemies() const;
    /// The players who receive this client's battle chat: all in deathmatch, else the own team. The own id is included.
    std::vector<int> GetMessageReceivers() const;

    // --- Changes
    /// The templates must be loaded (`IsReady`) before the first spawn.
    engine::Routine LoadAllVehicles();
    bool IsReady() const { return isReady; }
    /// Creates, initializes and registers a vehicle. `payload` is the array of an InstantiationDataPlayer or
    /// InstantiationDataBot. Null, with a logged error, for an unknown template or a player id that is taken.
    VehicleController* VehicleSpawn(std::string_view name, engine::Vector3 position,
                                    engine::Quaternion rotation, int viewId, const engine::Value& payload,
                                    bool isBot);
    /// `MyVehicle` stays.
    void RemoveVehicle(int playerId);
    void Clear();

private:
    struct Entry {
        engine::Handle<VehicleController> vehicle;
        List enemies;
    };
    void Register(VehicleController& vehicle, bool isBot);

    const int capacity;
    const IProfile& profile;
    const bool isTeamMode;
    engine::Container& scope;

    std::map<std::string, std::shared_ptr<engine::Template>, std::less<>> vehiclesTemplates;
    bool isReady = false;
    engine::OrderedMap<int, Entry> entries;  // by player id
    List allVehicles, botVehicles, nonBotVehicles;
    engine::Handle<VehicleController> myVehicle;
};
