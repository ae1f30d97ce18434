#pragma once

#include "game/battle/IScoreCounter.h"

class ScoreCounter : public IScoreCounter {
public:
    int FriendTeamScore() const override { return friendTeamScore; }
    int EnemyTeamScore() const override { return enemyTeamScore; }

    int friendTeamScore = 0, enemyTeamScore = 0;
};
