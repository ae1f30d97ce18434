// The awards of the weekly tournament, as the server describes them.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/base/Members.h"
#include "game/model/Price.h"
#include "game/model/records/League.h"

class LabelLocalizationAgent;
class PriceRenderer;

namespace VQ::Models {

ENGINE_ENUM(WeeklyAwardsArea, World = 0, Country = 1, Region = 2, Clans = 3)

struct WeeklyAward {
    /// Throws an engine::Error for a place below 1 or an unknown currency.
    WeeklyAward(WeeklyAwardsArea area, const engine::Value& award);
    /// From one list per area, in the order of the areas. An invalid award is logged and left out.
    static std::vector<WeeklyAward> ReadAll(const engine::Value& awardsByArea);

    /// With leagues off, the league does not matter.
    std::optional<Price> RewardFor(League league) const;

    WeeklyAwardsArea area;
    int number = 0;  // of a won one, in the order of the player's awards
    int place = 0;
    std::string areaName;
    std::optional<Price> reward;
    std::map<League, Price> leagueAwardDict;
};

/// One row of a window: a place and its prize.
struct AwardForPlace {
    ENGINE_RECORD(AwardForPlace)
    engine::Handle<LabelLocalizationAgent> awardPlace;
    engine::Handle<PriceRenderer> award;
};

/// "Tournament: World", for an area's name or key.
std::string WeeklyAreaTitle(std::string_view area);

}  // namespace VQ::Models
