/*
 * Carries the button's state over to more graphics and objects. ShowState drives both: a change
 * into or out of the pressed state toggles the objects, and each call fades the graphics to the
 * normal or the disabled colour.
 */
#include "game/ui/widgets/controls/AdvancedButton.h"

using engine::SelectableState;

ENGINE_MEMBERS(AdvancedButton, engine::Button) {
    members.Field("transitionObjects", &AdvancedButton::transitionObjects);
    members.Field("extraTargetsGraphic", &AdvancedButton::extraTargetsGraphic);
    members.Operation("SetActiveInverse", &AdvancedButton::SetActiveInverse);
    members.Operation("SwitchVisibility", &AdvancedButton::SwitchVisibility);
}

void AdvancedButton::ShowState(SelectableState state, bool instant) {
    Button::ShowState(state, instant);
    // Every other state ends the pressed look: a finger never hovers, and may be lifted outside.
    const bool isPressed = state == SelectableState::Pressed;
    // Acts on changes only, so a repeated state doesn't toggle twice. Press and release make two
    // toggles, which cancel out.
    if (std::exchange(wasPressed, isPressed) != isPressed) SwitchVisibility();
    ChangeColor(state == SelectableState::Disabled ? colors.disabled : colors.normal);
}

void AdvancedButton::SwitchVisibility() {
    for (const auto& object : transitionObjects) {
        // Each object is flipped by itself, so an active and an inactive one trade places.
        if (object) object->SetActive(!object->IsActive());
    }
}

void AdvancedButton::ChangeColor(engine::Color color) {
    const float scale = colors.multiplier;
    for (const auto& graphic : extraTargetsGraphic) {
        // The multiplier scales alpha along with the colour.
        if (graphic) graphic->FadeTint(color * engine::Color{scale, scale, scale, scale}, colors.fadeSeconds);
    }
}
