/*
 * Reads the fields common to catalogue records and answers what depends on the player's level, VIP
 * status and running discount.
 */
#include "game/model/catalogue/EntityData.h"

#include "game/model/IProfile.h"
#include "game/util/JsonPrefs.h"

namespace {

/// Older responses hold a number, newer ones a boolean of another name.
bool ReadFlag(const JsonPrefs& data, std::string_view number, std::string_view flag) {
    // The number decides when both are present.
    return data.Contains(number) ? data.ValueInt(number) > 0 : data.ValueBool(flag);
}

}  // namespace

EntityData::EntityData(const JsonPrefs& data, IProfile& profile)
    : profile(profile),
      id(data.ValueInt("id")),
      position(data.ValueInt("position")),
      availabilityLevel(data.ValueInt("availabilityLevel")),
      isHidden(ReadFlag(data, "hidden", "isHidden")),
      isVip(ReadFlag(data, "vip", "isVip")),
      isComingSoon(data.ValueInt("comingSoon") > 0) {
    // Without this key the price stays empty, which means not sold.
    if (data.Contains("price")) price = VQ::Price::FromDictionary(data.ValueObjectDict("price"));
}

bool EntityData::VipCondition() const {
    return !isVip || profile.IsPlayerVIP();
}
bool EntityData::LockCondition() const {
    return profile.Level() < availabilityLevel;
}
bool EntityData::IsAvailableByLevel() const {
    return profile.Level() > availabilityLevel;
}

std::optional<VQ::Price> EntityData::DiscountedPrice() const {
    // Price is virtual, so the discount is taken from whatever a derived class charges. An item
    // without a price stays without one, and an expired discount gives the whole price.
    const auto whole = Price();
    return whole && HasActiveDiscount() ? discount->GetDiscountPrice(*whole) : whole;
}
