/*
 * Adds deaths, kills and score to the published properties of the vehicles that this client owns,
 * and derives both team sums from such properties. A bot's values lie in the room's properties, a
 * player's in his own. When a vehicle leaves, its score moves to a leaver's entry, which the
 * master copies into the room. The update publishes outstanding entries first, then adds up the
 * registered vehicles and the leavers, and sends an event for each sum that has changed.
 */
#include "game/battle/score/ScoreCounter.h"

#include <algorithm>

#include "engine/rooms/RoomClient.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/vehicle/VehicleController.h"

using SyncProperty = VehicleController::SyncProperty;
using Vequor::Constants::RealtimePropertyKey::LEAVER_SCORE;

namespace {

// Needs a current room, which it dereferences unchecked; the callers here test for one first or
// run where that has been done.
const engine::Value& PublishedProperty(const VehicleController& vehicle, const std::string& key) {
    const engine::Room& room = *engine::RoomClient::Current().CurrentRoom();
    const engine::Value& properties = vehicle.IsBot() ? room.properties : vehicle.Player()->properties;
    return properties[std::string_view(key)];
}

/// Own writes show in the table at once, so several additions in one frame build on each other.
int AddToProperty(const VehicleController& vehicle, SyncProperty property, int amount) {
    // Outside a room nothing is published, and the amount alone is returned as the total.
    if (!engine::RoomClient::Current().CurrentRoom()) return amount;
    const int total =
        engine::TruncateToInt(PublishedProperty(vehicle, vehicle.PropertyKey(property)).ToDouble() + amount);
    vehicle.PublishProperty(property, total);
    return total;
}

/// Other clients can claim anything.
int ClampScore(double score) {
    constexpr double kMaxScore = 10'000'000;
    return static_cast<int>(std::clamp(score, 0.0, kMaxScore));
}

/// Without what a player has brought back from before a drop: his team has that already, as a leaver's.
int EarnedForTeam(const VehicleController& vehicle) {
    // A player who came back with 300 and now shows 450 has earned 150 for the team here. Bots
    // have no such starting score.
    const double score = PublishedProperty(vehicle, vehicle.PropertyKey(SyncProperty::Score)).ToDouble();
    return ClampScore(
        vehicle.IsBot() ? score : score - PublishedProperty(vehicle, ScoreCounter::kScoreAtEntry).ToDouble());
}

}  // namespace

void ScoreCounter::DeathInto(VehicleController& vehicle, int amount) {
    if (vehicle.IsMine()) AddToProperty(vehicle, SyncProperty::Deaths, amount);
}

void ScoreCounter::KillInto(VehicleController& vehicle, int amount) {
    // Unlike deaths and score, the new kill total goes into the statistics at once, without
    // waiting for the property to come back.
    if (vehicle.IsMine()) vehicle.Statistics()->kills = AddToProperty(vehicle, SyncProperty::Kills, amount);
}

void ScoreCounter::ScoreInto(VehicleController& attacker, int amount) {
    if (amount != 0 && BattleController::MyVehicle() && attacker.IsMine())
        AddToProperty(attacker, SyncProperty::Score, amount);
}

void ScoreCounter::Reset() {
    teamScores = {};
    ForgetLeavers();
}

void ScoreCounter::KeepScoreOf(const VehicleController& leaver) {
    const engine::Room* room = engine::RoomClient::Current().CurrentRoom();
    if (!room || !BattleController::IsTeamMode()) return;
    const int earned = EarnedForTeam(leaver);
    if (earned == 0) return;
    const std::string key = LEAVER_SCORE + std::to_string(leaver.PlayerId());
    // Ids of bots are used again.
    const int earlier = leaver.IsBot() ? room->properties[std::string_view(key)][1].ToInt() : 0;
    // Kept on every client that gets here, not just the master, so that a successor can publish
    // what the old master did not.
    leavers.Set(key, engine::Value::List({leaver.data.teamId, earlier + earned}));
    PublishLeavers();
}

void ScoreCounter::PublishLeavers() const {
    engine::RoomClient& client = engine::RoomClient::Current();
    if (!BattleConnectManager::IsMasterClient() || !client.CurrentRoom()) return;
    engine::Value missing = engine::Value::Table();
    for (const auto& [key, score] : leavers.Members()) {
        // An entry is sent just when it exceeds the room's. So repeated calls cost nothing once
        // the room has it, and an outdated local entry can't lower a newer one.
        if (client.CurrentRoom()->properties[std::string_view(key)][1].ToInt() < score[1].ToInt())
            missing.Set(key, score);
    }
    if (missing.Size() > 0) client.SetRoomProperties(missing);
}

void ScoreCounter::UpdateTeamScores() {
    const engine::Room* room = engine::RoomClient::Current().CurrentRoom();
    if (!room || !BattleController::IsTeamMode()) return;
    PublishLeavers();
    // Comes after the publishing, because a master must still hand over leavers' scores when his
    // own battle is over or he has no vehicle.
    if (!BattleController::MyVehicle() || BattleController::IsBattleFinished()) return;

    std::array<double, 2> sums = {};
    // Index 1 is team id 1; every other id falls to index 0. The same rule is used for leavers and
    // for the own team below.
    for (const auto& vehicle : BattleController::vehicles->GetAllVehicles())
        sums[vehicle->data.teamId == 1] += EarnedForTeam(*vehicle);
    const auto addLeaver = [&sums](const engine::Value& score) {
        sums[score[0].ToInt() == 1] += ClampScore(score[1].ToInt());
    };
    for (const auto& [key, value] : room->properties.Members()) {
        if (key.starts_with(LEAVER_SCORE)) addLeaver(value);
    }
    for (const auto& [key, value] : leavers.Members()) {
        // The room's entry takes precedence. Adding the local one as well would count a leaver
        // twice as soon as the master has published him.
        if (!room->properties.Has(key)) addLeaver(value);
    }

    const int team = BattleController::MyPlayerTeamId() == 1;
    // The own team is stored before the events go out, since it decides which sum is the friends'.
    // If it has changed, both events are sent even with equal sums, because friend and enemy have
    // swapped.
    const bool hasOtherTeam = std::exchange(ownTeam, team) != team;
    for (int id = 0; id < 2; ++id) {
        const int sum = engine::TruncateToInt(sums[id]);
        if (std::exchange(teamScores[id], sum) != sum || hasOtherTeam)
            Dispatcher::Send(EventId::TeamScoreChanged, SwitchEvent{id == ownTeam});
    }
}
