#pragma once

#include <string>
#include <string_view>

#include "engine/base/OrderedMap.h"

/// Counts what the player did: in the current battle, and in all.
class IBattleStatistics {
public:
    using Counters = engine::OrderedMap<std::string, int>;

    virtual ~IBattleStatistics() = default;
    virtual void ResetBattleStats() = 0;
    /// "Shoots", "TakenDamage_Landmine"...: all are there during the whole battle.
    virtual Counters& BattleStats() = 0;

    virtual Counters& OverallBattleStats() = 0;
    /// From the stored JSON; a damaged one changes nothing.
    virtual void SetOverallBattleStatsDictionary(std::string_view json) = 0;
    /// The number as the player reads it, or the text for no data.
    virtual std::string GetOverallBattleStatStringSafely(std::string_view key) const = 0;
};
