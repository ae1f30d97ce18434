#pragma once

#include "engine/scene/Routine.h"
#include "game/app/Dispatcher.h"
#include "game/vehicle/camera/BattleCameraSettings.h"
#include "game/vehicle/camera/CameraBehaviour.h"

namespace engine {
class Camera;
}

/// Shakes the camera with Perlin noise when the viewed vehicle kills or is killed nearby. One shake at a time.
class ShakeCameraEffect : public IBattleCameraEffect {
public:
    ShakeCameraEffect(IShakeCameraEffectSettings& settings, CameraRig rig, engine::Camera& cam);
    ~ShakeCameraEffect() override { shaking.Stop(); }

    void UpdateCameraTarget(VehicleController* vehicle) override;

private:
    void OnVehicleKilled(EventId, EventInfo* info);
    engine::Routine Shake(float magnitude);

    IShakeCameraEffectSettings& shakeSettings;
    engine::SceneObject& cameraTransform;
    engine::Camera& cam;
    engine::Handle<VehicleController> cameraTarget;
    engine::RoutineHandle shaking;
    Dispatcher::Subscriptions subscriptions;
};
