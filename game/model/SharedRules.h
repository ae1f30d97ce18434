#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

/// What game and game server must count alike.
struct SharedRules {
    /// By the same curve for everybody. A player's own level is at least 1.
    static int LevelForExperience(std::int64_t experience) {
        const double thousands = (static_cast<double>(std::max<std::int64_t>(experience, 0)) + 500) / 1000;
        return static_cast<int>((std::log(thousands) / std::log(2.0) + 1) * 2);
    }

    static constexpr int EXTRA_FUEL_VEHICLE_ID = 6;  // who owns it has the larger tank, as VIPs do
    static constexpr int EXTRA_FUEL_CAN_AMOUNT = 2;  // by so much
};
