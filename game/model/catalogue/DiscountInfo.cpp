/*
 * Reads an offer and measures it against the game's corrected clock; missing fields become -1,
 * which makes it inactive.
 */
#include "game/model/catalogue/DiscountInfo.h"

#include "game/model/GameData.h"
#include "game/util/JsonPrefs.h"

DiscountInfo::DiscountInfo(const JsonPrefs& entry)
    : endTime(entry.ValueDouble("endTime", -1)), val(entry.ValueInt("discount", -1)) {
    LastCheckDiscountState = IsActive();
}

// Negative once the offer has ended.
std::int64_t DiscountInfo::DiscountTimeRemain() const {
    return engine::Value(endTime - GameData::CorrectedCurrentTimeStamp()).ToLong();
}
// Doesn't test IsActive; the caller must.
VQ::Price DiscountInfo::GetDiscountPrice(const VQ::Price& price) const {
    return {SharedRules::Discounted(price.Value, val), price.Currency};
}
