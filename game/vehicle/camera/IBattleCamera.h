#pragma once

#include <vector>

#include "engine/base/Enum.h"

class VehicleController;

ENGINE_ENUM(CameraState,
            Idle = 0,           // the rest pose
            MainFollower = 1,   // behind the player's own vehicle
            OtherFollower = 2,  // behind its killer
            Zoomed = 3)         // through the gun sight

class IBattleCamera {
public:
    virtual ~IBattleCamera() = default;
    virtual bool IsZoomed() const = 0;
    /// Back to the rest pose.
    virtual void ResetState() = 0;
};

/// Places the camera rig while the camera is in one of its states.
class IBattleCameraBehaviour {
public:
    virtual ~IBattleCameraBehaviour() = default;
    virtual const std::vector<CameraState>& WorkingsStates() const = 0;
    virtual void UpdateCameraTarget(VehicleController* vehicle) = 0;
    virtual void EnableBehaviour() = 0;
    /// False refuses the change of state.
    virtual bool TryDisableBehaviour() = 0;
    /// Every frame, active or not.
    virtual void Tick() = 0;
    /// Late in every frame while it is active.
    virtual void MoveCamera() = 0;
};

/// Works on the camera in every state.
class IBattleCameraEffect {
public:
    virtual ~IBattleCameraEffect() = default;
    virtual void UpdateCameraTarget(VehicleController* vehicle) = 0;
};
