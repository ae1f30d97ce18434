// What earns each achievement.
#pragma once

#include "game/ports/IBattleStatistics.h"
#include "game/progression/achievements/AchievementsIds.h"

/// The statistics that achievements depend on.
struct AchievementFacts {
    int level = 1, daysInARow = 0;
    IBattleStatistics::Counters totals;
    bool hasSurvivedFullBattle = false;  // the last one, to its end and without a death
};

/// In the order in which they are recorded.
std::vector<AchievementsIds::Id> EarnedAchievements(const AchievementFacts& facts);
/// Whether the facts contradict a recorded one. Streaks of days and a survived battle are never lost.
bool IsAchievementLost(AchievementsIds::Id id, const AchievementFacts& facts);
/// What it asks for, in the player's language.
std::string DescribeAchievement(AchievementsIds::Id id);
