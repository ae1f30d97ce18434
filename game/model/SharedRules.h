#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <span>

/// Formulas that the client and the game server share.
struct SharedRules {
    /// The raw level curve; a player's displayed level is at least 1.
    static int LevelForExperience(std::int64_t experience) {
        const double thousands = (static_cast<double>(std::max<std::int64_t>(experience, 0)) + 500) / 1000;
        return static_cast<int>((std::log(thousands) / std::log(2.0) + 1) * 2);
    }

    /// Rounded up to whole money, in single precision: 70 % off 100 leaves 31.
    static int Discounted(int amount, int percent) {
        const float fraction = 1 - static_cast<float>(percent) / 100;
        return static_cast<int>(std::clamp(std::ceil(fraction * static_cast<float>(amount)), 0.0f, 2e9f));
    }

    /// In gold, for a delivery with that many minutes left. The tables give a price for each tier of minutes.
    static int QuickDeliveryPrice(float minutes, std::span<const float> tierMinutes,
                                  std::span<const float> tierPrices) {
        const std::size_t count = std::min(tierMinutes.size(), tierPrices.size());
        if (count == 0) return 0;
        const auto price = [&](std::size_t tier) {
            const float exact = tierMinutes[tier] > 0 ? tierPrices[tier] / tierMinutes[tier] * minutes : 0;
            return std::isnan(exact) ? 0 : std::clamp(exact, 0.0f, 2e9f);
        };
        for (std::size_t tier = 0; tier + 1 < count; ++tier) {
            if (minutes <= tierMinutes[tier]) return std::max(static_cast<int>(std::ceil(price(tier))), 1);
        }
        return static_cast<int>(std::nearbyint(price(count - 1)));
    }

    static constexpr std::size_t kMaxNameLength = 20;  // characters of a player's name

    static constexpr int EXTRA_FUEL_VEHICLE_ID = 6;  // its owners get the VIP fuel capacity
    static constexpr int EXTRA_FUEL_CAN_AMOUNT = 2;  // the extra capacity
};
