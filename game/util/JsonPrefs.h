#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Value.h"
#include "game/model/Price.h"

/// Reads typed values from JSON by paths such as "rateGame/price" or "response/0"; "/" alone is the value itself. A
/// missing or inconvertible value gives the caller's default. The tree is shared and never modified.
class JsonPrefs {
public:
    /// An empty reader, which returns only defaults.
    JsonPrefs() = default;
    /// Invalid JSON logs an error and gives an empty reader.
    explicit JsonPrefs(std::string_view json);
    explicit JsonPrefs(std::same_as<engine::Value> auto tree) : tree(tree), root(std::move(tree)) {}

    // --- Groups: what all paths start from
    /// Makes paths relative to that group, which need not exist.
    void BeginGroup(std::string_view path);
    /// Goes one key up: after BeginGroup("a/b") the group is "a".
    void EndGroup();
    /// The last key of its path; empty when no group is open.
    std::string Group() const { return prefix.empty() ? "" : prefix.back(); }
    /// The keys in the group that hold lists or tables, and those that hold other values.
    std::vector<std::string> ChildGroups() const;
    std::vector<std::string> ChildKeys() const;

    // --- Values
    /// True for a null value too.
    bool Contains(std::string_view path) const;
    /// The raw value, including null.
    engine::Value Value(std::string_view path, const engine::Value& fallback = {}) const;
    /// Numeric strings are accepted; null reads as false, 0 or an empty string.
    bool ValueBool(std::string_view path, bool fallback = false) const;
    std::int32_t ValueInt(std::string_view path, std::int32_t fallback = 0) const;
    std::int64_t ValueLong(std::string_view path, std::int64_t fallback = 0) const;
    float ValueFloat(std::string_view path, float fallback = 0) const;
    /// Falls back to parsing with a decimal comma.
    double ValueDouble(std::string_view path, double fallback = 0) const;
    std::string ValueString(std::string_view path, std::string_view fallback = {}) const;
    /// The list or table at that path, shared rather than copied.
    engine::Value ValueObjectList(std::string_view path,
                                  const engine::Value& fallback = engine::Value::List()) const;
    engine::Value ValueObjectDict(std::string_view path,
                                  const engine::Value& fallback = engine::Value::Table()) const;
    /// Parses {"currency": "Gold", "value": 30}; empty when missing, throws for an unknown currency.
    std::optional<VQ::Price> ValuePrice(std::string_view path) const;

    // --- The whole tree, whatever group is open
    /// Null when the value is not a table.
    engine::Value GetDataAsDictionary() const { return tree.IsTable() ? tree : engine::Value(); }
    std::string ToString() const;

private:
    const engine::Value* Find(std::string_view path) const;
    std::vector<std::string> Children(bool containers) const;
    template <class T>
    T Read(std::string_view path, T fallback) const;
    void FindRoot();

    engine::Value tree, root;         // root is the group's value
    std::vector<std::string> prefix;  // the path to the current group
};
