// The server's calendar. Times are seconds since 1970, UTC.
#pragma once

#include <cmath>

struct Period {
    double seconds;
    double offset = 0;  // of the first period's start

    /// The end of the period that this time lies in; always later than the time.
    double EndAfter(double time) const {
        return (std::floor((time - offset) / seconds) + 1) * seconds + offset;
    }
};

inline constexpr Period kDay{86400};
inline constexpr Period kWeek{7 * kDay.seconds, 4 * kDay.seconds};  // from Monday; 1970 began on a Thursday

/// Whether the wait until that time is over: also when it is longer than it can be, because it began while the computer's
/// clock was wrong.
constexpr bool IsOver(double end, double now, double longest) {
    return now >= end || end - now > longest;
}

/// Some times of the profile ("LastVisit", delivery and rental times) count from 1971: subtract this.
inline constexpr double kClientEpoch = 365 * kDay.seconds;
