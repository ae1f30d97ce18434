/*
 * Turns engine::Value tables into daily bonus records. The options path is strict: sections and
 * day keys go through Required, which throws on an absent key, so no partial calendar is returned.
 * The profile path is lenient: an absent section gives an empty optional, and the fields are read
 * with defaults.
 */
#include "game/economy/daily/DailyBonusDataParser.h"

#include "game/util/CollectionExtensions.h"

using CollectionExtensions::ExtractOrDefault;
using engine::Value;

namespace {

const Value& Required(const Value& table, std::string_view key) {
    if (!table.Has(key)) throw engine::Error(engine::Format("DailyBonusDataParser: Can't find key {0}", key));
    return table[key];
}

}  // namespace

std::vector<DailyBonusModel> DailyBonusDataParser::ParseOptionsData(const Value& options) const {
    std::vector<DailyBonusModel> bonuses;
    for (const Value& entry : Required(Required(options, "DailyBattleBonus"), "days").Items()) {
        // Both keys must exist before the entry is used, though backColor is not read here; the
        // whole entry goes to entityFactory.
        Required(entry, "day");
        Required(entry, "backColor");
        int day = 0;
        if (!CollectionExtensions::Extract(entry, "day", day))
            throw engine::Error(engine::Format("Hangar DailyBonus parsing errors!!! day number  = {0}", day));
        bonuses.push_back({day, entityFactory.Create(entry)});
    }
    return bonuses;
}

std::optional<DailyBonusDataParser::Progress> DailyBonusDataParser::ParseProfileData(
    const Value& profileData) {
    if (!profileData.Has("DailyBattleBonus")) return std::nullopt;
    const Value& section = profileData["DailyBattleBonus"];
    return Progress{ExtractOrDefault<int>(section, "day"), ExtractOrDefault<int>(section, "missed"),
                    ExtractOrDefault<bool>(section, "isAvailable"),
                    ExtractOrDefault<bool>(section, "isTaken")};
}
