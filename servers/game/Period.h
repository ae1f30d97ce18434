// The server's calendar. Times are seconds since 1970, UTC; days and weeks begin at midnight of this computer's time zone.
#pragma once

#include <cstdint>

struct Period {
    int days;
    int firstDay = 0;                 // one begins so many days after 1970-01-01
    double seconds = days * 86400.0;  // an hour more or less when the clocks change

    /// The end of the period that this time lies in; always later than the time.
    double EndAfter(double time) const;
};

inline constexpr Period kDay{1};
inline constexpr Period kWeek{7, -3};  // from Monday; 1970 began on a Thursday

/// The local date of that time, in days since 1970.
std::int64_t DayOf(double time);

/// Whether the wait until that time is over: also when it is longer than it can be, because it began while the computer's
/// clock was wrong.
constexpr bool IsOver(double end, double now, double longest) {
    return now >= end || end - now > longest;
}
inline constexpr double kLongestDay = 25 * 3600;  // on which the clocks are put back

/// Some times of the profile ("LastVisit", delivery and rental times) count from 1971: subtract this.
inline constexpr double kClientEpoch = 365 * kDay.seconds;
