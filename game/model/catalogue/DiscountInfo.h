#pragma once

#include "game/model/Price.h"

class JsonPrefs;

/// Makes one thing in the shops cheaper for a while.
struct DiscountInfo {
    DiscountInfo() = default;
    explicit DiscountInfo(const JsonPrefs& entry);

    bool IsActive() const;
    /// Rounded up to whole money.
    VQ::Price GetDiscountPrice(const VQ::Price& price) const;

    double endTime = -1;  // in seconds since 1970
    int val = -1;         // percent
};
