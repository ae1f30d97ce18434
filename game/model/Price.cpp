/*
 * Turns amounts of money into server tables, log lines, shop icons and balance checks, and reads
 * them back. FromDictionary and ToDictionary are counterparts: both use the currency's name and a
 * value that is written as text.
 */
#include "game/model/Price.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/util/CollectionExtensions.h"

using CollectionExtensions::Extract;

namespace VQ {

Price Price::FromDictionary(const engine::Value& dict) {
    Price price;
    Extract(dict, "value", price.Value, false);
    Extract(dict, "currency", price.Currency, false);
    // A currency without a name becomes silver here, so that ToDictionary has a name to write and
    // PlayerHasThisMoney a balance to look up.
    if (engine::NameOf(price.Currency).empty()) price.Currency = PriceCurrency::Silver;
    return price;
}
engine::Value Price::ToDictionary() const {
    return engine::Value::Table({{"currency", engine::NameOf(Currency)}, {"value", std::to_string(Value)}});
}

bool Price::PlayerHasThisMoney(const IProfile& profile) const {
    return profile.GetMoneyValue(Currency) >= Value;
}
std::string Price::LocalizedValue() const {
    return GameData::GetCultureSpecificFormatOfNumber(Value);
}
std::string Price::ToString() const {
    return engine::Format("(currency: {0}, value = {1})", Currency, Value);
}

std::string Price::GetBankSpriteByPriceRange() const {
    const bool isGold = Currency == PriceCurrency::Gold;
    // Gold climbs a tier every 5, silver every 1000, and tier 5 is the last. The 1 is taken off
    // first so that a full step stays in its tier: 5 gold gives gold_0, 6 gives gold_1, 26 and
    // more gold_5. Zero and negative amounts count as 1.
    const int tier = std::min((std::max(Value, 1) - 1) / (isGold ? 5 : 1000), 5);
    return (isGold ? "gold_" : "silver_") + std::to_string(tier);
}

PriceMultiplier::PriceMultiplier(const engine::Value& description) {
    std::int64_t highest = 0;
    // Joined with &= rather than &&, so a key that fails doesn't stop the others from being read.
    bool isComplete = Extract(description, "multiplier", multiplier);
    isComplete &= Extract(description, "maxExperience", highest);
    isComplete &= Extract(description, "minExperience", minExperience);
    maxExperience = static_cast<int>(highest);  // an overflowing value keeps its low 32 bits
    if (!isComplete) engine::LogError("Hangar PriceMultiplier parsing errors!!!");
}

}  // namespace VQ
