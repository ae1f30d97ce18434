// The bindings of one controller: the game's defaults, or the player's once remapped.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/InputSettings.h"

namespace engine {

class ControllerMap : public Object {
public:
    explicit ControllerMap(const InputMapInfo& info) : info(info) {}

    ControllerKind Controller() const { return info.controller; }
    int Category() const { return info.category; }
    int Layout() const { return info.layout; }
    bool IsAssignable() const { return info.assignable; }
    /// A disabled map does not contribute to its actions.
    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool on) { enabled = on; }

    /// In the order in which they were made.
    std::span<const InputBinding> Bindings() const { return info.bindings; }
    /// Changes a binding; false when none has that id.
    bool Replace(int bindingId, int actionId, AxisDirection direction, Key key,
                 KeyModifiers modifiers = KeyModifiers::None);
    /// Appends a binding to a key and returns its id.
    int Create(int actionId, AxisDirection direction, Key key, KeyModifiers modifiers = KeyModifiers::None);
    void Clear() { info.bindings.clear(); }

    /// For storing what the player chose. Only keyboard maps are assignable, so only keys are kept.
    std::string ToText() const;
    /// Throws when the text is damaged.
    static InputMapInfo FromText(std::string_view text);

private:
    InputMapInfo info;
    bool enabled = true;
};

}  // namespace engine
