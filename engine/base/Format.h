// Composite texts: "{0} of {1:D2}". Patterns come from translators and content too, so they are read at run
// time, and a wrong one gives a logged error and an empty text, never a crash.
#pragma once

#include <initializer_list>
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
    template <NamedEnum E>
    FormatArg(E value) : FormatArg(NameOf(value)) {
        if (text.empty()) *this = FormatArg(static_cast<int>(value));
    }

    Kind kind;
    long long integer = 0;
    double real = 0;
    std::string_view text;
};

/// Puts the arguments into the pattern: {index[,width][:form]} with the forms of numbers ("D2", "N0", "F1",
/// "C", "P0", "X", "0.00", "#,##0", "00"), {{ and }} for braces. Numbers follow the culture.
std::string Format(const Culture& culture, std::string_view pattern, std::initializer_list<FormatArg> args);

/// The same in the invariant culture: what machines read, and logs.
std::string FormatInvariant(std::string_view pattern, std::initializer_list<FormatArg> args);
template <class... Args>
std::string Format(std::string_view pattern, const Args&... args) {
    return FormatInvariant(pattern, {FormatArg(args)...});
}

}  // namespace engine
