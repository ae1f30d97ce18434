#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Value.h"
#include "game/model/Price.h"

/// Reads typed values from JSON by paths such as "rateGame/price" or "response/0"; "/" alone is the value itself.
/// What is missing, or can't be read as the wanted type, gives the caller's default. It never changes the tree, which
/// it shares with whoever else holds it.
class JsonPrefs {
public:
    /// Reads nothing but defaults.
    JsonPrefs() = default;
    /// A text that is no JSON is reported and leaves nothing but defaults.
    explicit JsonPrefs(std::string_view json);
    explicit JsonPrefs(std::same_as<engine::Value> auto tree) : tree(tree), root(std::move(tree)) {}

    // --- Groups: what all paths start from
    /// Goes on from there, which may be nowhere.
    void BeginGroup(std::string_view path);
    /// Goes one key up: after BeginGroup("a/b") the group is "a".
    void EndGroup();
    /// The last key of its path; empty when no group is open.
    std::string Group() const { return prefix.empty() ? "" : prefix.back(); }
    /// The keys of lists and tables in the group, and those of all else.
    std::vector<std::string> ChildGroups() const;
    std::vector<std::string> ChildKeys() const;

    // --- Values
    /// Also when it is null.
    bool Contains(std::string_view path) const;
    /// As it stands there, null too.
    engine::Value Value(std::string_view path, const engine::Value& fallback = {}) const;
    /// Numbers are also read from texts; null is false, 0 or an empty text.
    bool ValueBool(std::string_view path, bool fallback = false) const;
    std::int32_t ValueInt(std::string_view path, std::int32_t fallback = 0) const;
    std::int64_t ValueLong(std::string_view path, std::int64_t fallback = 0) const;
    float ValueFloat(std::string_view path, float fallback = 0) const;
    /// Takes a decimal comma too where a text is no number otherwise.
    double ValueDouble(std::string_view path, double fallback = 0) const;
    std::string ValueString(std::string_view path, std::string_view fallback = {}) const;
    /// The list or table that stands there, shared.
    engine::Value ValueObjectList(std::string_view path,
                                  const engine::Value& fallback = engine::Value::List()) const;
    engine::Value ValueObjectDict(std::string_view path,
                                  const engine::Value& fallback = engine::Value::Table()) const;
    /// From {"currency": "Gold", "value": 30}; none when that isn't there, throws for an unknown currency.
    std::optional<VQ::Price> ValuePrice(std::string_view path) const;

    // --- The whole tree, whatever group is open
    /// None when it is no table.
    engine::Value GetDataAsDictionary() const { return tree.IsTable() ? tree : engine::Value(); }
    std::string ToString() const;

private:
    const engine::Value* Find(std::string_view path) const;
    std::vector<std::string> Children(bool containers) const;
    template <class T>
    T Read(std::string_view path, T fallback) const;
    void FindRoot();

    engine::Value tree, root;         // root is the group's value
    std::vector<std::string> prefix;  // the keys that lead to it
};
