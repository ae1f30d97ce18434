#pragma once

#include "engine/scene/Routine.h"
#include "game/app/Dispatcher.h"
#include "game/vehicle/camera/IBattleCamera.h"

namespace engine {
class Camera;
}

/// The camera jolts with each shot of the player's gun. Both effects may run at once: this one rotates the camera, the
/// ShakeCameraEffect moves it.
class RecoilCameraEffect : public IBattleCameraEffect {
public:
    explicit RecoilCameraEffect(engine::Camera& cam);
    ~RecoilCameraEffect() override { jolting.Stop(); }

    void UpdateCameraTarget(VehicleController*) override {}

private:
    void OnMyVehicleShots(EventId, EventInfo* info);
    engine::Routine Jolt();

    engine::Camera& cam;
    engine::RoutineHandle jolting;
    Dispatcher::Subscriptions subscriptions;
};
