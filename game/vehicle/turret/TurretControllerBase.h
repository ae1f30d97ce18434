#pragma once

#include <vector>

#include "engine/base/Object.h"
#include "game/vehicle/turret/ITurretController.h"

class IAimingController;
class IBattleCamera;
class IProfile;
class VehicleController;

/// The turret of a player's vehicle: it follows the turret input, centres on request and lets its behaviours steer
/// it otherwise. It announces StartTurretRotation and StopTurretRotation for the turret's sound.
class TurretControllerBase : public ITurretController {
public:
    TurretControllerBase(VehicleController& owner, IAimingController& aimingController, IProfile& profile,
                         IBattleCamera& battleCamera, std::vector<ITurretBehaviour*> turretBehaviours,
                         ITurretBaseSettings& turretBaseSettings);

    engine::SceneObject* Turret() const override { return turret.Get(); }
    engine::SceneObject* ShotPoint() const override { return shotPoint.Get(); }
    engine::SceneObject* CannonEnd() const override { return cannonEnd.Get(); }
    engine::Collider* TurretCollider() const override { return turretCollider.Get(); }

    float TurretRotationSpeed() const override;
    float RotationAngle() const override;
    void SetRotationAngle(float yaw) override;
    float TurretRotationValue() const override { return turretRotationValue; }
    void SetTurretRotationValue(float degrees) override { turretRotationValue = degrees; }
    bool TurretCentering() const override { return turretCentering; }
    void SetTurretCentering(bool on) override { turretCentering = on; }

    void Initialize() override {}
    void RotateTurret() override;
    void ResetPosition() override;
    void RemoveBehaviour(ITurretBehaviour& behaviour) override { std::erase(turretBehaviours, &behaviour); }

protected:
    /// The turret's speed for each unit of the vehicle's max speed.
    virtual float TurretRotationSpeedQualifier() const;
    /// Applies this frame's turn.
    virtual void TurretRotation();

    VehicleController& owner;

private:
    bool IsCenteringRequested() const;
    float GetInputRotationValue();
    /// While the camera is zoomed the gun turns with the mouse; otherwise that turns the camera, and the turret follows.
    float GetMouseRotationValue(float maxChange);
    void AnnounceStartOrStop(float yaw);

    IAimingController& aimingController;
    IProfile& profile;
    IBattleCamera& battleCamera;
    std::vector<ITurretBehaviour*> turretBehaviours;
    ITurretBaseSettings& turretBaseSettings;

    engine::Handle<engine::SceneObject> turret, shotPoint, cannonEnd;
    engine::Handle<engine::Collider> turretCollider;
    float turretRotationValue = 0;
    float mouseTurn = 0;  // degrees that the mouse has asked for and the turret has not turned yet
    bool turretCentering = false;
    float lastTurretLocalRotationY = 0;
    bool isTurretIdleFrameBefore = false;
};
