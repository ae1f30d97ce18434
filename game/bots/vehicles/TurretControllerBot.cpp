/*
 * Turns the turret towards the target the AI follows, by a limited step per frame, and keeps it
 * within the arc copied from the owner's kind.
 */
#include "game/bots/vehicles/TurretControllerBot.h"

#include "game/bots/ai/BotAI.h"
#include "game/bots/vehicles/TankBotControllerVL.h"

using namespace engine;

void TurretControllerBot::Initialize() {
    turretRotation = dynamic_cast<TankBotControllerVL&>(owner).TurretRotation();
}

float TurretControllerBot::TurretRotationSpeedQualifier() const {
    return owner.TurretRotationSpeedQualifier();
}

void TurretControllerBot::RotateTurret() {
    const VehicleController* target = owner.BotAI() ? owner.BotAI()->FollowedTarget() : nullptr;
    if (!target || !Turret() || !turretRotation.canRotate) return;
    const Vector3 toTarget = Turret()->PointToLocal(target->GetObject().Position());
    const float maxChange = TurretRotationSpeed() * World::Current().DeltaTime();
    // With a target 30 degrees to the right and a speed of 40 degrees per second, a 0.05 second
    // frame turns it by 2.
    const float change = Clamp(std::atan2(toTarget.x, toTarget.z) * kDegrees, -maxChange, maxChange);
    // Wrapped around 0 before it is compared with the limits: 182 becomes -178.
    const float yaw = DeltaAngle(0, RotationAngle() + change);
    SetRotationAngle(turretRotation.limitRotation ? Clamp(yaw, turretRotation.min, turretRotation.max) : yaw);
}
