/*
 * Edits the key bindings of one map and converts them to and from JSON. ToText writes enum values
 * by name, so a stored map survives a reordering of the enums; FromText is lenient with single
 * fields but throws when the list of bindings is absent.
 */
#include "engine/input/ControllerMap.h"

#include <algorithm>

#include "engine/base/Json.h"

namespace engine {

bool ControllerMap::Replace(int bindingId, int actionId, AxisDirection direction, Key key,
                            KeyModifiers modifiers) {
    const auto found = std::ranges::find(info.bindings, bindingId, &InputBinding::id);
    if (found == info.bindings.end()) return false;
    found->actionId = actionId;
    found->direction = direction;
    found->key = key;
    found->modifiers = modifiers;
    return true;
}

int ControllerMap::Create(int actionId, AxisDirection direction, Key key, KeyModifiers modifiers) {
    // One above the highest id in use: 0, 1 and 4 give 5, and an empty map gives 0.
    int id = 0;
    for (const InputBinding& binding : info.bindings)
        id = std::max(id, binding.id + 1);
    InputBinding& made = info.bindings.emplace_back();
    made.id = id;
    // Finds the new binding by its id, which therefore has to be set first.
    Replace(id, actionId, direction, key, modifiers);
    return id;
}

std::string ControllerMap::ToText() const {
    Value bindings = Value::List();
    for (const InputBinding& binding : info.bindings)
        bindings.Add(Value::Table({{"action", binding.actionId},
                                   {"direction", NameOf(binding.direction)},
                                   {"key", NameOf(binding.key)},
                                   {"modifiers", static_cast<int>(binding.modifiers)}}));
    return WriteJson(Value::Table(
        {{"category", info.category}, {"layout", info.layout}, {"bindings", std::move(bindings)}}));
}

InputMapInfo ControllerMap::FromText(std::string_view text) {
    const Value stored = ParseJson(text, "a stored keyboard map");
    if (!stored["bindings"].IsList()) throw Error("a stored keyboard map has no bindings");
    InputMapInfo info;
    info.category = stored["category"].ToInt();
    info.layout = stored["layout"].ToInt();
    info.assignable = true;
    for (const Value& item : stored["bindings"].Items()) {
        InputBinding& binding = info.bindings.emplace_back();
        // Ids are not stored. They are numbered anew by position, so they may differ from those
        // before storing.
        binding.id = static_cast<int>(info.bindings.size()) - 1;
        binding.actionId = item["action"].ToInt(-1);
        binding.direction =
            ParseEnum<AxisDirection>(item["direction"].ToText()).value_or(AxisDirection::Positive);
        // A key name that is no longer known leaves the binding in place, but without a key.
        binding.key = ParseEnum<Key>(item["key"].ToText()).value_or(Key::None);
        // Keeps the four modifier bits: 21 becomes 5, which is Control and Shift.
        binding.modifiers = static_cast<KeyModifiers>(item["modifiers"].ToInt() & 15);
    }
    return info;
}

}  // namespace engine
