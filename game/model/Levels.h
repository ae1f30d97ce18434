#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

/// The curve by which game and game server count levels. A player's own level is at least 1.
inline int LevelForExperience(std::int64_t experience) {
    const double thousands = (static_cast<double>(std::max<std::int64_t>(experience, 0)) + 500) / 1000;
    return static_cast<int>((std::log(thousands) / std::log(2.0) + 1) * 2);
}
