/*
 * Holds the vehicle that a behaviour follows and finds the pivot 0.7 above its turret, along the
 * turret's own up axis.
 */
#include "game/vehicle/camera/CameraBehaviour.h"

#include "game/vehicle/VehicleController.h"

void CameraBehaviour::UpdateCameraTarget(VehicleController* vehicle) {
    cameraTarget = vehicle;
}

engine::Vector3 CameraBehaviour::Pivot() const {
    constexpr float kAboveTurret = 0.7f;
    const engine::SceneObject& turret = *cameraTarget->Turret();
    return turret.Position() + turret.Up() * kAboveTurret;
}
