// The view through the gun sight.
#pragma once

#include <optional>

#include "game/app/Dispatcher.h"
#include "game/vehicle/camera/BattleCameraSettings.h"
#include "game/vehicle/camera/CameraBehaviour.h"
#include "game/vehicle/camera/CameraControlLockedSignal.h"

namespace engine {
class Camera;
class Signals;
}  // namespace engine

/// Looks along the gun from its muzzle and pitches to the target by itself. It also reads the zoom buttons, in every
/// state, and announces ZoomStateChanged.
class ZoomedBehaviour : public CameraBehaviour {
public:
    ZoomedBehaviour(std::vector<CameraState> states, CameraRig rig, BattleCameraSettings& settings,
                    engine::Camera& camera);

    void EnableBehaviour() override;
    bool TryDisableBehaviour() override;
    void Tick() override;
    void MoveCamera() override;

protected:
    void ReadZoomButtons() const;
    /// One frame of the transition, which goes on after the zoom was left.
    void UpdateFOV();
    /// The muzzle, or a point before the scenery that the gun pokes into.
    engine::Vector3 EyePosition() const;

    BattleCameraSettings& cameraSettings;
    bool zoomed = false;

private:
    void SetZoomed(bool on);
    void OnStatTableChangeVisibility(EventId, EventInfo* info);

    engine::Camera& camera;
    std::optional<float> targetFOV;  // none once it is reached
    Dispatcher::Subscriptions subscriptions;
};

/// The same with the mouse camera: the mouse pitches the view.
class FreeControlledZoomedBehaviour : public ZoomedBehaviour {
public:
    static constexpr float MAX_CAMERA_ANGLE_Y = 15;

    FreeControlledZoomedBehaviour(std::vector<CameraState> states, CameraRig rig,
                                  BattleCameraSettings& settings, engine::Camera& camera,
                                  engine::Signals& signalBus);

    void EnableBehaviour() override;
    void Tick() override;
    void MoveCamera() override;

private:
    void OnCameraControlLocked(const CameraControlLockedSignal& signal) {
        cameraControlAllowed = !signal.Locked;
    }

    bool cameraControlAllowed = false;
    float currentAngleY = 0;  // degrees above the gun
};
