/*
 * Walks hour by hour through the leap year 2032 under four time zone rules and checks where days
 * and weeks end. Each step holds EndAfter against DayOf, and the gaps between successive midnights
 * are counted to find the days of 23 and 25 hours.
 */
#include <gtest/gtest.h>

#include "servers/game/Period.h"
#include "servers/game/tests/TimeZone.h"

TEST(Period, DaysAndWeeksEndAtLocalMidnight) {
    constexpr double kJanuary2032 = 1956528000, kHour = 3600;
    for (const char* rule : {"UTC", TimeZone::kNewYork, TimeZone::kAuckland, TimeZone::kHavana}) {
        const TimeZone zone(rule);
        int longDays = 0, shortDays = 0;
        double midnight = 0;
        for (double time = kJanuary2032; time < kJanuary2032 + 366 * kDay.seconds; time += kHour) {
            const double end = kDay.EndAfter(time), monday = kWeek.EndAfter(time);
            ASSERT_EQ(DayOf(end), DayOf(time) + 1) << rule << " " << time;
            ASSERT_EQ(DayOf(end - 1), DayOf(time)) << rule << " " << time;
            // Day 0, 1 January 1970, was a Thursday, so a Monday leaves the remainder 4.
            ASSERT_EQ(DayOf(monday) % 7, 4) << rule << " " << time;
            ASSERT_EQ(kDay.EndAfter(monday - 1), monday) << rule << " " << time;
            // The week in which the clocks go back lasts an hour longer.
            ASSERT_LE(monday - time, kWeek.seconds + kHour) << rule << " " << time;
            if (end != midnight && midnight != 0) {
                longDays += end - midnight == 25 * kHour;
                shortDays += end - midnight == 23 * kHour;
            }
            midnight = end;
        }
        const int changes = rule == std::string_view("UTC") ? 0 : 1;
        EXPECT_EQ(longDays, changes) << rule;
        EXPECT_EQ(shortDays, changes) << rule;
    }
}
