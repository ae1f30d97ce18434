#pragma once

#include "game/util/CachedValue.h"

class IProfile;
class VehicleController;

/// What the local player's input asks of a vehicle. The axes, -1..1, are read once a frame.
class PlayerControls {
public:
    float XAxisControl();
    float YAxisControl();
    float XAxisAltControl();
    float YAxisAltControl();
    /// `continuousFire` counts a held button, not only its press.
    static bool FireButtonPressed(bool continuousFire, const IProfile& profile);
    /// Uses the consumable whose key was pressed in this frame.
    static void ReadConsumableKeys(VehicleController& vehicle);

private:
    CachedValueFrame<float> cachedXAxisControl, cachedYAxisControl;
    CachedValueFrame<float> cachedXAxisAltControl, cachedYAxisAltControl;
};
