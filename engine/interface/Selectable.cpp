/*
 * Derives one visual state from the pointer, the focus and the switches, and shows it by tint,
 * sprite or both. The pointer handlers just note isInside and isPressed, and UpdateState works out
 * the rest, so a new condition belongs there. Button puts a time filter between a click and
 * onClick. Toggle and ToggleGroup change each other: switching a toggle on goes through Set to
 * TurnedOn, which switches the others off by writing their flag directly. A group lists the
 * toggles that are shown, but it also remembers a chosen one that is hidden.
 */
#include "engine/interface/Selectable.h"

#include <algorithm>

#include "engine/interface/Canvas.h"
#include "engine/scene/World.h"

ENGINE_MEMBERS(engine::ColorBlock) {
    members.Field("normal", &ColorBlock::normal);
    members.Field("highlighted", &ColorBlock::highlighted);
    members.Field("pressed", &ColorBlock::pressed);
    members.Field("selected", &ColorBlock::selected);
    members.Field("disabled", &ColorBlock::disabled);
    members.Field("multiplier", &ColorBlock::multiplier);
    members.Field("fadeSeconds", &ColorBlock::fadeSeconds);
}
ENGINE_MEMBERS(engine::SpriteBlock) {
    members.Field("highlighted", &SpriteBlock::highlighted);
    members.Field("pressed", &SpriteBlock::pressed);
    members.Field("selected", &SpriteBlock::selected);
    members.Field("disabled", &SpriteBlock::disabled);
}
ENGINE_MEMBERS(engine::Selectable, engine::Component) {
    members.Field("look", &Selectable::look);
    members.Field("colors", &Selectable::colors);
    members.Field("sprites", &Selectable::sprites);
    members.Field("target", &Selectable::target);
    members.Field("alsoTinted", &Selectable::alsoTinted);
    members.Field("interactable", &Selectable::interactable);
    // The setters refresh what is seen through UpdateState; a bare write to the field of the same
    // data does not.
    members.Property("Colors", &Selectable::Colors, &Selectable::SetColors);
    members.Property("Interactable", &Selectable::IsInteractable, &Selectable::SetInteractable);
}
ENGINE_MEMBERS(engine::Button, engine::Selectable) {
    members.Event("onClick", &Button::onClick);
    members.Field("ignoresDoubleClicks", &Button::ignoresDoubleClicks);
    members.Operation("Click", &Button::Click);
}
ENGINE_MEMBERS(engine::Toggle, engine::Selectable) {
    members.Field("on", &Toggle::on);
    members.Field("group", &Toggle::group);
    members.Field("mark", &Toggle::mark);
    members.Event("onValueChanged", &Toggle::onValueChanged);
    members.Property("On", &Toggle::IsOn, &Toggle::SetOn);
}
ENGINE_MEMBERS(engine::ToggleGroup, engine::Component) {
    members.Field("allowsNone", &ToggleGroup::allowsNone);
    members.Operation("SetAllOff", &ToggleGroup::SetAllOff);
}

namespace engine {

constexpr double kDoubleClickSeconds = 0.6;
constexpr double kReactionSeconds = 0.4;  // from seeing a button to pressing it

Color ColorBlock::Of(SelectableState state) const {
    // The order has to match SelectableState, since the state is the index: Selected is 3 and
    // picks the fourth entry.
    const Color byState[] = {normal, highlighted, pressed, selected, disabled};
    return byState[static_cast<std::size_t>(state)];
}

std::shared_ptr<Sprite> SpriteBlock::Of(SelectableState state) const {
    // Normal has no sprite of its own and yields null, which stands for the usual one.
    const std::shared_ptr<Sprite> byState[] = {nullptr, highlighted, pressed, selected, disabled};
    return byState[static_cast<std::size_t>(state)];
}

// --- Selectable

Graphic* Selectable::Target() const {
    return target ? target.Get() : GetObject().Get<Graphic>();
}
void Selectable::SetTarget(Graphic* graphic) {
    target = graphic;
    // Instant, because the state itself is unchanged and the new graphic would otherwise be
    // skipped.
    UpdateState(true);
}

void Selectable::SetInteractable(bool on) {
    if (on == interactable) return;
    interactable = on;
    UpdateState();
}

bool Selectable::IsUsable() const {
    return interactable && IsRunning() && UIGroup::Allows(GetObject());
}

// The first condition that holds wins. Someone who presses and slides off clears isInside but not
// isPressed, so it stays Pressed until the pointer is released.
void Selectable::UpdateState(bool instant) {
    // OnEnable catches up on whatever changed in the meantime.
    if (!IsRunning()) return;
    SelectableState next = SelectableState::Normal;
    if (!IsUsable())
        next = SelectableState::Disabled;
    else if (isPressed)
        next = SelectableState::Pressed;
    else if (Pointer::Focused() == &GetObject())
        next = SelectableState::Selected;
    else if (isInside)
        next = SelectableState::Highlighted;
    if (next == state && !instant) return;
    state = next;
    ShowState(next, instant);
}

void Selectable::ShowState(SelectableState shown, bool instant) {
    Graphic* graphic = Target();
    if (!graphic) return;
    if (look == SelectableLook::Colors || look == SelectableLook::Both) {
        const Color color = colors.Of(shown);
        const float factor = colors.multiplier;
        // The multiplier leaves alpha alone: 0.78 with a multiplier of 0.5 gives 0.39 at the same
        // opacity.
        const Color tint = {color.r * factor, color.g * factor, color.b * factor, color.a};
        graphic->FadeTint(tint, instant ? 0 : colors.fadeSeconds);
        for (const Handle<Graphic>& other : alsoTinted) {
            if (other) other->FadeTint(tint, instant ? 0 : colors.fadeSeconds);
        }
    }
    if (look == SelectableLook::Sprites || look == SelectableLook::Both) {
        if (auto* image = dynamic_cast<UIImage*>(graphic)) image->SetOverrideSprite(sprites.Of(shown));
    }
}

void Selectable::OnEnable() {
    UpdateState(true);
}
void Selectable::OnDisable() {
    // Otherwise it would come back looking pressed or highlighted if it was hidden under the
    // pointer.
    isInside = isPressed = false;
}

void Selectable::OnPointerEnter(PointerEvent&) {
    isInside = true;
    UpdateState();
}
void Selectable::OnPointerLeave(PointerEvent&) {
    isInside = false;
    UpdateState();
}
void Selectable::OnPointerDown(PointerEvent&) {
    // A press on something unusable isn't remembered, so it doesn't turn Pressed if it becomes
    // usable while held.
    isPressed = IsUsable();
    UpdateState();
}
void Selectable::OnPointerUp(PointerEvent&) {
    isPressed = false;
    UpdateState();
}

// --- Button

void Button::OnPointerClick(PointerEvent& event) {
    if (event.button == MouseButton::Left) Press(event.began);
}
void Button::Click() {
    Press(Pointer::KeyPressBegan());
}
void Button::Press(double began) {
    if (!IsUsable() || !Takes(began)) return;
    // Set before the listeners run, so a Click from inside one of them is already measured against
    // this press.
    pressedAt = World::Current().Time();
    onClick();
}
bool Button::Takes(double pressBegan) const {
    // The first test takes the current time, the second the time the press began. After a press at
    // 12.0 another is refused at 12.5 and taken at 12.7. Shown at 20.0, it refuses a press that
    // began at 20.3, even if it is released much later. The initial pressedAt of -1 lets a first
    // press at time 0 through.
    return !ignoresDoubleClicks || (World::Current().Time() >= pressedAt + kDoubleClickSeconds &&
                                    pressBegan >= shownAt + kReactionSeconds);
}
void Button::OnEnable() {
    Selectable::OnEnable();
    shownAt = World::Current().Time();
}

// --- Toggle

void Toggle::OnPointerClick(PointerEvent&) {
    if (IsUsable()) SetOn(!on);
}

void Toggle::Set(bool value, bool notify) {
    if (value == on) return;
    // In a group that needs one, the active toggle can't be switched off by itself. A hidden
    // toggle isn't bound by this.
    if (!value && group && !group->allowsNone && IsRunning() && group->ActiveToggle() == this) return;
    on = value;
    // The others go off first, so their listeners hear of it before those of this toggle do.
    if (on && group) group->TurnedOn(*this, notify);
    ShowMark(false);
    if (notify) onValueChanged(on);
}

void Toggle::SetGroup(ToggleGroup* value) {
    if (group && IsRunning()) group->Leave(*this);
    // Leave keeps chosen on purpose for toggles that are merely hidden, so a real change of group
    // has to clear it.
    if (group && group->chosen == this) group->chosen = nullptr;
    group = value;
    if (group && IsRunning()) group->Join(*this);
}

void Toggle::ShowMark(bool instant) {
    if (mark) mark->FadeTint(on ? Color::White() : Color{1, 1, 1, 0}, instant ? 0 : colors.fadeSeconds);
}

void Toggle::OnEnable() {
    Selectable::OnEnable();
    // Join may switch this toggle off again, so the mark is set afterwards, without a fade.
    if (group) group->Join(*this);
    ShowMark(true);
}
void Toggle::OnDisable() {
    if (group) group->Leave(*this);
    Selectable::OnDisable();
}

// --- ToggleGroup

std::vector<Toggle*> ToggleGroup::Toggles() const {
    // A separate list, so a loop over it isn't disturbed when a listener makes toggles join or
    // leave.
    std::vector<Toggle*> all;
    for (const Handle<Toggle>& toggle : toggles) {
        if (toggle) all.push_back(toggle.Get());
    }
    return all;
}

Toggle* ToggleGroup::ActiveToggle() const {
    for (Toggle* toggle : Toggles()) {
        if (toggle->IsOn()) return toggle;
    }
    return nullptr;
}

void ToggleGroup::SetAllOff() {
    // Without this, Toggle::Set would refuse to switch off the last one. Hidden toggles keep their
    // value.
    const bool allowed = std::exchange(allowsNone, true);
    for (Toggle* toggle : Toggles())
        toggle->SetOn(false);
    allowsNone = allowed;
}

void ToggleGroup::Join(Toggle& toggle) {
    // If two are on, the chosen one stays: when A joined switched on and B follows switched on
    // too, B goes off.
    toggles.emplace_back(toggle);
    if (!toggle.IsOn()) return;
    // While it was hidden, another one may have taken its place.
    if (chosen && chosen != &toggle && chosen->IsOn())
        TurnOff(toggle, true);
    else
        TurnedOn(toggle, true);
}
void ToggleGroup::Leave(Toggle& toggle) {
    // Handles whose toggle is gone are dropped along the way.
    std::erase_if(toggles, [&](const Handle<Toggle>& other) { return !other || other == &toggle; });
}

void ToggleGroup::TurnedOn(Toggle& toggle, bool notify) {
    // Exchanged first, so a toggle that joins from a listener below is compared with the new
    // choice.
    const Handle<Toggle> before = std::exchange(chosen, toggle);
    for (Toggle* other : Toggles()) {
        if (other != &toggle && other->IsOn()) TurnOff(*other, notify);
    }
    if (before && before != &toggle && before->IsOn()) TurnOff(*before, notify);  // it is hidden
}

void ToggleGroup::TurnOff(Toggle& toggle, bool notify) {
    // Written directly, because Set could refuse it as the group's active toggle.
    toggle.on = false;
    toggle.ShowMark(false);
    if (notify) toggle.onValueChanged(false);
}

}  // namespace engine
