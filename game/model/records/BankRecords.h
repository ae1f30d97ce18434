// What the bank shows: products, and special offers on them.
#pragma once

#include <optional>
#include <string>

#include "engine/base/Enum.h"
#include "game/model/Price.h"

/// The bank's categories.
ENGINE_ENUM(ProductType, Silver = 0, Gold = 1, Vip = 2, Kit = 3)

struct VequorProduct {
    std::string ID;         // "vequor.gold_kit"
    bool IsActive = false;  // only active products are listed and take offers
    int IDInt = 0;
    ProductType Type = ProductType::Silver;
    std::string Title = {}, SpriteName = {};
    int VIPSeconds = 0, TrialInSeconds = 0;
    /// The game money that a currency pack holds, and the extra on its sticker.
    std::optional<VQ::Price> Price = {}, BonusPrice = {}, TrialPrice = {};
    bool ShowBonusPrice = false, Animated = false, ForCash = false;
    double CostForPlayer = 0;   // in real money
    std::string Currency = {};  // ISO 4217 code, such as "USD"
};

/// While the offers run, a currency pack holds this instead of its own amount.
struct BankOffer {
    std::string ID;
    VQ::Price Price;
};

/// While the offers run, a VIP product lasts longer.
struct VIPOffer {
    std::string ID;
    int DurationDiff = 0;  // in days
};

/// The duration of a VIP product for a player who is already a VIP.
struct VIPRenewal {
    std::string ID;
    int NewDurationInSeconds = 0;
};
