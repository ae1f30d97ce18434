// Base of what can be pressed, chosen or dragged.
#pragma once

#include "engine/base/ActionList.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/UIImage.h"

namespace engine {

ENGINE_ENUM(SelectableState, Normal, Highlighted, Pressed, Selected, Disabled)

/// The tint of each state, and how it is reached.
struct ColorBlock {
    ENGINE_RECORD(ColorBlock)
    Color normal, highlighted = {1, 1, 1, 1}, pressed = {0.78f, 0.78f, 0.78f, 1}, selected = {1, 1, 1, 1};
    Color disabled = {0.6f, 0.6f, 0.6f, 0.6f};
    float multiplier = 1;
    float fadeSeconds = 0.1f;
    Color Of(SelectableState state) const;
};

/// The sprite of each state; null for the usual one.
struct SpriteBlock {
    ENGINE_RECORD(SpriteBlock)
    std::shared_ptr<Sprite> highlighted, pressed, selected, disabled;
    std::shared_ptr<Sprite> Of(SelectableState state) const;
};

ENGINE_ENUM(SelectableLook, None, Colors, Sprites, Both)

class Selectable : public Component,
                   public PointerEnterHandler,
                   public PointerLeaveHandler,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public FocusHandler {
    ENGINE_CLASS(Selectable)
public:
    SelectableLook look = SelectableLook::Colors;
    ColorBlock colors;
    SpriteBlock sprites;

    const ColorBlock& Colors() const { return colors; }
    void SetColors(const ColorBlock& value) {
        colors = value;
        UpdateState(true);
    }
    /// Its own switch. A group above may forbid its use too.
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool on);
    /// Whether it can be used now.
    bool IsUsable() const;
    SelectableState State() const { return state; }
    /// What shows the state: the graphic on its own object when none is set.
    Graphic* Target() const;
    void SetTarget(Graphic* graphic);
    /// These take the same tint, such as the text of a button that can't be used.
    std::vector<Handle<Graphic>> alsoTinted;
    /// Shows the state that follows from the pointer, the focus and the switches.
    void UpdateState(bool instant = false);

    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerLeave(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnFocusGained() override { UpdateState(); }
    void OnFocusLost() override { UpdateState(); }

protected:
    void OnEnable() override;
    void OnDisable() override;
    /// The state has changed, or has to be shown at once.
    virtual void ShowState(SelectableState state, bool instant);

private:
    Handle<Graphic> target;
    bool interactable = true;
    bool isInside = false, isPressed = false;
    SelectableState state = SelectableState::Normal;
};

class Button : public Selectable, public PointerClickHandler {
    ENGINE_CLASS(Button)
public:
    ActionList<> onClick;
    /// For what can't be taken back, such as a purchase: a double click presses it once, and whoever clicks faster than he sees
    /// doesn't press it where something else was before.
    bool ignoresDoubleClicks = false;

    void OnPointerClick(PointerEvent& event) override;
    /// As if it was pressed by a key; nothing happens when it can't be used.
    void Click();
    /// Whether it takes a press that began then; see Pointer::PressBegan.
    bool Takes(double pressBegan) const;

protected:
    void OnEnable() override;

private:
    void Press(double began);

    double shownAt = 0, pressedAt = -1;  // in game time
};

class ToggleGroup;

/// On or off.
class Toggle : public Selectable, public PointerClickHandler {
    ENGINE_CLASS(Toggle)
public:
    ActionList<bool> onValueChanged;

    bool IsOn() const { return on; }
    void SetOn(bool value) { Set(value, true); }
    /// Does not raise onValueChanged.
    void SetOnSilently(bool value) { Set(value, false); }
    ToggleGroup* Group() const { return group.Get(); }
    void SetGroup(ToggleGroup* value);

    void OnPointerClick(PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class ToggleGroup;
    void Set(bool value, bool notify);
    void ShowMark(bool instant);

    bool on = false;
    Handle<ToggleGroup> group;
    Handle<Graphic> mark;
};

/// Of its toggles at most one is on.
class ToggleGroup : public Component {
    ENGINE_CLASS(ToggleGroup)
public:
    /// Whether all may be off.
    bool allowsNone = false;

    /// The one that is on; null when there is none.
    Toggle* ActiveToggle() const;
    std::vector<Toggle*> Toggles() const;
    void SetAllOff();

private:
    friend class Toggle;
    void Join(Toggle& toggle);
    void Leave(Toggle& toggle);
    void TurnedOn(Toggle& toggle, bool notify);
    static void TurnOff(Toggle& toggle, bool notify);
    std::vector<Handle<Toggle>> toggles;  // those that are shown
    Handle<Toggle> chosen;                // the last one that was switched on, shown or not
};

}  // namespace engine
