#pragma once

/// The scores of the current battle.
class IScoreCounter {
public:
    virtual ~IScoreCounter() = default;
    virtual int FriendTeamScore() const = 0;
    virtual int EnemyTeamScore() const = 0;
};
