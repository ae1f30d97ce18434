/*
 * Presents a group of toggles as one bindable index, and announces that index through onSelected
 * whenever a toggle changes.
 */
#include "game/settings/ToggleChoice.h"

ENGINE_MEMBERS(ToggleChoice, engine::Component) {
    members.Field("toggles", &ToggleChoice::toggles);
    members.Event("onSelected", &ToggleChoice::onSelected);
    members.Property("Selected", &ToggleChoice::Selected, &ToggleChoice::Select);
}

void ToggleChoice::OnCreate() {
    // Listens to each toggle, since OnToggled ignores the new state and looks the index up again.
    for (const auto& toggle : toggles)
        toggle->onValueChanged.Add(this, &ToggleChoice::OnToggled);
}
