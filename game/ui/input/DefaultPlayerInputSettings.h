#pragma once

#include "engine/content/Asset.h"
#include "game/util/math/Range.h"

/// How the touch controls behave before the player changes them. The values are slider positions, 0..1; the HUD maps
/// them into the two ranges.
class DefaultPlayerInputSettings : public engine::Asset {
    ENGINE_CLASS(DefaultPlayerInputSettings)
public:
    static constexpr std::string_view TURRET_TYPE_PREFS_KEY = "TurretControlType";
    static constexpr std::string_view TURRET_SENSITIVITY_PREFS_KEY = "TurretRotationSensitivity";
    static constexpr std::string_view DEADZONE_X_PREFS_KEY = "MoveJDeadZoneX",
                                      DEADZONE_Y_PREFS_KEY = "MoveJDeadZoneY";
    static constexpr std::string_view SENSITIVITY_X_PREFS_KEY = "MoveJXSensibility",
                                      SENSITIVITY_Y_PREFS_KEY = "MoveJYSensibility";

    int turretTypeIndex = 0;
    float turretSensitivity = 0.5f;
    float deadZoneX = 0.4f, deadZoneY = 0.25f;
    Vequor::Range::Range deadZoneThreshold = {0, 1};
    float sensitivityX = 0.5f, sensitivityY = 0.5f;
    Vequor::Range::Range sensitivityThreshold = {0, 1};
};
