#pragma once

/// The screens of the platform's game service, which asks the player to sign in first.
class IAchievements {
public:
    virtual ~IAchievements() = default;
    virtual void ShowMyAchievements() = 0;
    virtual void ShowMyLeaderboard() = 0;
};
