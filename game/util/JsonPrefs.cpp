/*
 * Reads values from a parsed JSON tree by slash-separated paths. BeginGroup and EndGroup maintain
 * a stack of keys, and FindRoot turns it into the value that later paths start from. The typed
 * readers go through Find and Walk, which return a null pointer for a missing value, and then
 * apply their own fallback and conversion.
 */
#include "game/util/JsonPrefs.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "game/util/Conversion.h"

using namespace engine;

namespace {

bool IsContainer(const engine::Value& value) {
    return value.IsList() || value.IsTable();
}

/// Cuts the first key off the path; empty at its end.
std::string_view TakeKey(std::string_view& path) {
    // Skips leading and repeated slashes, so "/a//b" gives "a", "b" and then the empty key. The
    // minimum covers a path with nothing but slashes left, where the search finds no position.
    path.remove_prefix(std::min(path.find_first_not_of('/'), path.size()));
    const std::string_view key = path.substr(0, path.find('/'));
    path.remove_prefix(key.size());
    return key;
}

// Follows the path through tables by key and through lists by index, as in "items/0/name". The
// result points into `from`, or is `from` itself when the path holds no keys.
const engine::Value* Walk(const engine::Value& from, std::string_view path) {
    const engine::Value* at = &from;
    for (std::string_view key = TakeKey(path); !key.empty(); key = TakeKey(path)) {
        if (at->IsTable()) {
            const engine::Value& next = (*at)[key];
            // A key that is present with a null value counts as found, so Has must tell it from a
            // missing one.
            if (next.IsNone() && !at->Has(key)) return nullptr;
            at = &next;
        } else {
            // Plain values have no children, so a path that continues below one ends here as not
            // found.
            const auto index = at->IsList() ? ParseInteger(key) : std::nullopt;
            if (!index || *index < 0 || *index >= static_cast<std::int64_t>(at->Size())) return nullptr;
            at = &(*at)[static_cast<std::size_t>(*index)];
        }
    }
    return at;
}

bool IsGood(std::string_view path) {
    if (path.empty()) LogError("JsonPrefs: Can't read empty or null key!");
    return !path.empty();
}

}  // namespace

JsonPrefs::JsonPrefs(std::string_view json) {
    try {
        // When parsing throws, both stay empty and reads return their fallbacks.
        tree = root = ParseJson(json);
    } catch (const Error& error) {
        LogError("JsonPrefs: Can't deserialize JSON data, error: {0}", error.what());
    }
    // Don't log the text: server responses contain the session token.
    if (tree.IsNone()) LogWarning("JsonPrefs: Deserialized data is null, {0} bytes", json.size());
}

void JsonPrefs::BeginGroup(std::string_view path) {
    if (!IsGood(path)) return;
    // Each key is pushed separately and EndGroup removes one, so BeginGroup("a/b") takes two
    // EndGroup calls to undo.
    for (std::string_view key = TakeKey(path); !key.empty(); key = TakeKey(path))
        prefix.emplace_back(key);
    FindRoot();
}
void JsonPrefs::EndGroup() {
    if (prefix.empty()) return;
    prefix.pop_back();
    FindRoot();
}
// Starts again from the whole tree, because root holds no way back to its parent. A missing group
// leaves root empty, yet its key stays on the stack, so the matching EndGroup still returns to the
// right place.
void JsonPrefs::FindRoot() {
    const engine::Value* found = &tree;
    for (std::size_t i = 0; found && i < prefix.size(); ++i)
        found = Walk(*found, prefix[i]);
    root = found ? *found : engine::Value();
}

std::vector<std::string> JsonPrefs::Children(bool containers) const {
    std::vector<std::string> keys;
    for (const auto& [key, value] : root.Members()) {
        if (IsContainer(value) == containers) keys.push_back(key);
    }
    for (std::size_t i = 0; i < root.Items().size(); ++i) {
        // List items are named by their index, which Walk parses back, so the returned keys can be
        // used as paths.
        if (IsContainer(root[i]) == containers) keys.push_back(std::to_string(i));
    }
    return keys;
}
std::vector<std::string> JsonPrefs::ChildGroups() const {
    return Children(true);
}
std::vector<std::string> JsonPrefs::ChildKeys() const {
    return Children(false);
}

const engine::Value* JsonPrefs::Find(std::string_view path) const {
    return IsGood(path) && !root.IsNone() ? Walk(root, path) : nullptr;
}

// True for an explicit null as well.
bool JsonPrefs::Contains(std::string_view path) const {
    return Find(path) != nullptr;
}
engine::Value JsonPrefs::Value(std::string_view path, const engine::Value& fallback) const {
    const engine::Value* found = Find(path);
    return found ? *found : fallback;
}

template <class T>
T JsonPrefs::Read(std::string_view path, T fallback) const {
    const engine::Value* found = Find(path);
    if (!found) return fallback;
    // A null value is read as zero or false, not as the fallback. With a fallback of 5, null gives
    // 0, while a missing key or the text "x" gives 5.
    return found->IsNone() ? T() : ConvertTo<T>(*found).value_or(fallback);
}
bool JsonPrefs::ValueBool(std::string_view path, bool fallback) const {
    return Read(path, fallback);
}
std::int32_t JsonPrefs::ValueInt(std::string_view path, std::int32_t fallback) const {
    return Read(path, fallback);
}
std::int64_t JsonPrefs::ValueLong(std::string_view path, std::int64_t fallback) const {
    return Read(path, fallback);
}
float JsonPrefs::ValueFloat(std::string_view path, float fallback) const {
    return Read(path, fallback);
}
double JsonPrefs::ValueDouble(std::string_view path, double fallback) const {
    const engine::Value value = Value(path, fallback);
    // Text that doesn't parse as it stands gets a second try with decimal commas turned into
    // points, so a refused "0,5" is read as "0.5".
    if (value.IsText() && !ConvertTo<double>(value))
        return ConvertTo<double>(ReplaceAll(value.ToText(), ",", ".")).value_or(fallback);
    return value.IsNone() ? 0 : ConvertTo<double>(value).value_or(fallback);
}

std::string JsonPrefs::ValueString(std::string_view path, std::string_view fallback) const {
    const engine::Value* found = Find(path);
    // An explicit null gives an empty string; the fallback is for missing values.
    return found ? ToText(*found) : std::string(fallback);
}

engine::Value JsonPrefs::ValueObjectList(std::string_view path, const engine::Value& fallback) const {
    const engine::Value* found = Find(path);
    // A value of another kind is treated like a missing one.
    return found && found->IsList() ? *found : fallback;
}
engine::Value JsonPrefs::ValueObjectDict(std::string_view path, const engine::Value& fallback) const {
    const engine::Value* found = Find(path);
    return found && found->IsTable() ? *found : fallback;
}

std::optional<VQ::Price> JsonPrefs::ValuePrice(std::string_view path) const {
    const JsonPrefs price(ValueObjectDict(path));
    const std::string currency = price.ValueString("currency");
    // No currency means no price, whereas an unknown currency name throws, so callers must expect
    // both outcomes.
    if (currency.empty()) return std::nullopt;
    const auto known = ParseEnum<VQ::PriceCurrency>(currency);
    if (!known) throw Error("there is no currency " + currency);
    return VQ::Price(price.ValueInt("value"), *known);
}

std::string JsonPrefs::ToString() const {
    // Writes the whole tree, whichever group is open.
    return WriteJson(tree);
}
