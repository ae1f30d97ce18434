#pragma once

#include <string>
#include <string_view>

#include "engine/base/OrderedMap.h"

/// The player's statistics, for the current battle and overall.
class IBattleStatistics {
public:
    using Counters = engine::OrderedMap<std::string, int>;

    virtual ~IBattleStatistics() = default;
    virtual void ResetBattleStats() = 0;
    /// Keys such as "Shoots" and "TakenDamage_Landmine"; all exist throughout the battle.
    virtual Counters& BattleStats() = 0;
    /// Brings them and the player's rank (IStatTable) to what they would be if he left the running battle now.
    virtual void UpdateBattleStats() = 0;

    virtual Counters& OverallBattleStats() = 0;
    /// Adds the last battle to them. Call it once for each.
    virtual void CalcOverallBattleStatistics() = 0;
    /// The same for a battle whose counters were stored.
    virtual void AddToOverallBattleStats(const Counters& battle) = 0;
    /// Loads the stored JSON; invalid JSON changes nothing.
    virtual void SetOverallBattleStatsDictionary(std::string_view json) = 0;
    /// The localized number, or the "no data" text.
    virtual std::string GetOverallBattleStatStringSafely(std::string_view key) const = 0;
};
