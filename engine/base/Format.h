// Composite texts: "{0} of {1:D2}". Patterns come from translators and content too, so they are read at run
// time, and a wrong one gives a logged error and an empty text, never a crash.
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

/// One argument of a composite text. It only borrows texts: build it in the call.
class FormatArg {
public:
    enum class Kind { Bool, Int, Unsigned, Float, Double, Text };

    FormatArg(bool value) : kind(Kind::Bool), integer(value) {}
    template <class T>
    requires std::is_integral_v<T> FormatArg(T value)
        : kind(std::is_signed_v<T> ? Kind::Int : Kind::Unsigned), integer(static_cast<long long>(value)) {}
    FormatArg(float value) : kind(Kind::Float), real(value) {}
    FormatArg(double value) : kind(Kind::Double), real(value) {}
    FormatArg(std::string_view value) : kind(Kind::Text), text(value) {}
    FormatArg(const std::string& value) : kind(Kind::Text), text(value) {}
    FormatArg(const char* value) : kind(Kind::Text), text(value ? value : "") {}
    /// Lists, tables and objects give an empty text.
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

/// Puts the arguments into the pattern: {index[,width][:form]}, {{ and }} for braces. Numbers follow the culture and
/// take the forms "D2", "N0", "F1", "P0", "X8", "C" (the culture's own currency), or a picture like "0.00", "#,##0",
/// "00" or "0%". Without a form a real number shows at most 15 digits (7 for float).
std::string Format(const Culture& culture, std::string_view pattern, std::initializer_list<FormatArg> args);
std::string Format(const Culture& culture, std::string_view pattern, std::span<const FormatArg> args);
/// The same, but a wrong pattern raises an Error: for callers who know better where it stands.
std::string FormatOrThrow(const Culture& culture, std::string_view pattern, std::span<const FormatArg> args);

/// An amount of a currency ("USD", in any case) as a country that uses it writes it; with the code behind it when
/// no country does.
std::string FormatMoney(double amount, std::string_view isoCode);

/// The same in the invariant culture: what machines read, and logs. Without arguments the text stays as it is: it may
/// be an error's, with braces of its own.
std::string FormatInvariant(std::string_view pattern, std::initializer_list<FormatArg> args);
template <class... Args>
std::string Format(std::string_view pattern, const Args&... args) {
    if constexpr (sizeof...(Args) == 0)
        return std::string(pattern);
    else
        return FormatInvariant(pattern, {FormatArg(args)...});
}

}  // namespace engine
