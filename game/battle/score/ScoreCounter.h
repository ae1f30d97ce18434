#pragma once

#include <array>

#include "engine/base/Value.h"
#include "game/ports/IScoreCounter.h"

class VehicleController;

/// Publishes the kills, deaths and score of the vehicles that this client owns, and sums up both teams' scores. These
/// stay readable after the battle.
///
/// The sums follow from what the room holds, so they are the same for everybody in it: what the vehicles in the battle
/// publish, and what the master keeps there of those who have left.
class ScoreCounter : public IScoreCounter {
public:
    /// The player property with the score that he has brought back from before a drop.
    static constexpr const char* kScoreAtEntry = "sb";

    int FriendTeamScore() const override { return teamScores[ownTeam]; }
    int EnemyTeamScore() const override { return teamScores[1 - ownTeam]; }
    void Reset();

    // They do nothing for another client's vehicle. The PlayerStat follows when the property change comes back.
    void DeathInto(VehicleController& vehicle, int amount);
    void KillInto(VehicleController& vehicle, int amount);
    void ScoreInto(VehicleController& attacker, int amount);

    /// Call it whenever a score, the vehicles in the battle or the room's master have changed. After the own battle's end
    /// the sums stay as they are.
    void UpdateTeamScores();
    /// Leaves its team what a vehicle has scored. Call it while the vehicle is still registered, for players on every
    /// client, and for bots where the master removes them.
    void KeepScoreOf(const VehicleController& leaver);
    /// After a drop, only what the room holds counts.
    void ForgetLeavers() { leavers = engine::Value::Table(); }

private:
    void PublishLeavers() const;

    std::array<int, 2> teamScores = {};
    int ownTeam = 0;
    /// As the room's properties hold them. The master may leave before he has published the last ones.
    engine::Value leavers = engine::Value::Table();
};
