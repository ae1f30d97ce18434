// Locale-specific formatting of numbers, money, dates and letter case. Machine-readable text uses the
// invariant culture; only what players see follows the device's.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/DateTime.h"

namespace engine {

/// Cultures live as long as the program.
class Culture {
public:
    /// Separators and affixes of numbers.
    struct NumberStyle {
        std::string point = ".", group = ",", minus = "-", percent = "%";
        int lastGroup = 3, otherGroups = 3;  // digits per group, counted from the decimal point
        std::string percentBefore, percentAfter = " %";
        std::string moneyBefore = "¤", moneyAfter, negativeMoneyBefore = "-¤", negativeMoneyAfter;
        int moneyDecimals = 2;
    };

    static const Culture& Invariant();
    /// By language and country, "ru-RU", or by language alone; null when there is no such language.
    static const Culture* Find(std::string_view name);
    /// The operating system's culture; en-US when it has none.
    static const Culture& Device();
    /// The first culture of a country that pays with this currency ("USD", in any case); null when none does.
    static const Culture* ForCurrency(std::string_view isoCode);

    const std::string& Name() const { return name; }  // empty for the invariant one
    const NumberStyle& Numbers() const { return numbers; }

    std::string Upper(std::string_view text) const;
    std::string Lower(std::string_view text) const;
    /// Collation order: negative when a sorts before b, 0 when they are equivalent.
    int Compare(std::string_view a, std::string_view b) const;

    /// The country's numeric date format.
    std::string ShortDate(DateTime date) const;
    /// By a pattern of d dd ddd dddd, M to MMMM, yy yyyy, H HH, h hh, m mm, s ss, fff and tt; other letters stand in
    /// quotes. Throws when the pattern is wrong.
    std::string FormatDate(DateTime date, std::string_view pattern) const;
    /// Reads what ShortDate writes, with or without a time of day after it.
    std::optional<DateTime> ParseDate(std::string_view text) const;

    /// Parses a number with this culture's separators; allows surrounding white space, a sign, any grouping
    /// and an exponent.
    std::optional<double> ParseNumber(std::string_view text) const;

private:
    Culture(std::string_view name, std::string_view icuName);

    std::string name, icuName;
    NumberStyle numbers;
};

}  // namespace engine
