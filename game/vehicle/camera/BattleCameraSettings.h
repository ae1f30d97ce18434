// The tuning of the battle camera. Each user sees it through the interface that holds what it needs.
#pragma once

#include "engine/base/Members.h"
#include "engine/scene/Layers.h"
#include "game/vehicle/turret/ITurretController.h"

class IBaseCameraSettings {
public:
    virtual ~IBaseCameraSettings() = default;
    virtual float CameraZoomMoveSpeed() const = 0;       // units per second
    virtual float CameraZoomFOVChangeSpeed() const = 0;  // degrees per second
    virtual float DefaultCamFOV() const = 0;
    virtual float ZoomedCamFOV() const = 0;
};

class IRegularMotionCameraSettings {
public:
    virtual ~IRegularMotionCameraSettings() = default;
    virtual float CamZoomAimingSpeed() const = 0;     // how fast the zoomed view pitches back to the gun
    virtual float ZoomAutoAimMinSqrDist() const = 0;  // it pitches only to targets farther away
    virtual float CamTowardsSpeed() const = 0;        // units per second, gliding around an obstacle
    virtual float SphereCastRadius() const = 0;
    virtual float CorrectCamDistance() const = 0;  // kept from an obstacle
    virtual float Interpolation() const = 0;
    /// The follower's distance: 0 is the vehicle's CameraEndPoint, 1 its ForCam. The player sets it.
    virtual float CamToTankDistance() const = 0;
    virtual void SetCamToTankDistance(float factor) = 0;
    virtual engine::LayerMask LayerMask() const = 0;  // of obstacles
    virtual float MouseSensitivityQualifier() const = 0;
    /// How far the view turns for each pixel that the mouse moves, at the player's aiming speed.
    virtual float DegreesPerPixel() const = 0;
};

class IShakeCameraEffectSettings {
public:
    virtual ~IShakeCameraEffectSettings() = default;
    virtual float ShakeSqrDistance() const = 0;  // explosions farther away shake nothing
    virtual float ShakeFrequency() const = 0;
    virtual float ShakeMagnitudeMin() const = 0;  // at that distance
    virtual float ShakeMagnitudeMax() const = 0;  // at the explosion
    virtual float ShakeDuration() const = 0;
    virtual float CameraReturnDuration() const = 0;
};

class BattleCameraSettings final : public IBaseCameraSettings,
                                   public IRegularMotionCameraSettings,
                                   public IShakeCameraEffectSettings,
                                   public ITurretBaseSettings {
public:
    ENGINE_RECORD(BattleCameraSettings)

    float CameraZoomMoveSpeed() const override { return cameraZoomMoveSpeed; }
    float CameraZoomFOVChangeSpeed() const override { return cameraZoomFOVChangeSpeed; }
    float DefaultCamFOV() const override { return defaultCamFOV; }
    float ZoomedCamFOV() const override { return zoomedCamFOV; }

    float CamZoomAimingSpeed() const override { return camZoomAimingSpeed; }
    float ZoomAutoAimMinSqrDist() const override { return zoomAutoAimMinSqrDist; }
    float CamTowardsSpeed() const override { return camTowardsSpeed; }
    float SphereCastRadius() const override { return sphereCastRadius; }
    float CorrectCamDistance() const override { return correctCamDistance; }
    float Interpolation() const override { return interpolation; }
    float CamToTankDistance() const override { return camToTankDistance; }
    void SetCamToTankDistance(float factor) override { camToTankDistance = factor; }
    engine::LayerMask LayerMask() const override { return layerMask; }
    float MouseSensitivityQualifier() const override { return mouseSensitivityQualifier; }
    float DegreesPerPixel() const override;

    float ShakeSqrDistance() const override { return shakeSqrDistance; }
    float ShakeFrequency() const override { return shakeFrequency; }
    float ShakeMagnitudeMin() const override { return shakeMagnitudeMin; }
    float ShakeMagnitudeMax() const override { return shakeMagnitudeMax; }
    float ShakeDuration() const override { return shakeDuration; }
    float CameraReturnDuration() const override { return cameraReturnDuration; }

    float ZoomedSpeedQualifier() const override { return turretZoomedSpeedQualifier; }
    float ZoomedAndAimedSpeedQualifier() const override { return turretZoomedAndAimedSpeedQualifier; }
    float ZoomedDegreesPerPixel() const override;

private:
    float cameraZoomMoveSpeed = 500, cameraZoomFOVChangeSpeed = 250;
    float defaultCamFOV = 60, zoomedCamFOV = 10;
    float camZoomAimingSpeed = 0.1f, zoomAutoAimMinSqrDist = 125;
    float camTowardsSpeed = 18, sphereCastRadius = 0.3f, correctCamDistance = 1;
    float interpolation = 0.5f, camToTankDistance = 1;
    engine::LayerMask layerMask;
    float mouseSensitivityQualifier = 0.2f;
    float shakeSqrDistance = 2500, shakeFrequency = 10;
    float shakeMagnitudeMin = 0.2f, shakeMagnitudeMax = 1;
    float shakeDuration = 1, cameraReturnDuration = 0.2f;
    float turretZoomedSpeedQualifier = 0.4f, turretZoomedAndAimedSpeedQualifier = 0.3f;
};
