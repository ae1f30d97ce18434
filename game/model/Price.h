#pragma once

#include <string>

#include "engine/base/Enum.h"
#include "engine/base/Value.h"

class IProfile;

namespace VQ {

ENGINE_ENUM(PriceCurrency, Silver = 0, Gold = 1)

/// An amount of money in one currency.
class Price {
public:
    Price() = default;
    Price(int value, PriceCurrency currency) : Value(value), Currency(currency) {}
    static Price Gold(int amount) { return {amount, PriceCurrency::Gold}; }
    static Price Silver(int amount) { return {amount, PriceCurrency::Silver}; }

    /// Parses {"currency": "Gold", "value": "25"}. An invalid value becomes 0, an invalid currency silver.
    static Price FromDictionary(const engine::Value& dict);
    engine::Value ToDictionary() const;

    explicit operator bool() const { return Value != 0; }
    friend bool operator==(const Price&, const Price&) = default;

    bool PlayerHasThisMoney(const IProfile& profile) const;
    std::string LocalizedValue() const;             // in the player's culture
    std::string ToString() const;                   // for logs
    std::string GetBankSpriteByPriceRange() const;  // an icon that grows with the amount

    int Value = 0;
    PriceCurrency Currency = PriceCurrency::Silver;
};

/// The price as sent in purchase reports.
using SimplePrice = Price;

/// A price multiplier for players within a range of experience.
struct PriceMultiplier {
    PriceMultiplier() = default;
    explicit PriceMultiplier(const engine::Value& description);

    int multiplier = 1;
    int minExperience = 0, maxExperience = 0;  // inclusive
};

}  // namespace VQ
