/*
 * Checks the text that format patterns produce, first for a table of numbers in the invariant
 * culture, then for mixed argument types, wrong patterns, named cultures and money. Format answers
 * a wrong pattern with an empty text and a line in the log, while FormatOrThrow throws.
 */
#include <cmath>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/Culture.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/base/Value.h"
#include "engine/base/tests/LogRecorder.h"

using engine::Culture;
using engine::Format;
using engine::FormatArg;

namespace {

ENGINE_ENUM(Currency, Silver, Gold)

const Culture& In(std::string_view name) {
    // The name has to be one that Find knows, since the result is dereferenced at once.
    return *Culture::Find(name);
}

}  // namespace

TEST(Format, FormatsNumbers) {
    // A result that rounds to zero loses its sign, as -0.4 does under F0. The double 0.35 lies
    // just below the half, yet counts as a half and goes to the even 0.4.
    const struct {
        const char* pattern;
        // The type of the argument decides the digits: 2.0f / 3 is written with seven, 2.0 / 3
        // with fifteen.
        FormatArg value;
        const char* text;
    } cases[] = {
        {"{0}", 12, "12"},
        {"{0}", INT64_MIN, "-9223372036854775808"},
        {"{0}", UINT64_MAX, "18446744073709551615"},
        {"{0:D2}", 7, "07"},
        {"{0:D2}", -123, "-123"},
        {"{0:D3}", 0, "000"},
        {"{0:X4}", 255, "00FF"},
        {"{0:N0}", 1200000, "1,200,000"},
        {"{0:N0}", 999.5, "1,000"},
        {"{0:N}", -1234.567, "-1,234.57"},
        {"{0:F1}", 0.25, "0.2"},  // halves to the even digit
        {"{0:F1}", 0.35, "0.4"},
        {"{0:F0}", 0.5, "0"},
        {"{0:F0}", -0.4, "0"},
        {"{0:F2}", 9.996f, "10.00"},
        {"{0:P0}", 0.25, "25 %"},
        {"{0:00}", 5, "05"},
        {"{0:0}", 12.5, "12"},
        {"{0:0.00}", 4.9, "4.90"},
        {"{0:0.##}", 4.9, "4.9"},
        {"{0:#.##}", 0, ""},
        {"{0:#,##0}", 1234567, "1,234,567"},
        {"{0:#,##0.0}", 0.04, "0.0"},
        {"{0:0%}", 0.145, "14%"},
        {"{0:+0.0 km}", 12.34, "+12.3 km"},
        {"{0}", 0.1, "0.1"},
        {"{0}", 0.1f, "0.1"},
        {"{0}", 1.0, "1"},
        {"{0}", 1e15, "1E+15"},
        {"{0}", 123456789012345.0, "123456789012345"},
        {"{0}", 0.00001, "1E-05"},
        {"{0}", 0.0001, "0.0001"},
        {"{0}", 2.0 / 3, "0.666666666666667"},
        {"{0}", 2.0f / 3, "0.6666667"},
        {"{0:F1}", NAN, "NaN"},
        {"{0:N0}", -INFINITY, "-Infinity"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(engine::FormatInvariant(c.pattern, {c.value}), c.text) << c.pattern;
}

TEST(Format, SubstitutesAndAlignsArgumentsOfEveryType) {
    // Doubled braces stand for single ones, so {{{2}}} is a brace, argument 2 and a brace.
    EXPECT_EQ(Format("{1} of {0}, {{{2}}}", 3, "tanks", true), "tanks of 3, {True}");
    EXPECT_EQ(Format("{0:0}:{1:00}", 5, 7), "5:07");
    // Without arguments the text is not read as a pattern, so these braces stay as they are.
    EXPECT_EQ(Format("{\"error\": {}}"), "{\"error\": {}}");
    // Widths count characters and not bytes: Жук is six bytes in UTF-8 but gets two spaces to
    // reach 5. A negative width aligns to the left, and 12345 is not cut to fit 3.
    EXPECT_EQ(Format("[{0,5}|{0,-5}|{1,3}]", "Жук", 12345), "[  Жук|Жук  |12345]");
    // 7 is no member of Currency, so its number is written.
    EXPECT_EQ(Format("{0} {1}", Currency::Gold, static_cast<Currency>(7)), "Gold 7");
    EXPECT_EQ(Format("{0} {1} {2}", engine::Value(2.5), engine::Value("x"), engine::Value(false)),
              "2.5 x False");
}

TEST(Format, LogsWrongPatternsAndGivesAnEmptyText) {
    // The argument is a double, which is why {0:D2}, valid for integers, is refused here.
    for (const char* pattern : {"{1}", "{", "}", "{0", "{x}", "{-1}", "{0:Q}", "{0 }", "{0,}", "{0:D2}",
                                "{9999999999}", "{0,-2147483648}", "a{0:0a0}"}) {
        // A new recorder for each pattern keeps the lines of earlier ones from satisfying the
        // check.
        const engine::LogRecorder log;
        EXPECT_EQ(Format(pattern, 1.5), "") << pattern;
        EXPECT_THAT(log.Text(), testing::HasSubstr(pattern));
    }

    const FormatArg one[] = {1};
    EXPECT_THROW(engine::FormatOrThrow(Culture::Invariant(), "{1}", one), engine::Error);
}

TEST(Format, FollowsTheCulture) {
    EXPECT_EQ(Format(In("en-US"), "{0:N0} {1}", {1234567, 0.5}), "1,234,567 0.5");
    EXPECT_EQ(Format(In("ru-RU"), "{0:N0} {1}", {1234567, 0.5}), "1\u00a0234\u00a0567 0,5");
    // Groups three digits at the end and pairs before them.
    EXPECT_EQ(Format(In("hi-IN"), "{0:N0}", {12345678}), "1,23,45,678");
    EXPECT_EQ(Format(In("de"), "{0:N1}", {-1234.5}), "-1.234,5");
    EXPECT_EQ(Format(In("en-US"), "{0:C} {1:C}", {4.99, -1000}), "$4.99 -$1,000.00");
    EXPECT_EQ(Format(In("ja-JP"), "{0:C}", {1500}), "￥1,500");
}

TEST(Format, WritesMoneyLikeACountryThatUsesIt) {
    EXPECT_EQ(engine::FormatMoney(4.99, "USD"), "$4.99");
    EXPECT_EQ(engine::FormatMoney(4.99, "usd"), "$4.99");
    // The layout follows the currency and not the device: a decimal comma, no-break spaces and the
    // sign at the end.
    EXPECT_EQ(engine::FormatMoney(1499, "RUB"), "1\u00a0499,00\u00a0₽");
    // An unknown code is put in capitals after a number in the device's culture, so the expected
    // text has to be built with that culture too.
    EXPECT_EQ(engine::FormatMoney(4.99, "xyz"), Format(Culture::Device(), "{0:0.00}", {4.99}) + " XYZ");
}
