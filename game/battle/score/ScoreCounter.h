#pragma once

#include "game/ports/IScoreCounter.h"

class VehicleController;

/// Publishes the kills, deaths and score of the vehicles that this client owns, and sums up both teams' scores. These
/// stay readable after the battle.
class ScoreCounter : public IScoreCounter {
public:
    int FriendTeamScore() const override { return friendTeamScore; }
    int EnemyTeamScore() const override { return enemyTeamScore; }
    void Reset() { friendTeamScore = enemyTeamScore = 0; }

    // They do nothing for another client's vehicle. The PlayerStat follows when the property change comes back.
    void DeathInto(VehicleController& vehicle, int amount);
    void KillInto(VehicleController& vehicle, int amount);
    void ScoreInto(VehicleController& attacker, int amount);

    /// Team scores never fall: a negative change is ignored.
    void RecalcTeamScore(int teamId, int scoreDelta);

private:
    int friendTeamScore = 0, enemyTeamScore = 0;
};
