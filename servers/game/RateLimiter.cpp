/*
 * Stores for each key just the time when its bucket is full again, and moves it on with each
 * granted attempt.
 */
#include "servers/game/RateLimiter.h"

#include <algorithm>

namespace {

constexpr double kSweepSeconds = 60;
constexpr double kRounding = 1e-3;  // seconds; times since 1970 are not exact

}  // namespace

bool RateLimiter::Take(const std::string& key, RateLimit limit, double now) {
    if (now >= nextSweep) {
        // A full bucket acts like a missing one, so it can go.
        std::erase_if(fullAt, [now](const auto& bucket) { return bucket.second <= now; });
        nextSweep = now + kSweepSeconds;
    }
    double& bucket = fullAt[key];
    // With 5 attempts in 60 seconds each costs 12: five at once reach now + 60, and a sixth is
    // refused without cost.
    const double afterwards = std::max(bucket, now) + limit.seconds / limit.attempts;
    if (afterwards - now > limit.seconds + kRounding) return false;
    bucket = afterwards;
    return true;
}
