// The local player's input, as named actions.
//
//     inline const ActionName FIRE_PRIMARY("Fire Primary");
//     if (InputPlayer::Get().WentDown(FIRE_PRIMARY)) Fire();
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/ControllerMap.h"
#include "engine/scene/Component.h"

namespace engine {

/// An action's name with its cached index, so that queries need no lookup.
class ActionName {
public:
    ActionName() = default;
    explicit ActionName(std::string_view name) : name(name) {}
    const std::string& Text() const { return name; }

private:
    friend class InputPlayer;
    std::string name;
    mutable int settings = 0;  // the settings version for which `index` is valid
    mutable int index = -1;
};

void ReadField(const Value& stored, ActionName& field, FieldReader& reader);
Value WriteField(const ActionName& field);

/// A virtual controller, whose elements are written by code: the touch controls on the screen.
class CustomController : public Object {
public:
    explicit CustomController(const CustomControllerInfo& info) : info(info), values(info.elements.size()) {}
    ControllerKind Kind() const { return ControllerKind::Custom; }
    const std::string& Tag() const { return info.tag; }

    /// The id of the element with that name; -1 when there is none.
    int Element(std::string_view name) const;
    /// Takes effect at the next update and holds until it is written again. Unknown ids are ignored.
    void SetAxis(int element, float value);
    void SetButton(int element, bool held) { SetAxis(element, held ? 1.0f : 0.0f); }
    float Axis(int element) const;

private:
    const CustomControllerInfo info;
    std::vector<float> values;
};

/// Actions are updated between the frame's Input and Messages stages and hold for the whole frame. Unknown
/// names are never pressed and rest at 0. During text entry all keys go to the text, including those that end
/// it.
class InputPlayer : public Object {
public:
    static InputPlayer& Get();

    /// Replaces the settings, and all maps by their default ones.
    void Use(std::shared_ptr<const InputSettings> settings);
    /// Whether there are settings.
    bool IsReady() const { return settings != nullptr; }
    const InputSettings& Settings() const { return *settings; }

    // --- This frame
    bool IsHeld(const ActionName& action) const { return State(action).held; }
    bool WentDown(const ActionName& action) const { return State(action).wentDown; }
    bool WentUp(const ActionName& action) const { return State(action).wentUp; }
    /// The second press of a double press.
    bool WentDownTwice(const ActionName& action) const { return State(action).wentDownTwice; }
    /// -1..1 from keys, sticks and touch controls; a mouse gives what it moved, which may be more.
    float Axis(const ActionName& action) const { return State(action).value; }

    /// The first key that the player has for it now; None when he has none.
    Key KeyFor(const ActionName& action, AxisDirection direction = AxisDirection::Positive) const;
    /// Whether the held key was pressed as part of a binding with modifiers, such as Alt+Return. Until it is released,
    /// bindings to the key alone ignore it.
    bool IsChord(Key key) const;

    // --- Controllers
    /// What was last used; touch controls are a Custom controller.
    ControllerKind LastActiveController() const { return lastActive; }
    Event<ControllerKind> LastActiveControllerChanged;
    /// Null when there is none.
    CustomController* FindController(std::string_view tag) const;

    // --- Maps. Handles to them end when they are cleared, replaced or loaded again.
    std::span<const std::unique_ptr<ControllerMap>> Maps() const { return maps; }
    /// The first one of that kind and category; null when there is none.
    ControllerMap* FindMap(ControllerKind controller, int category) const;
    /// Removes the maps that the player may change.
    void ClearAssignableMaps(ControllerKind controller);
    /// Appends a map saved by ControllerMap::ToText. Throws, without a change, when it is damaged.
    ControllerMap& AddMap(std::string_view text);
    /// All maps of that kind are again as in the settings.
    void LoadDefaultMaps(ControllerKind controller);
    std::vector<InputBehavior>& Behaviors() { return behaviors; }

    /// The first rule with that tag in the first set with that tag; null when there is none.
    MapRule* FindRule(std::string_view setTag, std::string_view ruleTag);
    /// Switches the maps as the rules say now.
    void ApplyRules();

    // --- For key remapping
    std::vector<Key> HeldKeys() const;
    /// Between the two, keys trigger no actions, as while a text is written. The calls may nest.
    void BeginKeyCapture() { ++keyCaptures; }
    void EndKeyCapture() { --keyCaptures; }

private:
    struct ActionState {
        float value = 0;
        bool held = false, wentDown = false, wentUp = false, wentDownTwice = false;
        double pressedAt = -1e9;  // real time; long ago when the next press can't be the second of a pair
    };
    InputPlayer();
    const ActionState& State(const ActionName& action) const;
    void OnInputDone();
    void OnWorldEnded();
    void FollowWriting();
    void FollowChords();
    float Read(const ControllerMap& map, const InputBinding& binding) const;

    std::shared_ptr<const InputSettings> settings;
    int settingsNumber = 0;
    std::vector<InputBehavior> behaviors;
    std::vector<MapRuleSet> ruleSets;
    std::vector<std::unique_ptr<ControllerMap>> maps;
    std::vector<std::unique_ptr<CustomController>> controllers;
    ControllerKind lastActive = ControllerKind::Custom;
    int keyCaptures = 0;
    std::vector<Key> chordKeys;
    std::vector<Key> textKeys;  // held since a text was written: no action's until they are released

    std::vector<ActionState> states;  // in the order of the settings' actions
    struct Push {
        float up = 0, down = 0;  // the strongest input in each direction
        float moved = 0;         // by the mouse, or a stick in its place
        bool pressed = false;
    };
    std::vector<Push> pushes;
};

/// Passes the content's settings to the InputPlayer when the application starts.
class InputManager : public Component {
    ENGINE_CLASS(InputManager)
private:
    void OnCreate() override;
    std::shared_ptr<InputSettings> settings;
};

}  // namespace engine
