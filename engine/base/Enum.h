// Enumerations with reflected names, for wire data, content, text keys and logs.
#pragma once

#include <concepts>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace engine {

/// The names of one enumeration in the order in which they are declared.
class EnumNames {
public:
    struct Entry {
        std::string_view name;
        int value;
    };

    /// `declaration` is the text between the braces; values may be numbers, shifts, earlier names and
    /// these joined with |.
    EnumNames(std::string_view type, std::string_view declaration);

    std::string_view Type() const { return type; }
    std::span<const Entry> Entries() const { return entries; }
    /// The first name with this value, or an empty string.
    std::string_view Name(int value) const;
    std::optional<int> Value(std::string_view name, bool ignoreCase) const;

private:
    std::string_view type;
    std::vector<Entry> entries;
};

/// Declares `enum class Type : int` with names, in a namespace or in a class:
///     ENGINE_ENUM(PriceCurrency, Silver = 0, Gold = 1)
///     ENGINE_NESTED_ENUM(EventTargetType, ToNoone, Local, ToAll)
#define ENGINE_ENUM(Type, ...) ENGINE_ENUM_WITH(inline, Type, __VA_ARGS__)
#define ENGINE_NESTED_ENUM(Type, ...) ENGINE_ENUM_WITH(friend, Type, __VA_ARGS__)
#define ENGINE_ENUM_WITH(linkage, Type, ...)                         \
    enum class Type : int { __VA_ARGS__ };                           \
    linkage const ::engine::EnumNames& NamesOf(Type) {               \
        static const ::engine::EnumNames names(#Type, #__VA_ARGS__); \
        return names;                                                \
    }

template <class E>
concept NamedEnum = requires(E value) {
    { NamesOf(value) } -> std::same_as<const EnumNames&>;
};

/// The declared name, or an empty string for a value without one.
template <NamedEnum E>
std::string_view NameOf(E value) {
    return NamesOf(value).Name(static_cast<int>(value));
}

/// The value with that name. A decimal number is read as the value itself.
template <NamedEnum E>
std::optional<E> ParseEnum(std::string_view name, bool ignoreCase = true) {
    const auto value = NamesOf(E()).Value(name, ignoreCase);
    if (!value) return std::nullopt;
    return static_cast<E>(*value);
}

/// Flag sets: whether `set` contains all of `flags`, followed by union, intersection and complement.
template <NamedEnum E>
constexpr bool Has(E set, E flags) {
    return (static_cast<int>(set) & static_cast<int>(flags)) == static_cast<int>(flags);
}
template <NamedEnum E>
constexpr E operator|(E a, E b) {
    return static_cast<E>(static_cast<int>(a) | static_cast<int>(b));
}
template <NamedEnum E>
constexpr E operator&(E a, E b) {
    return static_cast<E>(static_cast<int>(a) & static_cast<int>(b));
}
template <NamedEnum E>
constexpr E operator~(E a) {
    return static_cast<E>(~static_cast<int>(a));
}

}  // namespace engine
