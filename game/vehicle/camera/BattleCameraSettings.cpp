/*
 * Lists the tuning values for the engine under their field names and derives from them how far the
 * view turns for each pixel of mouse movement. The zoomed rate builds on the normal one, so a
 * change to the sensitivity affects both.
 */
#include "game/vehicle/camera/BattleCameraSettings.h"

#include "game/hud/BattleSettings.h"

ENGINE_MEMBERS(BattleCameraSettings) {
    members.Field("cameraZoomMoveSpeed", &BattleCameraSettings::cameraZoomMoveSpeed);
    members.Field("cameraZoomFOVChangeSpeed", &BattleCameraSettings::cameraZoomFOVChangeSpeed);
    members.Field("defaultCamFOV", &BattleCameraSettings::defaultCamFOV);
    members.Field("zoomedCamFOV", &BattleCameraSettings::zoomedCamFOV);
    members.Field("camZoomAimingSpeed", &BattleCameraSettings::camZoomAimingSpeed);
    // Compared as a square: the default of 125 is a distance of about 11.2.
    members.Field("zoomAutoAimMinSqrDist", &BattleCameraSettings::zoomAutoAimMinSqrDist);
    members.Field("camTowardsSpeed", &BattleCameraSettings::camTowardsSpeed);
    members.Field("sphereCastRadius", &BattleCameraSettings::sphereCastRadius);
    members.Field("correctCamDistance", &BattleCameraSettings::correctCamDistance);
    members.Field("interpolation", &BattleCameraSettings::interpolation);
    members.Field("camToTankDistance", &BattleCameraSettings::camToTankDistance);
    members.Field("layerMask", &BattleCameraSettings::layerMask);
    members.Field("mouseSensitivityQualifier", &BattleCameraSettings::mouseSensitivityQualifier);
    // Also a square: the default of 2500 means a distance of 50.
    members.Field("shakeSqrDistance", &BattleCameraSettings::shakeSqrDistance);
    members.Field("shakeFrequency", &BattleCameraSettings::shakeFrequency);
    members.Field("shakeMagnitudeMin", &BattleCameraSettings::shakeMagnitudeMin);
    members.Field("shakeMagnitudeMax", &BattleCameraSettings::shakeMagnitudeMax);
    members.Field("shakeDuration", &BattleCameraSettings::shakeDuration);
    members.Field("cameraReturnDuration", &BattleCameraSettings::cameraReturnDuration);
    members.Field("turretZoomedSpeedQualifier", &BattleCameraSettings::turretZoomedSpeedQualifier);
    members.Field("turretZoomedAndAimedSpeedQualifier",
                  &BattleCameraSettings::turretZoomedAndAimedSpeedQualifier);
}

float BattleCameraSettings::DegreesPerPixel() const {
    constexpr float kSlowest = 0.1f, kFastest = 0.9f;  // the lowest setting still turns the view
    // With the default qualifier of 0.2, a player's setting of 0 gives 0.02 degrees per pixel, 0.5
    // gives 0.1 and 1 gives 0.18.
    return mouseSensitivityQualifier *
           engine::Lerp(kSlowest, kFastest, BattleSettings::TurretRotationSensitivity());
}

/// What is seen larger moves as much slower, so that the picture follows the mouse as without the zoom.
float BattleCameraSettings::ZoomedDegreesPerPixel() const {
    // The tangent of half the angle is half the picture's height at distance 1. For the default
    // angles of 10 and 60 degrees that is 0.087 / 0.577, so the zoomed view turns at about 0.15 of
    // the normal rate. The default angle must not be 0, as it is the divisor.
    const auto halfHeight = [](float fieldOfView) { return std::tan(fieldOfView / 2 * engine::kRadians); };
    return DegreesPerPixel() * halfHeight(zoomedCamFOV) / halfHeight(defaultCamFOV);
}
