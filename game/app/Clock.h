#pragma once

#include <cstdint>
#include <string>

#include "engine/base/DateTime.h"

namespace Clock {

constexpr int MINUTE_SECONDS = 60;
constexpr int HOUR_SECONDS = 3600;
constexpr int DAY_SECONDS = 86400;
constexpr int MONTH_SECONDS = 2592000;
constexpr int YEAR_SECONDS = 31536000;

/// The remaining time in the two largest units that it needs, in the player's language: "1 d 1 h" trimmed, else
/// "1d 1h". A trimmed text leaves out a second part of 0.
std::string GetTimerString(std::int64_t seconds, bool trimmedResult);

/// Seconds since 1970-01-01 00:00 UTC.
engine::DateTime UnixTimeStampToDateTime(double seconds);
double DateTimeToUnixTimeStamp(engine::DateTime dateTime);  // whole seconds

}  // namespace Clock
