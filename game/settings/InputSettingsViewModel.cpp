/*
 * Mirrors two control options of the profile as properties that screens can bind to.
 * UpdateElements runs on the triggers declared below, reads the profile and the tutorials model,
 * and stores the results through Set under their property names.
 */
#include "game/settings/InputSettingsViewModel.h"

#include "game/model/IProfile.h"
#include "game/ports/ITutorialsModel.h"

ENGINE_MEMBERS(InputSettingsViewModel, ViewModelBase) {
    members.Source("tutorialsModel", &InputSettingsViewModel::tutorialsModel);
    // The profile is no source here: its options are read again at the two events.
    members.Step("UpdateElements", &InputSettingsViewModel::UpdateElements)
        .OnChange({"BattleTutorialCompleted"})
        .OnEvent({EventId::AfterHangarInit, EventId::WentToBattle});
    members.Property("MouseCameraEnabled", &InputSettingsViewModel::MouseCameraEnabled);
    members.Property("CruiseControlEnabled", &InputSettingsViewModel::CruiseControlEnabled);
}

InputSettingsViewModel::InputSettingsViewModel(IProfile& profile, ITutorialsModel& tutorials)
    : profile(profile), tutorialsModel(&tutorials) {}

void InputSettingsViewModel::UpdateElements() {
    // Cruise control needs both conditions: chosen in the profile but with the tutorial
    // unfinished, it stays false.
    Set(mouseCameraEnabled, profile.MouseControlledCamera(), "MouseCameraEnabled");
    Set(cruiseControlEnabled, profile.CruiseControl() && tutorialsModel->BattleTutorialCompleted(),
        "CruiseControlEnabled");
}
