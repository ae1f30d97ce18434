// Type conversion of JSON values. Numeric strings are parsed in the invariant culture.
#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Enum.h"
#include "engine/base/Text.h"
#include "engine/base/Value.h"

/// None when the value cannot be converted: a non-numeric string, an out-of-range number, a list, none.
/// Fractions are rounded half to even. T is bool, a 32- or 64-bit integer, float or double.
template <class T>
std::optional<T> ConvertTo(const engine::Value& value);
template <>
std::optional<bool> ConvertTo(const engine::Value& value);
template <>
std::optional<std::int32_t> ConvertTo(const engine::Value& value);
template <>
std::optional<std::uint32_t> ConvertTo(const engine::Value& value);
template <>
std::optional<std::int64_t> ConvertTo(const engine::Value& value);
template <>
std::optional<std::uint64_t> ConvertTo(const engine::Value& value);
template <>
std::optional<float> ConvertTo(const engine::Value& value);
template <>
std::optional<double> ConvertTo(const engine::Value& value);

/// Strings as they are, otherwise "True", "12", "0.5"; null gives an empty string, lists and tables their JSON.
std::string ToText(const engine::Value& value);

/// Accepts a case-insensitive name, a number, or comma-separated flag names.
template <engine::NamedEnum E>
std::optional<E> ConvertToEnum(const engine::Value& value) {
    using engine::operator|;
    const std::string names = ToText(value);
    std::optional<E> all;
    for (const std::string_view name : engine::Split(names, ',')) {
        const auto one = engine::ParseEnum<E>(engine::Trim(name));
        if (!one) return std::nullopt;
        all = all ? *all | *one : *one;
    }
    return all;
}

/// The same, but `otherwise` also for a number that has no name.
template <engine::NamedEnum E>
E ConvertToEnumOr(const engine::Value& value, E otherwise = {}) {
    const auto converted = ConvertToEnum<E>(value);
    return converted && !engine::NameOf(*converted).empty() ? *converted : otherwise;
}
