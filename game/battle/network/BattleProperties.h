#pragma once

#include <string_view>

#include "engine/rooms/RoomListener.h"
#include "engine/scene/Routine.h"

class BattleController;
class BattleControllerVehicles;
class ScoreCounter;
class VehicleController;
namespace Disconnect {
class BattleConnectManager;
}

/// Applies what the owners of vehicles publish: a player in his own properties, the master for bots in the room's.
class BattleProperties {
public:
    BattleProperties(BattleController& battle, BattleControllerVehicles& registry, ScoreCounter& scoreCounter,
                     Disconnect::BattleConnectManager& connection)
        : battle(battle), registry(registry), scoreCounter(scoreCounter), connection(connection) {}

    void OnPlayerPropertiesChanged(const engine::RoomPlayerRef& player, const engine::Value& changes);
    void OnRoomPropertiesChanged(const engine::Value& changes);
    /// Catches a new vehicle up on everything that was published before it existed here.
    void ApplyPublishedProperties(int playerId);
    /// Waits 4.5 s for a vehicle that isn't registered yet, then drops the table.
    engine::Routine ApplyOnceRegistered(int playerId, engine::Value properties);

private:
    static constexpr int TRY_TO_UPDATE_PROPERTIES_LIMIT = 10;
    static constexpr float TRY_TO_UPDATE_PROPERTIES_DELAY = 0.5f;  // seconds

    void ApplyProperty(VehicleController& vehicle, std::string_view key, const engine::Value& value);

    BattleController& battle;
    BattleControllerVehicles& registry;
    ScoreCounter& scoreCounter;
    Disconnect::BattleConnectManager& connection;
};
