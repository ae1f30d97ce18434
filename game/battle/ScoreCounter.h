// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IScoreCounter.h"

class ScoreCounter : public IScoreCounter {
public:
    int FriendTeamScore() const override { return friendTeamScore; }
    int EnemyTeamScore() const override { return enemyTeamScore; }

    int friendTeamScore = 0, enemyTeamScore = 0;
};
