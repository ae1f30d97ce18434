#pragma once

#include <cstdint>
#include <string>

/// Whole seconds from now, by the server's clock, to a time in seconds since 1970; negative once it has passed.
std::int64_t SecondsUntil(std::int64_t time);
/// "2h 5m"; it stops at zero.
std::string CountdownText(std::int64_t time);
