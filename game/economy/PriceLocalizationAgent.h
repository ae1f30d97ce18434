#pragma once

#include <string>
#include <string_view>

class IBankModel;

/// What the bank's products cost in real money, as the player reads it.
class PriceLocalizationAgent {
public:
    explicit PriceLocalizationAgent(IBankModel& bankModel) : bankModel(bankModel) {}

    /// Empty when the bank has no such product.
    std::string GetLocalizedString(std::string_view itemId) const;

private:
    IBankModel& bankModel;
};
