/*
 * Converts loosely typed JSON values by their kind. The integer and real specializations share
 * ToInteger and ToReal, which report failure as an empty optional instead of clamping or throwing,
 * so callers can choose their own fallback.
 */
#include "game/util/Conversion.h"

#include <cmath>
#include <limits>

#include "engine/base/Culture.h"
#include "engine/base/Format.h"
#include "engine/base/Json.h"

using namespace engine;

namespace {

// Fractional kinds are rounded first and then checked, so 2147483647.4 still fits a 32-bit signed
// integer while 2147483648.0 does not.
template <class T>
std::optional<T> ToInteger(const Value& value) {
    using Limits = std::numeric_limits<T>;
    switch (value.GetKind()) {
        case Value::Kind::Bool:
            return value.ToBool();
        case Value::Kind::Float:
        case Value::Kind::Double: {
            const double whole = Round(value.ToDouble());
            // Both ends are powers of two, or 0, which a double holds exactly; not-a-number fails too.
            const double end = 2.0 * static_cast<double>(T(1) << (Limits::digits - 1));
            // The upper end is exclusive because the largest 64-bit integers have no exact double:
            // comparing with the maximum would round it up and let 2^63 through to an overflowing
            // cast.
            if (!(whole >= static_cast<double>(Limits::min()) && whole < end)) return std::nullopt;
            return static_cast<T>(whole);
        }
        default: {
            const auto whole = value.IsText()     ? ParseInteger(value.ToText())
                               : value.IsNumber() ? std::optional(value.ToLong())
                                                  : std::nullopt;
            // Catches what fits the wider type but not T, such as -1 for an unsigned one.
            if (!whole || !std::in_range<T>(*whole)) return std::nullopt;
            return static_cast<T>(*whole);
        }
    }
}

std::optional<double> ToReal(const Value& value) {
    if (value.GetKind() == Value::Kind::Bool) return value.ToBool();
    if (value.IsNumber()) return value.ToDouble();
    return value.IsText() ? Culture::Invariant().ParseNumber(value.ToText()) : std::nullopt;
}

}  // namespace

template <>
std::optional<bool> ConvertTo(const Value& value) {
    if (value.GetKind() == Value::Kind::Bool) return value.ToBool();
    if (value.IsNumber()) return value.ToDouble() != 0;
    // Text must spell out the word: the number 1 is true, but the text "1" gives none.
    const std::string_view text = Trim(value.ToText());
    if (EqualsIgnoreCase(text, "true")) return true;
    if (EqualsIgnoreCase(text, "false")) return false;
    return std::nullopt;
}
template <>
std::optional<std::int32_t> ConvertTo(const Value& value) {
    return ToInteger<std::int32_t>(value);
}
template <>
std::optional<std::uint32_t> ConvertTo(const Value& value) {
    return ToInteger<std::uint32_t>(value);
}
template <>
std::optional<std::int64_t> ConvertTo(const Value& value) {
    return ToInteger<std::int64_t>(value);
}
template <>
std::optional<std::uint64_t> ConvertTo(const Value& value) {
    return ToInteger<std::uint64_t>(value);
}
template <>
std::optional<float> ConvertTo(const Value& value) {
    const auto real = ToReal(value);
    // Checked before narrowing, since casting a double beyond the float range is undefined. 1e39
    // and infinity give none; not-a-number passes, as its comparison is false.
    if (!real || std::abs(*real) > std::numeric_limits<float>::max()) return std::nullopt;
    return static_cast<float>(*real);
}
template <>
std::optional<double> ConvertTo(const Value& value) {
    return ToReal(value);
}

std::string ToText(const Value& value) {
    return value.IsList() || value.IsTable() ? WriteJson(value) : Format("{0}", value);
}
