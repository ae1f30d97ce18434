// Typed reads from JSON tables, and helpers for lists and maps.
#pragma once

#include <concepts>
#include <cstddef>
#include <iterator>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "engine/base/TypeKey.h"
#include "game/util/Conversion.h"

namespace CollectionExtensions {

void ReportMissing(std::string_view key);
void ReportWrongKind(std::string_view key, const engine::Value& value, std::string_view expected);

/// Reads table[key] into `output`, which is unchanged when the key is missing or not convertible. With `necessary` that
/// logs an error, except for enumerations. T is a ConvertTo type, an enumeration, a std::string, or a Value; a
/// non-empty Value accepts only values of its own kind.
template <class T>
bool Extract(const engine::Value& table, std::string_view key, T& output, bool necessary = true) {
    const engine::Value& value = table[key];
    if (value.IsNone() && !table.Has(key)) {
        if (necessary) ReportMissing(key);
        return false;
    }
    if constexpr (engine::NamedEnum<T>) {
        const auto named = ConvertToEnum<T>(value);
        if (named) output = *named;
        return named.has_value();
    } else if constexpr (std::same_as<T, std::string>) {
        output = ToText(value);
        return true;
    } else if constexpr (std::same_as<T, engine::Value>) {
        if (output.IsNone() || value.IsNone() || value.GetKind() == output.GetKind()) {
            output = value;
            return true;
        }
        if (necessary) ReportWrongKind(key, value, engine::NameOf(output.GetKind()));
        return false;
    } else {
        const auto converted = ConvertTo<T>(value);
        if (converted) output = *converted;
        if (!converted && necessary) ReportWrongKind(key, value, engine::TypeKey::Of<T>().Name());
        return converted.has_value();
    }
}

/// The same without reporting missing keys.
template <class T>
T ExtractOrDefault(const engine::Value& table, std::string_view key, T defaultValue = {}) {
    Extract(table, key, defaultValue, false);
    return defaultValue;
}
inline std::string ExtractOrDefault(const engine::Value& table, std::string_view key,
                                    const char* defaultValue) {
    return ExtractOrDefault(table, key, std::string(defaultValue));
}

/// The tables in a list; other items are logged with the list's name and skipped.
std::vector<engine::Value> TablesIn(const engine::Value& list, std::string_view name);

/// For standard maps; a default value when the key is missing.
template <class Map>
typename Map::mapped_type GetValueOrDefault(const Map& map, const typename Map::key_type& key) {
    const auto found = map.find(key);
    return found == map.end() ? typename Map::mapped_type() : found->second;
}

inline std::string ToJsonString(const engine::Value& value) {
    return engine::WriteJson(value);
}

/// Reads a string from another player's bytes (a 4-byte big-endian length, then UTF-8) and advances the
/// index. Throws when the bytes are invalid.
std::string StringFromRealtimeBytes(std::span<const std::byte> bytes, std::size_t& index);

/// A uniformly random item; the list must not be empty.
template <class List>
auto& GetRandomItem(List&& list) {
    return list[static_cast<std::size_t>(engine::Random::Shared().Int(0, static_cast<int>(std::size(list))))];
}
/// A default value when there is none.
template <class List>
auto GetRandomItemOrDefault(const List& list) {
    using Item = std::remove_cvref_t<decltype(list[0])>;
    return std::empty(list) ? Item() : Item(GetRandomItem(list));
}
template <class List>
int GetRandomItemIndex(const List& list) {
    return engine::Random::Shared().Int(0, static_cast<int>(std::size(list)));
}

}  // namespace CollectionExtensions

namespace ListExtensions {

/// Appends that many copies.
template <class List>
void AddFill(List& list, std::size_t count, const typename List::value_type& value) {
    list.insert(list.end(), count, value);
}
/// Removes the item in O(1) by swapping it with the last one.
template <class List>
void EraseSwap(List& list, std::size_t index) {
    if (index + 1 < list.size()) list[index] = std::move(list.back());
    list.pop_back();
}
template <class List>
void Shuffle(List& list) {
    const int count = static_cast<int>(std::size(list));
    for (int i = 0; i < count; ++i) {
        using std::swap;
        swap(list[static_cast<std::size_t>(i)],
             list[static_cast<std::size_t>(engine::Random::Shared().Int(i, count))]);
    }
}

}  // namespace ListExtensions

namespace DictionaryExtensions {

/// The first key that has this value; a default one when none has.
template <class Map, class Value>
auto GetKeyByValue(const Map& map, const Value& value) {
    for (const auto& [key, known] : map) {
        if (known == value) return std::remove_cvref_t<decltype(key)>(key);
    }
    return std::remove_cvref_t<decltype(std::begin(map)->first)>();
}

}  // namespace DictionaryExtensions

/// Like the standard algorithms, but an empty list gives a default value.
namespace SafeLinq {

template <class List>
auto Max(const List& list) {
    const auto found = std::max_element(std::begin(list), std::end(list));
    return found == std::end(list) ? std::iter_value_t<decltype(found)>() : *found;
}
template <class List>
auto Min(const List& list) {
    const auto found = std::min_element(std::begin(list), std::end(list));
    return found == std::end(list) ? std::iter_value_t<decltype(found)>() : *found;
}

}  // namespace SafeLinq
