// Composite formatting: "{0} of {1:D2}". Format strings also come from translators and content, so they are
// parsed at run time; an invalid one logs an error and yields an empty string.
#pragma once

#include <concepts>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/base/Enum.h"

namespace engine {

class Culture;
class Value;

/// One format argument. It only borrows strings, so construct it in the call.
class FormatArg {
public:
    enum class Kind { Bool, Int, Unsigned, Float, Double, Text };

    FormatArg(bool value) : kind(Kind::Bool), integer(value) {}
    template <class T>
        requires std::is_integral_v<T>
    FormatArg(T value)
        : kind(std::is_signed_v<T> ? Kind::Int : Kind::Unsigned), integer(static_cast<long long>(value)) {}
    FormatArg(float value) : kind(Kind::Float), real(value) {}
    FormatArg(double value) : kind(Kind::Double), real(value) {}
    FormatArg(std::string_view value) : kind(Kind::Text), text(value) {}
    FormatArg(const std::string& value) : kind(Kind::Text), text(value) {}
    FormatArg(const char* value) : kind(Kind::Text), text(value ? value : "") {}
    /// Lists, tables and objects format as an empty string.
    FormatArg(const std::same_as<Value> auto& value) : FormatArg(From(value)) {}
    template <NamedEnum E>
    FormatArg(E value) : FormatArg(NameOf(value)) {
        if (text.empty()) *this = FormatArg(static_cast<int>(value));
    }

    Kind kind;
    long long integer = 0;
    double real = 0;
    std::string_view text;

private:
    static FormatArg From(const Value& value);
};

/// Substitutes the arguments: {index[,width][:format]}, with {{ and }} for braces. Numbers follow the culture
/// and take the formats "D2", "N0", "F1", "P0", "X8", "C" (the culture's currency), or a custom pattern like
/// "0.00", "#,##0", "00" or "0%". Without a format, floating-point numbers show at most 15 digits (7 for
/// float).
std::string Format(const Culture& culture, std::string_view pattern, std::initializer_list<FormatArg> args);
std::string Format(const Culture& culture, std::string_view pattern, std::span<const FormatArg> args);
/// Throws on an invalid pattern instead, for callers that can report where it came from.
std::string FormatOrThrow(const Culture& culture, std::string_view pattern, std::span<const FormatArg> args);

/// Formats an amount of a currency ("USD", case-insensitive) like a country that uses it; falls back to
/// appending the code.
std::string FormatMoney(double amount, std::string_view isoCode);

/// Formats in the invariant culture, for machine-readable text and logs. Without arguments the pattern is
/// returned unchanged, since it may be an error message with braces of its own.
std::string FormatInvariant(std::string_view pattern, std::initializer_list<FormatArg> args);
template <class... Args>
std::string Format(std::string_view pattern, const Args&... args) {
    if constexpr (sizeof...(Args) == 0)
        return std::string(pattern);
    else
        return FormatInvariant(pattern, {FormatArg(args)...});
}

}  // namespace engine
