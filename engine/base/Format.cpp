/*
 * Expands brace patterns into text, with numbers laid out by a culture's rules. FormatOrThrow
 * walks the pattern from left to right and passes an item's argument and format to Write, which
 * sends numbers on to WriteNumber. Except for hexadecimal, a finite number becomes a Decimal
 * there, so rounding, percent scaling and grouping work on decimal digits rather than binary
 * values. The order matters: shift the point for percent, then Round, then read the sign and call
 * WriteDigits, which cuts without rounding. Errors are thrown up to Format, which logs them.
 */
#include "engine/base/Format.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/base/Culture.h"
#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/base/Text.h"
#include "engine/base/Value.h"

namespace engine {
namespace {

using Style = Culture::NumberStyle;

// A number as 0.DIGITS times 10^point, without zeros at either end.
struct Decimal {
    bool isNegative = false;
    std::string digits;
    int point = 0;

    // Keeps point + decimals digits: 2.675 is "2675" with point 1, so two places keep three
    // digits, and the tie goes to the even neighbour, 2.68. WriteGeneral passes negative decimals
    // to round left of the point.
    void Round(int decimals) {
        const int keep = point + decimals;
        if (keep >= static_cast<int>(digits.size())) return;
        // keep is negative for a number far below the last place, such as 0.0001 at two places,
        // which becomes zero.
        const bool isUp = keep >= 0 && RoundsUp(static_cast<std::size_t>(keep));
        digits.resize(static_cast<std::size_t>(std::max(keep, 0)));
        if (isUp) {
            // A carry turns nines into zeros, which are not stored: 1.96 at one place keeps "19"
            // and ends as "2". If only nines were kept, a single 1 moves one place up, as 9.99
            // becomes 10.
            while (!digits.empty() && digits.back() == '9')
                digits.pop_back();
            if (digits.empty()) {
                digits = "1";
                ++point;
            } else {
                ++digits.back();
            }
        }
        while (!digits.empty() && digits.back() == '0')
            digits.pop_back();
        // The reset also clears the sign, so -0.001 at two places is written without a minus.
        if (digits.empty()) *this = {};
    }

private:
    // Rounds half to even.
    bool RoundsUp(std::size_t keep) const {
        // A 5 is a tie only if no digit follows it; this relies on trailing zeros not being
        // stored.
        if (digits[keep] != '5' || keep + 1 < digits.size()) return digits[keep] >= '5';
        // With keep 0 the digit before is an implied, even zero, so 0.5 rounds to 0.
        return keep > 0 && (digits[keep - 1] - '0') % 2 == 1;
    }
};

// Adds one to the exponent because a Decimal has its first digit behind the point, not before it.
// The sample gives "125", point 3 and a minus.
Decimal FromScientific(std::string_view text) {  // "-1.25e+02"
    Decimal number;
    if (text.starts_with('-')) {
        number.isNegative = true;
        text.remove_prefix(1);
    }
    const std::size_t exponent = text.find('e');
    for (const char c : text.substr(0, exponent)) {
        if (c != '.') number.digits += c;
    }
    while (!number.digits.empty() && number.digits.back() == '0')
        number.digits.pop_back();
    if (number.digits.empty()) return {};
    // from_chars does not accept a leading plus, so it is skipped with the e; a minus stays.
    text.remove_prefix(exponent + (text[exponent + 1] == '+' ? 2 : 1));
    std::from_chars(text.data(), text.data() + text.size(), number.point);
    ++number.point;
    return number;
}

// The shortest digits that round-trip.
Decimal ToDecimal(const FormatArg& arg) {
    char text[64];
    char* const end = text + sizeof(text);
    std::to_chars_result written{};
    switch (arg.kind) {
        case FormatArg::Kind::Float:
            // Narrowed back to float first, because the double that holds 0.1f would give
            // 0.10000000149011612 instead of 0.1.
            written = std::to_chars(text, end, static_cast<float>(arg.real), std::chars_format::scientific);
            break;
        case FormatArg::Kind::Double:
            written = std::to_chars(text, end, arg.real, std::chars_format::scientific);
            break;
        default: {
            if (arg.integer == 0) return {};
            const auto bits = static_cast<unsigned long long>(arg.integer);
            const bool isNegative = arg.kind == FormatArg::Kind::Int && arg.integer < 0;
            // Negating as unsigned also works for the smallest long long, which has no positive
            // signed counterpart.
            written = std::to_chars(text, end, isNegative ? 0 - bits : bits);
            // The length is the point, so it is taken before the zeros are stripped: 1200 becomes
            // "12" with point 4.
            const int length = static_cast<int>(written.ptr - text);
            std::string digits(text, written.ptr);
            digits.resize(digits.find_last_not_of('0') + 1);
            return {isNegative, digits, length};
        }
    }
    return FromScientific(std::string_view(text, written.ptr));
}

// The min and max digit counts of a format, and whether digits are grouped.
struct DigitCounts {
    int whole = 1, decimals = 0, maxDecimals = 0;
    bool isGrouped = false;
};

// Expects a number that is already rounded, as decimals beyond maxDecimals are just left out.
// Places outside the stored digits read as 0, so "5" with point -1 comes out as 0.05.
std::string WriteDigits(const Decimal& number, const DigitCounts& places, const Style& style) {
    const auto digit = [&](int place) {  // counted from the first one that is kept
        return place >= 0 && place < static_cast<int>(number.digits.size())
                   ? number.digits[static_cast<std::size_t>(place)]
                   : '0';
    };
    std::string out;
    const int whole = std::max(number.digits.empty() ? 0 : number.point, places.whole);
    for (int left = whole; left > 0; --left) {
        out += digit(number.point - left);
        // After this digit left - 1 more follow, and a separator belongs where that count is
        // lastGroup plus a multiple of otherGroups. With sizes 3 and 2, 1234567 becomes 12,34,567;
        // a lastGroup of 0 turns grouping off.
        const int beyond = left - 1 - style.lastGroup;
        if (places.isGrouped && style.lastGroup > 0 && left > 1 && beyond >= 0 &&
            beyond % style.otherGroups == 0)
            out += style.group;
    }
    const int present = static_cast<int>(number.digits.size()) - number.point;
    const int decimals = std::clamp(present, places.decimals, places.maxDecimals);
    if (decimals > 0) out += style.point;
    for (int i = 0; i < decimals; ++i)
        out += digit(number.point + i);
    return out;
}

std::string WriteFixed(Decimal number, int decimals, bool isGrouped, const Style& style) {
    number.Round(decimals);
    const std::string digits = WriteDigits(number, {1, decimals, decimals, isGrouped}, style);
    return number.isNegative ? style.minus + digits : digits;
}

// As many digits as the type surely holds, with an exponent when that is far from 1.
std::string WriteGeneral(Decimal number, int digits, const Style& style) {
    number.Round(digits - number.point);
    const int exponent = number.digits.empty() ? 0 : number.point - 1;
    std::string out = number.isNegative ? style.minus : "";
    // The exponent is read after rounding, since a carry can raise it. A double of 0.00001 becomes
    // 1E-05, while 0.0001 stays plain.
    if (exponent >= digits || exponent < -4) {
        number.point = 1;
        out += WriteDigits(number, {1, 0, digits}, style) + (exponent < 0 ? "E-" : "E+");
        const std::string size = std::to_string(std::abs(exponent));
        return out + (size.size() < 2 ? "0" + size : size);
    }
    return out + WriteDigits(number, {1, 0, digits + 5}, style);
}

// "0.00", "#,##0", "00", "0%", with any other text around it.
std::string WriteCustomPattern(Decimal number, std::string_view pattern, const Style& style) {
    // The digit part runs from the first to the last of these characters. A full stop in the text
    // around it counts too, so "0 pcs." is refused below.
    const std::size_t begin = pattern.find_first_of("0#.,");
    if (begin == pattern.npos) throw Error("no digits in '" + std::string(pattern) + "'");
    const std::size_t end = pattern.find_last_of("0#.,") + 1;
    const std::string_view digits = pattern.substr(begin, end - begin);
    if (digits.find_first_not_of("0#.,") != digits.npos)
        throw Error("text between the digits of '" + std::string(pattern) + "'");

    const std::size_t point = digits.find('.');
    const std::string_view whole = digits.substr(0, point);
    const std::string_view decimals = point == digits.npos ? std::string_view() : digits.substr(point + 1);
    DigitCounts places;
    // Every place from the first 0 on is required, commas aside: "#,##0" needs one digit, "0,000"
    // four.
    const std::size_t firstZero = whole.find('0');
    places.whole =
        firstZero == whole.npos
            ? 0
            : static_cast<int>(std::count_if(whole.begin() + static_cast<std::ptrdiff_t>(firstZero),
                                             whole.end(), [](char c) { return c != ','; }));
    // Places up to the last 0 are required, so "0.0#" writes one or two decimals. Without a 0,
    // npos + 1 wraps to 0.
    places.decimals = static_cast<int>(decimals.find_last_of('0') + 1);
    places.maxDecimals = static_cast<int>(decimals.size());
    places.isGrouped = whole.find(',') != whole.npos;

    std::string before(pattern.substr(0, begin)), after(pattern.substr(end));
    for (std::string* text : {&before, &after}) {
        // Each percent sign moves the point two places. The search goes on behind the inserted
        // text, which may hold a percent sign itself and would then be replaced again and again.
        for (std::size_t at = 0; (at = text->find('%', at)) != text->npos; at += style.percent.size()) {
            text->replace(at, 1, style.percent);
            if (!number.digits.empty()) number.point += 2;
        }
    }
    // Rounding comes after the scaling: 0.256 under "0%" is 25.6 first and then 26.
    number.Round(places.maxDecimals);
    return (number.isNegative ? style.minus : "") + before + WriteDigits(number, places, style) + after;
}

// Shows the bits of the argument widened to 64, so -1 gives sixteen f's. Without a requested count
// digits is -1, which adds no padding.
std::string WriteHex(const FormatArg& arg, char letter, int digits) {
    char text[20];
    std::string out(
        text, std::to_chars(text, text + sizeof(text), static_cast<unsigned long long>(arg.integer), 16).ptr);
    if (letter == 'X')
        std::ranges::transform(out, out.begin(),
                               [](char c) { return c >= 'a' ? static_cast<char>(c - 32) : c; });
    if (static_cast<int>(out.size()) < digits)
        out.insert(0, static_cast<std::size_t>(digits) - out.size(), '0');
    return out;
}

std::string WriteNumber(const FormatArg& arg, std::string_view format, const Style& style) {
    const bool isReal = arg.kind == FormatArg::Kind::Float || arg.kind == FormatArg::Kind::Double;
    if (isReal && !std::isfinite(arg.real))
        return std::isnan(arg.real) ? "NaN" : arg.real > 0 ? "Infinity" : style.minus + "Infinity";
    Decimal number = ToDecimal(arg);
    if (format.empty() || format == "G") {
        if (!isReal) return WriteFixed(number, 0, false, style);
        return WriteGeneral(number, arg.kind == FormatArg::Kind::Float ? 7 : 15, style);
    }

    const bool isLetter = (format[0] >= 'A' && format[0] <= 'Z') || (format[0] >= 'a' && format[0] <= 'z');
    int digits = -1;
    const char* end = format.data() + format.size();
    // A letter, alone or with a number of at most two characters, is a standard format; the rest
    // are custom patterns. Without a number digits stays -1, and the formats below put their own
    // default in its place.
    if (!isLetter || format.size() > 3 ||
        (format.size() > 1 && std::from_chars(format.data() + 1, end, digits).ptr != end))
        return WriteCustomPattern(number, format, style);
    const int decimals = digits < 0 ? 2 : digits;
    switch (format[0]) {
        case 'D':
        case 'd':
            if (isReal) break;
            return (number.isNegative ? style.minus : "") + WriteDigits(number, {std::max(digits, 1)}, style);
        case 'X':
        case 'x':
            if (isReal) break;
            return WriteHex(arg, format[0], digits);
        case 'F':
        case 'f':
            return WriteFixed(number, decimals, false, style);
        case 'N':
        case 'n':
            return WriteFixed(number, decimals, true, style);
        case 'P':
        case 'p': {
            if (!number.digits.empty()) number.point += 2;
            number.Round(decimals);
            return (number.isNegative ? style.minus : "") + style.percentBefore +
                   WriteDigits(number, {1, decimals, decimals, true}, style) + style.percentAfter;
        }
        case 'C':
        case 'c': {
            const int places = digits < 0 ? style.moneyDecimals : digits;
            number.Round(places);
            const std::string amount = WriteDigits(number, {1, places, places, true}, style);
            // The culture's negative strings stand in for a minus. Choosing after Round gives an
            // amount that rounds to zero the positive form.
            return number.isNegative ? style.negativeMoneyBefore + amount + style.negativeMoneyAfter
                                     : style.moneyBefore + amount + style.moneyAfter;
        }
        default:
            break;
    }
    throw Error("unknown number format '" + std::string(format) + "'");
}

std::string Write(const FormatArg& arg, std::string_view format, const Culture& culture) {
    switch (arg.kind) {
        case FormatArg::Kind::Text:
            return std::string(arg.text);
        case FormatArg::Kind::Bool:
            return arg.integer ? "True" : "False";
        default:
            return WriteNumber(arg, format, culture.Numbers());
    }
}

// Removes the number it reads from the front of text. The limit also bounds the padding a pattern
// can ask for. Spaces are not skipped, so "{0, 5}" is refused.
int TakeNumber(std::string_view& text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || number < -999 || number > 999)
        throw Error("a number is missing after '{' or ','");
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return number;
}

}  // namespace

FormatArg FormatArg::From(const Value& value) {
    switch (value.GetKind()) {
        case Value::Kind::Bool:
            return value.ToBool();
        case Value::Kind::Byte:
        case Value::Kind::Int:
        case Value::Kind::Long:
            return value.ToLong();
        case Value::Kind::Float:
            return value.ToFloat();
        case Value::Kind::Double:
            return value.ToDouble();
        default:
            return value.ToText();
    }
}

std::string FormatOrThrow(const Culture& culture, std::string_view pattern, std::span<const FormatArg> args) {
    std::string out;
    while (!pattern.empty()) {
        const std::size_t brace = std::min(pattern.find_first_of("{}"), pattern.size());
        out += pattern.substr(0, brace);
        pattern.remove_prefix(brace);
        if (pattern.empty()) break;
        if (pattern.starts_with("{{") || pattern.starts_with("}}")) {
            out += pattern[0];
            pattern.remove_prefix(2);
            continue;
        }
        const std::size_t close = pattern.find('}');
        if (pattern[0] == '}' || close == pattern.npos) throw Error("unmatched brace");
        // For "{0,6:F1}" the item is "0,6:F1", which TakeNumber cuts to ",6:F1" and then ":F1", so
        // Write gets "F1". The value 2.25 becomes 2.2 with three spaces before it.
        std::string_view item = pattern.substr(1, close - 1);
        pattern.remove_prefix(close + 1);

        const int index = TakeNumber(item);
        if (index < 0 || index >= static_cast<int>(args.size()))
            throw Error("there is no argument " + std::to_string(index));
        int width = 0;
        if (item.starts_with(',')) {
            item.remove_prefix(1);
            width = TakeNumber(item);
        }
        if (!item.empty() && item[0] != ':')
            throw Error("'" + std::string(item) + "' follows an argument index");
        const std::string text =
            Write(args[static_cast<std::size_t>(index)], item.substr(item.empty() ? 0 : 1), culture);
        // The width is compared with characters, not with the bytes of size(). A positive width
        // aligns right, a negative one left.
        const std::size_t length = CountCharacters(text), wanted = static_cast<std::size_t>(std::abs(width));
        const std::string padding(wanted > length ? wanted - length : 0, ' ');
        out += width > 0 ? padding + text : text + padding;
    }
    return out;
}

std::string Format(const Culture& culture, std::string_view pattern, std::span<const FormatArg> args) {
    try {
        return FormatOrThrow(culture, pattern, args);
    } catch (const Error& error) {
        // The pattern is passed as an argument, so its faulty braces are not parsed a second time.
        LogError("Invalid format string \"{0}\": {1}", pattern, error.what());
        return {};
    }
}
std::string Format(const Culture& culture, std::string_view pattern, std::initializer_list<FormatArg> args) {
    return Format(culture, pattern, std::span(args.begin(), args.size()));
}
std::string FormatInvariant(std::string_view pattern, std::initializer_list<FormatArg> args) {
    return Format(Culture::Invariant(), pattern, args);
}

std::string FormatMoney(double amount, std::string_view isoCode) {
    // {0:C} takes the number of decimals from the culture; the fallback has two, without grouping,
    // as in 5.00 XYZ.
    if (const Culture* culture = Culture::ForCurrency(isoCode)) return Format(*culture, "{0:C}", {amount});
    return Format(Culture::Device(), "{0:0.00} {1}", {amount, Culture::Invariant().Upper(isoCode)});
}

}  // namespace engine
