// Limits how often something may be tried, by key. It lives in memory, so a rollback does not forget an attempt.
#pragma once

#include <string>
#include <unordered_map>

/// A token bucket: so many attempts at once, and as many again in that time.
struct RateLimit {
    int attempts;
    double seconds;
};

class RateLimiter {
public:
    /// Takes one attempt; false when none is left.
    bool Take(const std::string& key, RateLimit limit, double now);

private:
    std::unordered_map<std::string, double> fullAt;  // when each bucket has refilled
    double nextSweep = 0;
};
