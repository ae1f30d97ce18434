#pragma once

#include <cstdlib>
#include <ctime>

/// This process is in that time zone, a POSIX rule such as "EST5EDT,M3.2.0,M11.1.0", for as long as it exists; then in UTC, like
/// every test. For times without a running server.
struct TimeZone {
    explicit TimeZone(const char* rule) { Enter(rule); }
    ~TimeZone() { Enter("UTC"); }
    TimeZone(const TimeZone&) = delete;
    static void Enter(const char* rule) {
        setenv("TZ", rule, 1);
        tzset();
    }
    static constexpr const char *kNewYork = "EST5EDT,M3.2.0,M11.1.0",
                                *kAuckland = "NZST-12NZDT,M9.5.0,M4.1.0/3",
                                *kHavana = "CST5CDT,M3.2.0/0,M11.1.0/1";  // its clocks change at midnight
};
