#pragma once

#include <string>

#include "engine/base/Enum.h"
#include "engine/base/Value.h"

class IProfile;

namespace VQ {

ENGINE_ENUM(PriceCurrency, Silver = 0, Gold = 1)

/// An amount of money in one currency. Where there may be none, it is a std::optional.
class Price {
public:
    Price() = default;
    Price(int value, PriceCurrency currency) : Value(value), Currency(currency) {}
    static Price Gold(int amount) { return {amount, PriceCurrency::Gold}; }
    static Price Silver(int amount) { return {amount, PriceCurrency::Silver}; }

    /// {"currency": "Gold", "value": "25"}, as the server writes it too. What can't be read is 0, or silver.
    static Price FromDictionary(const engine::Value& dict);
    engine::Value ToDictionary() const;

    explicit operator bool() const { return Value != 0; }
    friend bool operator==(const Price&, const Price&) = default;

    bool PlayerHasThisMoney(const IProfile& profile) const;
    std::string LocalizedValue() const;             // as the player reads it
    std::string ToString() const;                   // for logs
    std::string GetBankSpriteByPriceRange() const;  // an icon that grows with the amount

    int Value = 0;
    PriceCurrency Currency = PriceCurrency::Silver;
};

/// What reports of purchases carry.
using SimplePrice = Price;

/// By how much some prices grow for players within a range of experience.
struct PriceMultiplier {
    PriceMultiplier() = default;
    explicit PriceMultiplier(const engine::Value& description);

    int multiplier = 1;
    int minExperience = 0, maxExperience = 0;  // both belong to the range
};

}  // namespace VQ
