/*
 * Registers the toggle's two events with the engine by name.
 */
#include "game/ui/widgets/controls/TriggeringToggle.h"

ENGINE_MEMBERS(TriggeringToggle, engine::Toggle) {
    members.Event("onToggled", &TriggeringToggle::OnToggled);
    members.Event("onUntoggled", &TriggeringToggle::OnUntoggled);
}
