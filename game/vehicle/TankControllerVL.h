#pragma once

#include <optional>

#include "game/vehicle/TankController.h"
#include "game/vehicle/VehicleStateDispatcher.h"
#include "game/vehicle/physics/VehicleForceApplier.h"

namespace VehicleOptions {
class IValueModifier;
}
namespace VQ::Physics {
class VehicleAccelerationHandler;
}
class IBattleCamera;
class SkidmarksPoint;
class TransmissionController;

/// The tank of this game: throttle and steering have inertia, the gun fires shells, and shots and hits rock the hull.
class TankControllerVL : public TankController {
    ENGINE_CLASS(TankControllerVL)
public:
    void InitializeVehicle() override;

    engine::Vector3 AngularVelocity() const override;
    float YAxisControl() const override;
    float XAxisAcceleration() override { return axisAcceleration.x; }
    float YAxisAcceleration() override { return axisAcceleration.y; }
    float RotationSpeed() const override { return MaxSpeed() * rotationSpeedQualifier * axisAcceleration.x; }
    float ZoomRotationSpeed() const override;

    bool PrimaryFire() override;
    void StartBurst() override;
    /// Fires one shell, whatever the state of the gun.
    engine::Task<> DoPrimaryFireAsync();

    void AnimateClone() override;
    void StoreCloneRotation() override;

    // --- From the template, for the vehicle's sound controller
    std::shared_ptr<engine::SoundClip> idleSound, trackSound, accelerationSound, reloadingSound, reverseSound;

protected:
    void OnPhysicsStep() override;

    void MovePlayer() override;
    void Respawn(engine::Vector3 position, engine::Quaternion rotation, bool restoreLife) override;
    void PlayExplosionSound() override;
    void OnShellHit(EventId id, EventInfo* info) override;

    /// Advances the smoothed steering or throttle towards its input by one time step, and returns it.
    float CalcXAxisAcceleration();
    float CalcYAxisAcceleration();

private:
    static constexpr float SHOOT_ACCELERATION_MULTIPLIER = 35;
    static constexpr float DAMAGE_ACCELERATION_MULTIPLIER = 50;

    /// Moves an axis by `step` per second, `inertia` times as fast when it eases back towards zero.
    float Accelerate(float oldValue, float newValue, float step, float inertia, bool isSteering);
    void DrawSkidmarks();
    void OnStartBurstFire(EventId, EventInfo* info);

    // --- From the template
    float xAxisAccelerationStep = 4, yAxisAccelerationStep = 1.5f;
    float xAxisInertion = 1.2f, yAxisInertion = 2;
    float yAxisChangingDirectionInertion = 5;  // factor while the input opposes the value, on both axes
    float rotationSpeedInZoom = 20;

    IBattleCamera* battleCamera = nullptr;
    std::vector<VehicleOptions::IValueModifier*> movementModifiers;

    engine::Vector2 axisAcceleration;  // smoothed steering and throttle
    VehicleStateDispatcher stateDispatcher;
    engine::Handle<TransmissionController> transmissionController;
    // Recoil and hits go to the first when the template has it, else to the second.
    engine::Handle<VQ::Physics::VehicleAccelerationHandler> accelerationHandler;
    std::optional<VQ::Physics::VehicleForceApplier> vehicleForceApplier;

    std::vector<engine::Handle<SkidmarksPoint>> skidmarkPoints;  // empty when none are drawn
    bool isChoppedSkidmarks = false;

    // A copy's turning is not streamed but estimated from its rotation.
    engine::Quaternion lastRotation;
    double lastRotationTime = 0;
    engine::Vector3 cloneAngularVelocity;
};
