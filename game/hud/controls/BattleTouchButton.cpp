/*
 * Runs a button's cooldown: SetActivity(false) empties the bar and enables OnFrame, which calls
 * SetActivity(true) once the progress reaches 1 and so ends its own updates.
 */
#include "game/hud/controls/BattleTouchButton.h"

#include "engine/interface/TouchControls.h"
#include "game/ui/widgets/SimpleProgressBar.h"

ENGINE_MEMBERS(BattleTouchButton, engine::Component) {
    members.Required("progressBar", &BattleTouchButton::progressBar);
}

void BattleTouchButton::OnCreate() {
    SetEnabled(false);
    touchButton = GetObject().Get<engine::TouchButton>();
}

void BattleTouchButton::OnFrame() {
    if (progressBar->Progress() >= 1) SetActivity(true);
}

void BattleTouchButton::SetActivity(bool active) {
    // touchButton is assigned in OnCreate, so the object must be created before the next line.
    GetObject().CreateNow();
    touchButton->SetInteractable(active);
    progressBar->SetProgress(active ? 1 : 0);
    SetEnabled(!active);
}
