#pragma once

#include "game/model/Price.h"

class JsonPrefs;

/// A time-limited discount on one shop item.
struct DiscountInfo {
    DiscountInfo() = default;
    explicit DiscountInfo(const JsonPrefs& entry);

    std::int64_t DiscountTimeRemain() const;  // in whole seconds
    bool IsActive() const { return val > 0 && DiscountTimeRemain() > 0; }
    bool IsStateChanged() const { return IsActive() != LastCheckDiscountState; }
    /// Rounded up to whole money.
    VQ::Price GetDiscountPrice(const VQ::Price& price) const;

    double endTime = -1;                  // in seconds since 1970
    int val = -1;                         // percent
    bool LastCheckDiscountState = false;  // whether it was active at the last check
};
