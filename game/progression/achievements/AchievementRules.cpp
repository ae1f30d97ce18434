/*
 * Decides from the player's statistics which achievements he has earned and which recorded ones no
 * longer hold, and describes each. Levels are judged by the number of their id, counted ones by a
 * table of thresholds, and the survived battle by a flag. The same table serves earning, losing
 * and describing, so a changed amount takes effect in all three.
 */
#include "game/progression/achievements/AchievementRules.h"

#include <algorithm>

#include "game/ui/localization/Localizer.h"

using Id = AchievementsIds::Id;
using enum Id;

namespace {

constexpr std::string_view kDays = "DaysInARow";
constexpr int kMaxLevel = static_cast<int>(ReachedLevel36);

struct Threshold {
    Id id;
    std::string_view counter;
    int amount;
    int unit = 1;  // in which the player reads the amount
};

constexpr int kHour = 3600, kKilometre = 1000;
// Rows on the same counter are independent: 3 kills in a row earn Annihilator and Killer but not
// Terminator.
constexpr Threshold kThresholds[] = {{Annihilator, "MaxKillsInARow", 2},
                                     {Killer, "MaxKillsInARow", 3},
                                     {Terminator, "MaxKillsInARow", 4},
                                     {Scout, "TotalMileage", 10'000, kKilometre},
                                     {Traveler, "TotalMileage", 100'000, kKilometre},
                                     {Wanderer, "TotalMileage", 1'000'000, kKilometre},
                                     {Newbie, "BattlesCount", 10},
                                     {Experienced, "BattlesCount", 100},
                                     {Professional, "BattlesCount", 1000},
                                     {Soldier, "TotalPlayedTime", kHour, kHour},
                                     {Sergeant, "TotalPlayedTime", 10 * kHour, kHour},
                                     {Colonel, "TotalPlayedTime", 100 * kHour, kHour},
                                     {Gamer, kDays, 10},
                                     {Admirer, kDays, 30},
                                     {Fan, kDays, 50}};

/// Null for the levels and Survivor.
const Threshold* ThresholdOf(Id id) {
    // Row ids are translated for the title before comparing: in Merrowin a search for Sailor ends
    // at the Soldier row.
    const auto found = std::ranges::find(
        kThresholds, id, [](const Threshold& entry) { return AchievementsIds::ReplaceIdByGame(entry.id); });
    return found == std::end(kThresholds) ? nullptr : found;
}

// Holds because the level ids come first in the enum, up to 36; Newbie follows with 37.
bool IsForLevel(Id id) {
    return static_cast<int>(id) <= kMaxLevel;
}

}  // namespace

std::vector<Id> EarnedAchievements(const AchievementFacts& facts) {
    std::vector<Id> earned;
    if (facts.hasSurvivedFullBattle) earned.push_back(Survivor);
    for (const Threshold& threshold : kThresholds) {
        // The streak of days is a field of its own; a total that is not there gives null and earns
        // nothing.
        const int* count =
            threshold.counter == kDays ? &facts.daysInARow : facts.totals.Find(threshold.counter);
        if (count && *count >= threshold.amount)
            earned.push_back(AchievementsIds::ReplaceIdByGame(threshold.id));
    }
    // Level 4 adds the ids 2, 3 and 4, while level 1 adds none.
    for (int level = 2; level <= facts.level && facts.level <= kMaxLevel; ++level)
        earned.push_back(static_cast<Id>(level));
    return earned;
}

bool IsAchievementLost(Id id, const AchievementFacts& facts) {
    if (IsForLevel(id)) return facts.level < static_cast<int>(id);
    const Threshold* threshold = ThresholdOf(id);
    // A missing total also gives null, and then the achievement is kept.
    const int* count =
        threshold && threshold->counter != kDays ? facts.totals.Find(threshold->counter) : nullptr;
    return count && *count < threshold->amount;
}

std::string DescribeAchievement(Id id) {
    if (IsForLevel(id)) return Localizer::GetText("achLevel", static_cast<int>(id));
    const Threshold* threshold = ThresholdOf(id);
    // The amount is divided back into the player's unit: Sergeant's 36,000 becomes 10.
    return threshold ? Localizer::GetText("ach" + std::string(threshold->counter),
                                          threshold->amount / threshold->unit)
                     : Localizer::GetText("achSurvivor");
}
