#include "servers/game/Period.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "engine/base/DateTime.h"

using engine::DateTime;

namespace {

/// Found by binary search, because some time zones change their clocks at midnight, which then comes twice or not at all.
double StartOf(std::int64_t day) {
    const double start =
        static_cast<double>(day) * kDay.seconds;  // in UTC, from which no time zone is a day away
    return start + *std::ranges::partition_point(std::views::iota(-86400, 86400),
                                                 [&](int offset) { return DayOf(start + offset) < day; });
}

}  // namespace

std::int64_t DayOf(double time) {
    const double local = DateTime::FromUnix(time).ToLocal() - DateTime(1970, 1, 1);
    return static_cast<std::int64_t>(std::floor(local / kDay.seconds));
}

double Period::EndAfter(double time) const {
    const std::int64_t day = DayOf(time);
    return StartOf(day + days - (day - firstDay) % days);
}
