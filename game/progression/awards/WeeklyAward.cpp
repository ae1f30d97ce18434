/*
 * Turns the server's weekly awards into records and finds the prize of each for a league.
 * Leagues::Enabled decides while an award is read whether it keeps a single price or one per
 * league, so the league options must be loaded before the awards.
 */
#include "game/progression/awards/WeeklyAward.h"

#include "engine/base/Log.h"
#include "game/model/records/Player.h"
#include "game/progression/leaderboards/Leagues.h"
#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/util/Conversion.h"
#include "game/util/JsonPrefs.h"

using engine::Value;

ENGINE_MEMBERS(VQ::Models::AwardForPlace) {
    members.Required("awardPlace", &AwardForPlace::awardPlace);
    members.Required("award", &AwardForPlace::award);
}

namespace VQ::Models {

WeeklyAward::WeeklyAward(WeeklyAwardsArea area, const Value& award) : area(area) {
    const JsonPrefs prefs(award);
    number = prefs.ValueInt("number");
    place = prefs.ValueInt("place");
    areaName = prefs.ValueString("name");
    if (place < 1) throw engine::Error("place: Cannot be zero or negative!");
    if (!Leagues::Enabled) reward = prefs.ValuePrice("price");
    for (const Value& entry : award["prices"].Items()) {
        // An unknown league is filed under None, and a later entry for the same league replaces
        // the earlier one.
        if (Leagues::Enabled && entry["price"].IsTable())
            leagueAwardDict[ConvertToEnum<League>(entry["league"]).value_or(League::None)] =
                Price::FromDictionary(entry["price"]);
    }
}

std::vector<WeeklyAward> WeeklyAward::ReadAll(const Value& awardsByArea) {
    using enum WeeklyAwardsArea;
    std::vector<WeeklyAward> awards;
    for (const WeeklyAwardsArea area : {World, Country, Region, Clans}) {
        for (const Value& award : awardsByArea[WireKey(area)].Items()) {
            // The try stands inside the loop so that one bad award costs only itself and the rest
            // keep their order.
            try {
                awards.emplace_back(area, award);
            } catch (const engine::Error& error) {
                engine::LogError("A weekly award is invalid: {0}", error.what());
            }
        }
    }
    return awards;
}

// The constructor fills either the map or reward. With leagues off the map is empty and the search
// ends at reward; with leagues on reward is empty, so a league without an entry has no prize.
std::optional<Price> WeeklyAward::RewardFor(League league) const {
    const auto found = leagueAwardDict.find(league);
    return found == leagueAwardDict.end() ? reward : found->second;
}

std::string WeeklyAreaTitle(std::string_view area) {
    // The name is looked up first and then set into the title: "world" and "World" both lead to
    // the key "WeeklyAwardAreaWorld".
    const std::string key =
        "WeeklyAwardArea" + LabelLocalizationAgent::MakeFirstLetterBigAndSmallAnother(area);
    return Localizer::GetText("lblWeeklyAwardArea", Localizer::GetText(key));
}

}  // namespace VQ::Models
