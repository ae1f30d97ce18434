// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IBattleStatistics.h"

class BattleStatisticsManager : public IBattleStatistics {
public:
    BattleStatisticsManager();

    void ResetBattleStats() override;
    Counters& BattleStats() override { return battleStats; }
    Counters& OverallBattleStats() override { return overallStats; }
    void SetOverallBattleStatsDictionary(std::string_view json) override;
    std::string GetOverallBattleStatStringSafely(std::string_view key) const override;

private:
    Counters battleStats, overallStats;
};
