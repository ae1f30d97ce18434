#pragma once

#include <array>

#include "game/ports/IScoreCounter.h"

class VehicleController;

/// Publishes the kills, deaths and score of the vehicles that this client owns, and sums up both teams' scores. These
/// stay readable after the battle.
///
/// Every client adds up what it sees, and the master keeps the sums in the room for those who come later or come back.
/// They only grow, so of two sums the larger is the newer one.
class ScoreCounter : public IScoreCounter {
public:
    int FriendTeamScore() const override { return teamScores[ownTeam]; }
    int EnemyTeamScore() const override { return teamScores[1 - ownTeam]; }
    void Reset() { teamScores = {}; }

    // They do nothing for another client's vehicle. The PlayerStat follows when the property change comes back.
    void DeathInto(VehicleController& vehicle, int amount);
    void KillInto(VehicleController& vehicle, int amount);
    void ScoreInto(VehicleController& attacker, int amount);

    /// After a vehicle's score has changed. Team scores never fall: a negative change is ignored.
    void RecalcTeamScore(int teamId, int scoreDelta);
    /// Brings this client and the room to the same sums: when the own vehicle appears, and whenever the room's sums or its
    /// master have changed.
    void SyncTeamScores();

private:
    void SetTeamScore(int teamId, int score);

    std::array<int, 2> teamScores = {};
    int ownTeam = 0;
};
