/*
 * Steers the turret and the cannon when the player doesn't. The controller calls Execute after it
 * has read the input and before it turns the turret. Auto-aiming therefore only sets the rotation
 * value, which the controller then applies, whereas the cannon is turned here directly. The
 * turret's speed limits both.
 */
#include "game/vehicle/turret/TurretBehaviours.h"

#include "engine/services/Signals.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/aiming/IAimingController.h"

using namespace engine;

TurretAutoAimingBehaviour::TurretAutoAimingBehaviour(Signals& signalBus) {
    signalBus.Add<PositionFocusedSignal>({this, &TurretAutoAimingBehaviour::ProcessFocusedSignal});
}

void TurretAutoAimingBehaviour::Execute() {
    // At this point the value still holds the player's input, so that input and centering both
    // take precedence. Resetting the smoother makes the next approach start gently again.
    if (std::abs(turretController->TurretRotationValue()) >= 1e-6f || turretController->TurretCentering() ||
        !focusedSignal.HasFocus()) {
        smoother = 0;
        return;
    }
    const float deltaTime = World::Current().DeltaTime();
    smoother = std::min(smoother + deltaTime * SMOOTHER_MULTIPLIER, 1.0f);
    const SceneObject& turret = *turretController->Turret();
    const float angle = MiscTools::AngleSigned(
        turret.Forward(), focusedSignal.FocusPosition() - turret.Position(), turret.Up());
    // At 60 degrees per second, a frame of 0.02 seconds and a smoother of 0.5, the limit is 0.6
    // degrees. A smaller angle is taken whole, so the turret doesn't overshoot.
    const float maxAngle = turretController->TurretRotationSpeed() * deltaTime * smoother;
    turretController->SetTurretRotationValue(Clamp(angle, -maxAngle, maxAngle));
}

void TurretCannonAimingBehaviour::Initialize(ITurretController& controller) {
    turretController = &controller;
    if (controller.Turret()) cannon = controller.Turret()->Find("Cannon");
}

void TurretCannonAimingBehaviour::Execute() {
    if (cannon) MoveCannon();
}

void TurretCannonAimingBehaviour::MoveCannon() {
    float wanted = 0;
    if (const VehicleController* target = aimingController.Target()) {
        const SceneObject& turret = *turretController->Turret();
        wanted = MiscTools::AngleSigned(turret.Forward(), target->GetObject().Position() - turret.Position(),
                                        turret.Right());
    }
    const float missing = wanted - MiscTools::WrapAngle(cannon->LocalEulerAngles().x);
    if (std::abs(missing) < 0.01f) return;
    const float maxStep = turretController->TurretRotationSpeed() * World::Current().DeltaTime();
    const Quaternion step = Quaternion::AngleAxis(Clamp(missing, -maxStep, maxStep), Vector3::Right());
    // Normalizing keeps rounding errors from building up over many small steps.
    cannon->SetLocalRotation(Normalized(cannon->LocalRotation() * step));
}
