#pragma once

#include "game/model/Price.h"

/// Shows an amount of money with its sign.
class IPriceRenderer {
public:
    virtual ~IPriceRenderer() = default;
    virtual void SetPrice(const VQ::Price& price) = 0;
};
