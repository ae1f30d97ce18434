#pragma once

#include "game/ui/binding/ViewModelBase.h"

class IProfile;
class ITutorialsModel;

/// The controls that the player has chosen, as the battle's screens show them.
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
