// The third-person views of the battle camera, and its rest pose.
#pragma once

#include "engine/physics/Queries.h"
#include "game/app/Dispatcher.h"
#include "game/vehicle/camera/BattleCameraSettings.h"
#include "game/vehicle/camera/CameraBehaviour.h"
#include "game/vehicle/camera/CameraControlLockedSignal.h"

namespace engine {
class Camera;
class Signals;
}  // namespace engine

/// A camera on a spring arm behind the target. Scenery shortens the arm, but not below MIN_DISTANCE: what then still
/// stands before the camera dissolves. So does scenery that hides the target, and other vehicles turn transparent.
class ThirdPersonBehaviour : public CameraBehaviour {
public:
    static constexpr float MIN_DISTANCE = 7;

    ~ThirdPersonBehaviour() override { DissolveScenery(0, {}); }  // the battle may end in any view
    void EnableBehaviour() override;
    bool TryDisableBehaviour() override;

protected:
    ThirdPersonBehaviour(std::vector<CameraState> states, CameraRig rig,
                         IRegularMotionCameraSettings& settings)
        : CameraBehaviour(std::move(states), rig), cameraSettings(settings) {}

    /// Puts the rig at `desired` or, when scenery is in the way, brings it nearer.
    void PlaceAvoidingObstacles(engine::Vector3 desired);
    /// Turns the rig to that point; lower when it has been pushed close, so that the target stays in view.
    void LookPastTarget(engine::Vector3 lookPoint);

    IRegularMotionCameraSettings& cameraSettings;

private:
    /// Glides to the distance from the pivot at which the arm is free, but at once to before the ground.
    void UpdateDistance(engine::Vector3 desired);
    /// The shaders discard scenery within that distance of the camera, and whatever hides that sphere (its radius is w).
    static void DissolveScenery(float distance, engine::Vector4 hidden);
    void FadeOtherVehicles() const;
    bool IsOccludedBy(const VehicleController& other) const;

    std::vector<engine::RayHit> hitsOnArm;  // reused, so that no frame allocates
    float distance = INFINITY;              // of the rig from the pivot
    float dissolvedDistance = 0;
};

/// Stays behind the turret, and falls back a little at speed.
class TargetFollowerBehaviour : public ThirdPersonBehaviour {
public:
    TargetFollowerBehaviour(std::vector<CameraState> states, CameraRig rig,
                            IRegularMotionCameraSettings& settings)
        : ThirdPersonBehaviour(std::move(states), rig, settings) {}

    void MoveCamera() override;

private:
    static constexpr float kInitialSpeedK = 0.3f;

    void UpdateSpeedFactor();

    float speedK = kInitialSpeedK;  // added to the arm's length factor
};

/// Orbits the target with the mouse. It announces what it looks at as the focus, to which the turret turns.
class FreeCameraBehaviour : public ThirdPersonBehaviour {
public:
    static constexpr float MAX_Y_ANGLE = 30;

    FreeCameraBehaviour(std::vector<CameraState> states, CameraRig rig,
                        IRegularMotionCameraSettings& settings, engine::Signals& signalBus);

    void EnableBehaviour() override;
    bool TryDisableBehaviour() override;
    void Tick() override;
    void MoveCamera() override;

private:
    void OnCameraControlLocked(const CameraControlLockedSignal& signal) {
        cameraControlAllowed = !signal.Locked;
    }
    void UpdateLookPoint();

    engine::Signals& signalBus;
    bool cameraControlAllowed = false;
    float currentAngleX = 0, currentAngleY = 0;  // yaw, and pitch upwards
    engine::Vector3 currentLookPoint;
};

/// The rig's pose in the scene. Once the battle has ended the camera stays there.
class IdleBehaviour : public CameraBehaviour {
public:
    IdleBehaviour(std::vector<CameraState> states, CameraRig rig, IBaseCameraSettings& settings,
                  engine::Camera& cam);

    void EnableBehaviour() override;
    bool TryDisableBehaviour() override { return !locked; }
    void MoveCamera() override {}

private:
    void OnBattleEnd(EventId, EventInfo*) { locked = true; }

    IBaseCameraSettings& cameraSettings;
    engine::Camera& cam;
    const engine::Vector3 camStartPos;
    const engine::Quaternion camStartRotation;
    bool locked = false;
    Dispatcher::Subscriptions subscriptions;
};
