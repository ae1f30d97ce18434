#pragma once

#include "game/ui/binding/ViewModelBase.h"

class IProfile;
class ITutorialsModel;

/// The player's control options, for the battle screens.
class InputSettingsViewModel : public ViewModelBase {
    ENGINE_CLASS(InputSettingsViewModel)
public:
    InputSettingsViewModel(IProfile& profile, ITutorialsModel& tutorials);

    bool MouseCameraEnabled() const { return mouseCameraEnabled; }
    /// Not before the battle tutorial is done.
    bool CruiseControlEnabled() const { return cruiseControlEnabled; }

    void UpdateElements();

private:
    IProfile& profile;
    ITutorialsModel* tutorialsModel;
    bool mouseCameraEnabled = false, cruiseControlEnabled = false;
};
