/*
 * Registers the settings by name; the two thresholds are required, while the other fields have
 * usable defaults in the header, such as 0.5 for turretSensitivity.
 */
#include "game/ui/input/DefaultPlayerInputSettings.h"

ENGINE_MEMBERS(DefaultPlayerInputSettings, engine::Asset) {
    using Self = DefaultPlayerInputSettings;
    members.Field("turretTypeIndex", &Self::turretTypeIndex);
    members.Field("turretSensitivity", &Self::turretSensitivity);
    members.Field("deadZoneX", &Self::deadZoneX);
    members.Field("deadZoneY", &Self::deadZoneY);
    members.Required("deadZoneThreshold", &Self::deadZoneThreshold);
    members.Field("sensitivityX", &Self::sensitivityX);
    members.Field("sensitivityY", &Self::sensitivityY);
    members.Required("sensitivityThreshold", &Self::sensitivityThreshold);
}
