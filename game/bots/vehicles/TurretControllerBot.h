#pragma once

#include "game/model/records/BotBehaviourType.h"
#include "game/vehicle/turret/TurretControllerBase.h"

/// Turns a bot's turret towards its AI's target, within the arc of its kind. It stands still until it is initialized.
class TurretControllerBot : public TurretControllerBase {
public:
    using TurretControllerBase::TurretControllerBase;

    /// The owner must be a TankBotControllerVL.
    void Initialize() override;
    void RotateTurret() override;

protected:
    float TurretRotationSpeedQualifier() const override;

private:
    VQ::Bots::BotBehaviourType::TurretRotation turretRotation;
};
