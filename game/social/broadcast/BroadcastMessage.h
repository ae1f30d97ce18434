/*
 * Wraps a JSON object together with a uid that serves as its identity, and reads typed values out
 * of it. The reads share Convert, which treats text apart and leaves other types to the general
 * conversion. A single value falls back to its default, while a list or table is returned whole or
 * not at all.
 */
#pragma once

#include <map>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/base/Value.h"
#include "game/util/Conversion.h"

namespace VQ::Broadcast {

/// A JSON object from one player to many. Messages are equal when their uids are.
///
/// The typed reads take bool, int, std::int64_t, double or std::string. What is missing or can't be converted is logged and
/// gives the default.
class BroadcastMessage {
public:
    /// An empty uid is replaced by a new GUID.
    explicit BroadcastMessage(engine::Value payload, std::string uid = {});

    const engine::Value& Payload() const { return payload; }
    const std::string& UId() const { return uid; }
    bool operator==(const BroadcastMessage& other) const { return uid == other.uid; }
    std::string ToString() const;

    bool HasKey(std::string_view key) const { return payload.Has(key); }
    template <class T>
    bool HasKeyWithValue(std::string_view key, const T& value) const {
        // A value that can't be converted gives an empty optional, which equals no value. Unlike
        // GetValue, this logs nothing.
        return HasKey(key) && Convert<T>(payload[key]) == value;
    }

    template <class T>
    T GetValue(std::string_view key) const {
        const std::optional<T> value = HasKey(key) ? Convert<T>(payload[key]) : std::nullopt;
        if (!value) LogFailure(key, TypeName<T>());
        return value.value_or(T{});
    }

    template <class T>
    std::optional<std::vector<T>> GetList(std::string_view key) const {
        std::vector<T> list;
        for (const engine::Value& item : payload[key].Items()) {
            if (const std::optional<T> value = Convert<T>(item)) list.push_back(*value);
        }
        // Items that can't be converted were left out above, so a difference in size means a
        // failure: three items with one bad one give 2 against 3. An empty list passes with 0
        // against 0.
        if (payload[key].IsList() && list.size() == payload[key].Size()) return list;
        LogFailure(key, "List of " + TypeName<T>());
        return {};
    }

    template <class K, class V>
    std::optional<std::map<K, V>> GetDict(std::string_view key) const {
        std::map<K, V> dict;
        for (const auto& [name, item] : payload[key].Members()) {
            const std::optional<K> converted = Convert<K>(name);
            if (const std::optional<V> value = Convert<V>(item); converted && value)
                dict[*converted] = *value;
        }
        // Two names that convert to the same key leave the dict smaller than the table, which
        // counts as a failure too.
        if (payload[key].IsTable() && dict.size() == payload[key].Size()) return dict;
        LogFailure(key, "Dict with KeyValuePair with Key " + TypeName<K>() + " and Value " + TypeName<V>());
        return {};
    }

private:
    template <class T>
    static std::optional<T> Convert(const engine::Value& value) {
        // A list or table is refused rather than read as text; values of other kinds go through
        // ToText.
        if constexpr (std::is_same_v<T, std::string>)
            return value.IsList() || value.IsTable() ? std::nullopt : std::optional(ToText(value));
        else
            return ConvertTo<T>(value);
    }
    template <class T>
    static std::string TypeName() {
        // This test has to come first, because bool is an integral type too and would be reported
        // as int.
        if (std::is_same_v<T, bool>) return "bool";
        return std::is_integral_v<T> ? "int" : std::is_floating_point_v<T> ? "double" : "string";
    }
    void LogFailure(std::string_view key, const std::string& type) const;

    engine::Value payload;
    std::string uid;
};

}  // namespace VQ::Broadcast
