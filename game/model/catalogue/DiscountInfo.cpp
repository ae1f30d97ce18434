#include "game/model/catalogue/DiscountInfo.h"

#include <algorithm>
#include <cmath>

#include "game/model/GameData.h"
#include "game/util/JsonPrefs.h"

DiscountInfo::DiscountInfo(const JsonPrefs& entry)
    : endTime(entry.ValueDouble("endTime", -1)), val(entry.ValueInt("discount", -1)) {
    LastCheckDiscountState = IsActive();
}

std::int64_t DiscountInfo::DiscountTimeRemain() const {
    return engine::Value(endTime - GameData::CorrectedCurrentTimeStamp()).ToLong();
}
VQ::Price DiscountInfo::GetDiscountPrice(const VQ::Price& price) const {
    const float part = 1 - static_cast<float>(val) / 100;
    const float value = std::ceil(part * static_cast<float>(price.Value));
    return {engine::Value(std::max(value, 0.0f)).ToInt(), price.Currency};
}
