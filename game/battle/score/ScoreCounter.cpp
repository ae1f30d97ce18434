#include "game/battle/score/ScoreCounter.h"

#include <algorithm>

#include "engine/rooms/RoomClient.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/network/RealtimePropertyKey.h"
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
    if (scoreDelta <= 0 || !BattleController::IsTeamMode() || (teamId != 0 && teamId != 1)) return;
    SetTeamScore(teamId, engine::TruncateToInt(static_cast<double>(teamScores[teamId]) + scoreDelta));
    SyncTeamScores();
}

void ScoreCounter::SyncTeamScores() {
    using Vequor::Constants::RealtimePropertyKey::TEAM_SCORES;
    engine::RoomClient& client = engine::RoomClient::Current();
    if (!client.CurrentRoom() || !BattleController::IsTeamMode()) return;
    const int team = BattleController::MyPlayerTeamId() == 1;
    if (std::exchange(ownTeam, team) != team) {
        for (const bool isMyTeam : {true, false})
            Dispatcher::Send(EventId::TeamScoreChanged, SwitchEvent{isMyTeam});
    }
    const engine::Value& held = client.CurrentRoom()->properties[TEAM_SCORES];
    bool isRoomBehind = false;
    for (int id = 0; id < 2; ++id) {
        const int heldScore = held[id].ToInt();
        isRoomBehind |= heldScore < teamScores[id];
        if (heldScore > teamScores[id]) SetTeamScore(id, heldScore);
    }
    if (isRoomBehind && BattleConnectManager::IsMasterClient())
        client.SetRoomProperties(
            engine::Value::Table({{TEAM_SCORES, engine::Value::List({teamScores[0], teamScores[1]})}}));
}

void ScoreCounter::SetTeamScore(int teamId, int score) {
    teamScores[teamId] = score;
    Dispatcher::Send(EventId::TeamScoreChanged, SwitchEvent{teamId == ownTeam});
}
