#pragma once

#include "engine/base/Enum.h"

namespace VQ {

ENGINE_ENUM(PriceCurrency, Silver = 0, Gold = 1)

/// An amount of money in one currency. Where there may be none, it is a std::optional.
class Price {
public:
    Price() = default;
    Price(int value, PriceCurrency currency) : Value(value), Currency(currency) {}
    static Price Gold(int amount) { return {amount, PriceCurrency::Gold}; }
    static Price Silver(int amount) { return {amount, PriceCurrency::Silver}; }

    explicit operator bool() const { return Value != 0; }

    int Value = 0;
    PriceCurrency Currency = PriceCurrency::Silver;
};

}  // namespace VQ
