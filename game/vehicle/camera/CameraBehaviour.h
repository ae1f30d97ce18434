#pragma once

#include "engine/base/Services.h"
#include "engine/scene/SceneObject.h"
#include "game/vehicle/VehicleParams.h"
#include "game/vehicle/camera/IBattleCamera.h"

/// The camera rig, as a constructor asks the container for it.
using CameraRig = engine::Named<VehicleParams::CameraTransform, engine::SceneObject>;

/// What all camera behaviours share. They are only enabled and moved while they have a target.
class CameraBehaviour : public IBattleCameraBehaviour {
public:
    const std::vector<CameraState>& WorkingsStates() const final { return workingsStates; }
    void UpdateCameraTarget(VehicleController* vehicle) final;
    bool TryDisableBehaviour() override { return true; }
    void Tick() override {}

protected:
    CameraBehaviour(std::vector<CameraState> states, engine::SceneObject& rig)
        : cameraTransform(rig), workingsStates(std::move(states)) {}

    /// A point above the target's turret that is never inside scenery, unlike the muzzle.
    engine::Vector3 Pivot() const;

    engine::SceneObject& cameraTransform;
    engine::Handle<VehicleController> cameraTarget;

private:
    const std::vector<CameraState> workingsStates;
};
