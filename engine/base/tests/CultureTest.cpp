/*
 * Checks culture look-up, case mapping, collation, and the reading and writing of dates and
 * numbers, then the calendar, time zone and text conversions of DateTime. Expected results are
 * literals for named locales, so they depend on the locale data in use. Most tests stand alone,
 * but the one for local time changes the time zone of the whole process and has to undo that
 * before it ends.
 */
#include <gtest/gtest.h>

#include "engine/base/Culture.h"
#include "engine/base/Object.h"

using engine::Culture;
using engine::DateTime;

TEST(Culture, IsFoundByLanguageWithOrWithoutACountry) {
    const Culture* const russian = Culture::Find("ru-RU");
    ASSERT_TRUE(russian);
    EXPECT_EQ(Culture::Find("ru-RU"), russian) << "cultures are cached";
    EXPECT_TRUE(Culture::Find("de"));
    // A known language is enough, even with a country it is not usually paired with.
    EXPECT_TRUE(Culture::Find("ru-US"));
    for (const char* name : {"Error", "", "xx-YY", "-", "../../etc/passwd"})
        EXPECT_FALSE(Culture::Find(name)) << name;
    EXPECT_FALSE(Culture::Device().Name().empty());
}

TEST(Culture, MapsCaseByLocale) {
    // The ß becomes two letters, so upper case can be longer than its source.
    EXPECT_EQ(Culture::Invariant().Upper("straße жук i"), "STRASSE ЖУК I");
    // Turkish pairs i with İ and ı with I, unlike the invariant culture.
    EXPECT_EQ(Culture::Find("tr-TR")->Upper("i"), "İ");
    EXPECT_EQ(Culture::Find("tr-TR")->Lower("I"), "ı");
}

TEST(Culture, CollatesByLocale) {
    // Comparing bytes would put "Banana" first, since capitals precede small letters in ASCII.
    EXPECT_LT(Culture::Invariant().Compare("apple", "Banana"), 0);
    EXPECT_GT(Culture::Invariant().Compare("Éclair", "Eagle"), 0);
    EXPECT_EQ(Culture::Invariant().Compare("same", "same"), 0);
}

TEST(Culture, WritesAndReadsDates) {
    const DateTime date(2026, 3, 7, 21, 5, 9);
    EXPECT_EQ(Culture::Find("en-US")->ShortDate(date), "3/7/2026");
    EXPECT_EQ(Culture::Find("de-DE")->ShortDate(date), "07.03.2026");
    EXPECT_EQ(Culture::Invariant().ShortDate(date), "03/07/2026");
    // The quoted h is copied literally, while the unquoted HH is the hour.
    EXPECT_EQ(Culture::Invariant().FormatDate(date, "dd.MM.yy HH:mm:ss 'h'"), "07.03.26 21:05:09 h");
    EXPECT_EQ(Culture::Find("en-US")->FormatDate(date, "ddd d MMM, h:mm tt"), "Sat 7 Mar, 9:05 PM");
    EXPECT_THROW(Culture::Invariant().FormatDate(date, "dd q"), engine::Error);
    EXPECT_EQ(Culture::Find("de-DE")->ParseDate("07.03.2026 21:05:09"), date);
    EXPECT_EQ(Culture::Find("de-DE")->ParseDate("07.03.2026"), DateTime(2026, 3, 7));
    // It has the right form but names a day that does not exist.
    EXPECT_FALSE(Culture::Find("de-DE")->ParseDate("31.02.2026"));
}

TEST(Culture, ReadsNumbers) {
    const Culture& invariant = Culture::Invariant();
    EXPECT_EQ(invariant.ParseNumber(" 1.5e3 "), 1500);
    // The comma only groups digits here and is dropped wherever it stands between them, so this is
    // fifteen and not one and a half.
    EXPECT_EQ(invariant.ParseNumber("1,5"), 15);
    EXPECT_EQ(invariant.ParseNumber("-.5"), -0.5);
    EXPECT_EQ(invariant.ParseNumber("+1,234,567.25"), 1234567.25);
    // Russian groups with a no-break space and uses the comma for decimals.
    EXPECT_EQ(Culture::Find("ru-RU")->ParseNumber("1\u00a0234,5"), 1234.5);
    // Covers missing digits, repeated signs or points, trailing text, the special names and
    // hexadecimal form that C parsers accept, and 1e999, which overflows a double.
    for (const char* text :
         {"", " ", ",5", "1.2.3", "12a", "--1", "1e", "inf", "nan", "0x10", "1e999", "+-1"})
        EXPECT_FALSE(invariant.ParseNumber(text)) << text;
}

TEST(DateTime, ConvertsBetweenUnixTimeAndCalendarFields) {
    const DateTime date = DateTime::FromUnix(1.9);
    EXPECT_EQ(date, DateTime(1970, 1, 1, 0, 0, 1).AddSeconds(0.9));
    // 1.9 has no exact binary form, so careless truncation could give 899.
    EXPECT_EQ(date.Millisecond(), 900);
    EXPECT_EQ(date.ToUnix(), 1.9);
    EXPECT_EQ(DateTime().Year(), 1);
    EXPECT_EQ(DateTime(2024, 2, 28).AddDays(1).Day(), 29);
    // This is two seconds before the Unix epoch, where a plain remainder would be -2 instead of
    // 58.
    EXPECT_EQ(DateTime(1969, 12, 31, 23, 59, 58).Second(), 58);
    EXPECT_EQ(DateTime::FromUnix(1e300).Year(), 9999);
    EXPECT_THROW(DateTime(2026, 2, 30), engine::Error);
    // 257 becomes 1 when cut to eight bits, so the range must be checked before any such
    // narrowing.
    EXPECT_THROW(DateTime(2026, 1, 257), engine::Error);
}

TEST(DateTime, ConvertsBetweenUtcAndLocalTime) {
    // The rule is spelled out in full, so no time zone database is needed: five hours behind UTC,
    // four in summer. The C library takes up the change with tzset.
    setenv("TZ", "EST5EDT,M3.2.0,M11.1.0", 1);
    tzset();
    const DateTime summer(2026, 7, 1, 12, 0, 0, DateTime::Kind::Utc);
    // Noon less four hours. The expected date has no kind, so equality must not depend on it.
    EXPECT_EQ(summer.ToLocal(), DateTime(2026, 7, 1, 8));
    EXPECT_EQ(summer.ToLocal().ToUtc(), summer);
    EXPECT_EQ(DateTime(2026, 1, 1).ToUtc(), DateTime(2026, 1, 1, 5));  // without a kind: local
    EXPECT_EQ(summer.ToUtc(), summer);
    // Without this, later tests in the same process would still run in the zone set above.
    unsetenv("TZ");
    tzset();
}

TEST(DateTime, RoundTripsThroughText) {
    const DateTime date(2026, 12, 26, 4, 33, 57);
    EXPECT_EQ(date.ToText(), "12/26/2026 04:33:57");
    EXPECT_EQ(DateTime::Parse(date.ToText()), date);
    EXPECT_EQ(DateTime::Parse("2026-12-26T04:33:57Z")->GetKind(), DateTime::Kind::Utc);
    EXPECT_EQ(DateTime::Parse("12/26/2026"), DateTime(2026, 12, 26));
    // Includes text of the right form with fields out of range, trailing characters and negative
    // numbers.
    for (const char* text :
         {"", "yesterday", "13/40/2026", "12/26/2026 99:00:00", "12/26/2026 x", "-1/-1/2026"})
        EXPECT_FALSE(DateTime::Parse(text)) << text;
}
