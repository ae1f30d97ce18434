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
    const VehicleController* target = owner.BotAI() ? owner.BotAI()->Target() : nullptr;
    if (!target || !Turret() || !turretRotation.canRotate) return;
    const float aside =
        Dot(Normalized(target->GetObject().Position() - Turret()->Position()), Turret()->Right());
    const float yaw =
        DeltaAngle(0, RotationAngle() + aside * TurretRotationSpeed() * World::Current().DeltaTime());
    if (!turretRotation.limitRotation || (yaw >= turretRotation.min && yaw <= turretRotation.max))
        SetRotationAngle(yaw);
}
