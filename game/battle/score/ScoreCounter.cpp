#include "game/battle/score/ScoreCounter.h"

#include "engine/rooms/RoomClient.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/vehicle/VehicleController.h"

using SyncProperty = VehicleController::SyncProperty;

namespace {

/// Own writes show in the table at once, so several additions in one frame build on each other.
int AddToProperty(const VehicleController& vehicle, SyncProperty property, int amount) {
    const engine::Room* room = engine::RoomClient::Current().CurrentRoom();
    if (!room) return amount;
    const engine::Value& properties = vehicle.IsBot() ? room->properties : vehicle.Player()->properties;
    const int total = engine::TruncateToInt(
        properties[std::string_view(vehicle.PropertyKey(property))].ToDouble() + amount);
    vehicle.PublishProperty(property, total);
    return total;
}

}  // namespace

void ScoreCounter::DeathInto(VehicleController& vehicle, int amount) {
    if (vehicle.IsMine()) AddToProperty(vehicle, SyncProperty::Deaths, amount);
}

void ScoreCounter::KillInto(VehicleController& vehicle, int amount) {
    if (vehicle.IsMine()) vehicle.Statistics()->kills = AddToProperty(vehicle, SyncProperty::Kills, amount);
}

void ScoreCounter::ScoreInto(VehicleController& attacker, int amount) {
    if (amount != 0 && BattleController::MyVehicle() && attacker.IsMine())
        AddToProperty(attacker, SyncProperty::Score, amount);
}

void ScoreCounter::RecalcTeamScore(int teamId, int scoreDelta) {
    const VehicleController* myVehicle = BattleController::MyVehicle();
    if (scoreDelta <= 0 || !BattleController::IsTeamMode() || !myVehicle) return;
    const bool isMyTeam = teamId == myVehicle->data.teamId;
    int& score = isMyTeam ? friendTeamScore : enemyTeamScore;
    score = engine::TruncateToInt(static_cast<double>(score) + scoreDelta);
    Dispatcher::Send(EventId::TeamScoreChanged, SwitchEvent{isMyTeam});
}
