// The game's input actions and their default bindings. Content holds them:
//
//     {"class": "InputSettings",
//      "actions": [{"id": 0, "name": "Fire Primary"},
//                  {"id": 1, "name": "Move Forward/Backward", "kind": "Axis",
//                   "positiveName": "Move Forward", "negativeName": "Move Backward"}],
//      "controllers": [{"tag": "touchController", "elements": ["Fire", "Move Y"]}],
//      "maps": [{"controller": "Keyboard", "assignable": true, "bindings": [
//                   {"action": "Fire Primary", "key": "Space"},
//                   {"action": "Move Forward/Backward", "key": "S", "direction": "Negative"}]},
//               {"controller": "Mouse", "bindings": [{"action": "Fire Primary", "mouse": "Left"}]},
//               {"controller": "Joystick", "bindings": [{"action": "Move Forward/Backward", "pad": "LeftY"}]},
//               {"controller": "Custom", "bindings": [{"action": "Fire Primary", "element": "Fire"}]}],
//      "ruleSets": [{"tag": "MouseInputEnable", "rules": [
//                       {"tag": "BattleInputEnable", "enabled": false, "controller": "Mouse"}]}]}
#pragma once

#include <string>
#include <vector>

#include "engine/content/Asset.h"
#include "engine/input/Devices.h"

namespace engine {

/// Touch controls write into a controller of their own, which is a Custom one.
ENGINE_ENUM(ControllerKind, Keyboard = 0, Mouse = 1, Joystick = 2, Custom = 20)
ENGINE_ENUM(ActionKind, Button, Axis)
/// The half of an axis that a key or button stands for.
ENGINE_ENUM(AxisDirection, Positive = 0, Negative = 1)

/// X and Y give the pixels that the mouse moved in this frame.
ENGINE_ENUM(MouseElement, None = 0, Left, Right, Middle, Back, Forward, X, Y, WheelUp, WheelDown)
ENGINE_ENUM(PadElement, None = 0, A, B, X, Y, Back, Guide, Start, LeftStick, RightStick, LeftShoulder,
            RightShoulder, Up, Down, Left, Right, LeftX, LeftY, RightX, RightY, LeftTrigger, RightTrigger)

struct InputAction {
    ENGINE_RECORD(InputAction)
    int id = 0;  // stable: players' saved maps refer to it
    std::string name;
    ActionKind kind = ActionKind::Button;
    std::string positiveName, negativeName;  // of an axis
    int category = 0;
    int behavior = 0;
};

/// The thresholds of a group of actions.
struct InputBehavior {
    ENGINE_RECORD(InputBehavior)
    int id = 0;
    std::string name = "Default";
    float doublePressTime = 0.3f;  // seconds between two presses that count as a double one
    float pressPoint = 0.5f;       // how far a stick or trigger must go to count as pressed

    std::string ToText() const;
    /// Restores what ToText returned; throws when the text is damaged.
    void FromText(std::string_view text);
};

/// Binds one element of a controller to an action. The map's controller decides which of the elements is read.
struct InputBinding {
    ENGINE_RECORD(InputBinding)
    std::string action;  // in content
    AxisDirection direction = AxisDirection::Positive;
    Key key = Key::None;
    KeyModifiers modifiers = KeyModifiers::None;  // must be held too
    MouseElement mouse = MouseElement::None;
    PadElement pad = PadElement::None;
    std::string element;  // of a Custom controller, by its name
    float scale = 1;      // of what it gives to an axis
    /// For a stick on an axis that the mouse moves too: `scale` is in mouse pixels per second.
    bool perSecond = false;

    int id = 0;          // in its map
    int actionId = -1;   // of `action`
    int elementId = -1;  // of `element`
};

struct InputMapInfo {
    ENGINE_RECORD(InputMapInfo)
    ControllerKind controller = ControllerKind::Keyboard;
    int category = 0, layout = 0;
    bool assignable = false;  // by the player
    std::vector<InputBinding> bindings;
};

/// Switches the maps that it covers: on while it is enabled, otherwise off.
struct MapRule {
    ENGINE_RECORD(MapRule)
    std::string tag;
    bool enabled = true;
    ControllerKind controller = ControllerKind::Keyboard;
    std::vector<int> categories;  // all when empty
};

struct MapRuleSet {
    ENGINE_RECORD(MapRuleSet)
    std::string tag;
    std::vector<MapRule> rules;
};

struct CustomControllerInfo {
    ENGINE_RECORD(CustomControllerInfo)
    std::string tag;
    std::vector<std::string> elements;  // axes and buttons; the index is the id
};

class InputSettings : public Asset {
    ENGINE_CLASS(InputSettings)
public:
    std::string playerName = "Player0";
    std::vector<InputAction> actions;
    std::vector<InputBehavior> behaviors = {InputBehavior()};
    std::vector<CustomControllerInfo> controllers;
    std::vector<InputMapInfo> maps;
    std::vector<MapRuleSet> ruleSets;

    /// Null when there is none.
    const InputAction* Action(std::string_view name) const;
    const InputAction* Action(int id) const;

    /// Numbers the bindings and finds their actions and elements; throws when there is none of that name.
    void OnLoad() override;

private:
    int ElementId(std::string_view element) const;
};

}  // namespace engine
