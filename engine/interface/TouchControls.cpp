/*
 * Turns fingers on the screen into axis values of a custom controller. A button writes 1 while its
 * finger is down and 0 afterwards, a joystick its deflection to two targets. Pointer events,
 * frames and disabling end in SetHeld or Move, which write only changes. Both controls remember
 * the finger that pressed them, and others don't affect the value until it lifts.
 */
#include "engine/interface/TouchControls.h"

#include "engine/scene/World.h"

ENGINE_MEMBERS(engine::TouchTarget) {
    members.Field("controller", &TouchTarget::controller);
    members.Field("element", &TouchTarget::element);
}
ENGINE_MEMBERS(engine::TouchButton, engine::Selectable) {
    members.Field("target", &TouchButton::target);
}
ENGINE_MEMBERS(engine::TouchJoystick, engine::Component) {
    members.Field("horizontal", &TouchJoystick::horizontal);
    members.Field("vertical", &TouchJoystick::vertical);
    members.Field("reach", &TouchJoystick::reach);
    members.Field("floating", &TouchJoystick::floating);
    members.Field("catchUpTime", &TouchJoystick::catchUpTime);
    members.Field("base", &TouchJoystick::base);
    members.Field("stick", &TouchJoystick::stick);
    members.Event("onValueChanged", &TouchJoystick::onValueChanged);
}

namespace engine {

// --- Target

CustomController* TouchTarget::Controller() {
    // Looked up on first use, and again once the handle is empty. An id set by code survives that;
    // otherwise the name is resolved anew.
    if (!found) {
        found = InputPlayer::Get().FindController(controller);
        if (found && !isSet) id = found->Element(element);
    }
    return found.Get();
}
int TouchTarget::ElementId() {
    Controller();
    return id;
}
void TouchTarget::SetElementId(int newId) {
    id = newId;
    isSet = true;
}
void TouchTarget::Write(float value) {
    if (CustomController* const written = Controller()) written->SetAxis(id, value);
}

// --- Button

void TouchButton::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    // A second finger must not take over, or lifting the first would no longer release the button.
    if (held || !IsUsable()) return;
    finger = event.id;
    SetHeld(true);
}
void TouchButton::OnPointerUp(PointerEvent& event) {
    Selectable::OnPointerUp(event);
    if (event.id == finger) SetHeld(false);
}
void TouchButton::OnDisable() {
    // The axis would otherwise stay at 1 while the button is disabled.
    SetHeld(false);
    Selectable::OnDisable();
}
void TouchButton::ShowState(SelectableState state, bool instant) {
    Selectable::ShowState(state, instant);
    if (state == SelectableState::Disabled) SetHeld(false);
}
void TouchButton::SetHeld(bool on) {
    if (held == on) return;
    held = on;
    target.Write(on ? 1.0f : 0.0f);
}

// --- Joystick

void TouchJoystick::OnPointerDown(PointerEvent& event) {
    if (held) return;
    held = true;
    finger = event.id;
    const UIRect& rect = UIRect::Of(*this);
    center = floating ? rect.FromScreen(event.position) : rect.LocalRect().Center();
    if (floating && base) {
        restPosition = base->AnchoredPosition();
        base->GetObject().SetPosition({event.position.x, event.position.y, base->GetObject().Position().z});
    }
    Follow(event);
}
void TouchJoystick::OnDrag(PointerEvent& event) {
    if (held && event.id == finger) Follow(event);
}
void TouchJoystick::OnPointerUp(PointerEvent& event) {
    if (event.id == finger) Release();
}
void TouchJoystick::OnFrame() {
    if (!held || catchUpTime <= 0) return;
    // With a catchUpTime of 0.1 and a frame of 0.02 s, a gap of 50 units shrinks to 40. The snap
    // below one unit lets a resting finger reach exactly zero.
    center = Lerp(center, fingerPosition, World::Current().DeltaTime() / catchUpTime);
    if (Distance(center, fingerPosition) < 1) center = fingerPosition;
    Deflect();
}

void TouchJoystick::OnDisable() {
    Release();
}
void TouchJoystick::Release() {
    if (!held) return;
    held = false;
    if (floating && base) base->SetAnchoredPosition(restPosition);
    Move({});
}

void TouchJoystick::Follow(const PointerEvent& event) {
    fingerPosition = UIRect::Of(*this).FromScreen(event.position);
    Deflect();
}

void TouchJoystick::Deflect() {
    // With a reach of 100, a finger 150 units to the right gives 1.5, cut to 1; 50 units give 0.5.
    // The minimum of 1 avoids dividing by zero.
    const Vector2 away = (fingerPosition - center) / std::max(reach, 1.0f);
    Move(Length(away) > 1 ? away / Length(away) : away);
}

void TouchJoystick::Move(Vector2 position) {
    if (stick) stick->SetAnchoredPosition(position * reach);
    if (position == value) return;
    // Stored before the event, so that a listener sees the new value and can correct it with
    // SetValue.
    value = position;
    horizontal.Write(position.x);
    vertical.Write(position.y);
    onValueChanged(position);
}

}  // namespace engine
