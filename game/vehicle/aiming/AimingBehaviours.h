// The aim assists of a player's vehicle. They share the aiming controller's one lock, and work only while the
// profile has auto aiming on.
#pragma once

#include <optional>

#include "engine/base/Object.h"
#include "engine/physics/Queries.h"
#include "game/vehicle/aiming/IAimingController.h"

namespace engine {
class Camera;
}

ENGINE_ENUM(LockingStates, Idle = 0, Locking = 1, Locked = 2)

class LockingBehaviour : public IAimingControllerBehaviour {
public:
    LockingStates LockingState() const { return lockingState; }

    void Initialize(IAimingController& controller) final { aimingController = &controller; }
    void Aiming() final;
    /// Releases the controller's lock only when that is this behaviour's.
    void ResetAim() final;

protected:
    /// One step of the state machine.
    virtual void Step() = 0;
    /// Locks onto a point in the world, moved sideways to the vehicle's centre line.
    void Lock(VehicleController& vehicle, engine::Vector3 point);

    IAimingController* aimingController = nullptr;
    LockingStates lockingState = LockingStates::Idle;
    engine::Handle<VehicleController> lockedTarget;
};

/// Locks onto a target that stays in the sight for a moment, and holds it until it leaves the sight.
class AutoAimingBehaviour : public LockingBehaviour {
public:
    static constexpr float LOCKING_TIME = 0.25f;

private:
    void Step() override;

    float lockingElapsed = 0;  // seconds left
};

/// Locks onto a tapped vehicle until the gun points at it.
class TouchAutoAimingBehaviour : public LockingBehaviour {
public:
    static constexpr float AIMING_PRECISION = 1;  // degrees

    TouchAutoAimingBehaviour(VehicleController& owner, engine::Camera& cameraForRaycast)
        : owner(owner), cameraForRaycast(cameraForRaycast) {}

private:
    void Step() override;
    void LockTappedVehicle();
    std::optional<engine::RayHit> CastRayAt(engine::Vector2 screenPoint) const;
    /// A finger covers more than a distant tank: the visible enemy whose edge is nearest, within its reach.
    std::optional<engine::RayHit> FindEnemyNear(engine::Vector2 tap) const;
    bool CheckIfVehicleCanBeAimed(const VehicleController* vehicle) const;
    bool IsAlreadyAimed() const;

    VehicleController& owner;
    engine::Camera& cameraForRaycast;
};
