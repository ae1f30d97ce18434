// How numbers, money, dates and letters are written in a language and a country. What machines read is invariant;
// only what players see follows the device's culture.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/DateTime.h"

namespace engine {

/// Cultures live as long as the program.
class Culture {
public:
    /// The marks around and in a number.
    struct NumberStyle {
        std::string point = ".", group = ",", minus = "-", percent = "%";
        int lastGroup = 3, otherGroups = 3;  // digits between two marks, counted from the point
        std::string percentBefore, percentAfter = " %";
        std::string moneyBefore = "¤", moneyAfter, debtBefore = "-¤", debtAfter;
        int moneyDecimals = 2;
    };

    static const Culture& Invariant();
    /// By language and country, "ru-RU", or by language alone; null when there is no such language.
    static const Culture* Find(std::string_view name);
    /// What the operating system is set to; English as in the USA when it doesn't say.
    static const Culture& Device();
    /// The first culture of a country that pays with this currency ("USD", in any case); null when none does.
    static const Culture* ForCurrency(std::string_view isoCode);

    const std::string& Name() const { return name; }  // empty for the invariant one
    const NumberStyle& Numbers() const { return numbers; }

    std::string Upper(std::string_view text) const;
    std::string Lower(std::string_view text) const;
    /// Below 0 when a comes before b in a sorted list, 0 when they are equal there.
    int Compare(std::string_view a, std::string_view b) const;

    /// Day, month and year in digits, in the order and with the marks of the country.
    std::string ShortDate(DateTime date) const;
    /// By a pattern of d dd ddd dddd, M to MMMM, yy yyyy, H HH, h hh, m mm, s ss, fff and tt; other letters stand in
    /// quotes. An Error when the pattern is wrong.
    std::string FormatDate(DateTime date, std::string_view pattern) const;
    /// Reads what ShortDate writes, with or without a time of day after it.
    std::optional<DateTime> ParseDate(std::string_view text) const;

    /// Reads a number with these marks: white space around it, a sign, groups of any size, an exponent.
    std::optional<double> ParseNumber(std::string_view text) const;

private:
    Culture(std::string_view name, std::string_view icuName);

    std::string name, icuName;
    NumberStyle numbers;
};

}  // namespace engine
