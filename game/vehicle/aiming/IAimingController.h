#pragma once

#include "engine/base/Enum.h"
#include "engine/base/Math.h"

class VehicleController;

/// The aiming mode in the player's profile.
ENGINE_ENUM(AutoAimingType, WithoutAutoAiming = 0, AutoAiming = 1)

/// Finds the enemy that one vehicle's gun points at (the target), and holds the vehicle that its turret follows (the
/// locked target).
class IAimingController {
public:
    virtual ~IAimingController() = default;

    /// Once, when the vehicle has its shot point and colliders.
    virtual void Initialize() = 0;
    /// One step: finds the target, then runs the behaviours. Changes are announced as TargetAimed.
    virtual void Aiming() = 0;
    /// The first half of that. A copy aims with it when it fires.
    virtual void RegularAiming() = 0;
    /// Relative to the position of the vehicle's body.
    virtual engine::Bounds AimBounds() const = 0;

    // --- The target
    bool HasTarget() const { return Target() != nullptr; }
    virtual VehicleController* Target() const = 0;
    /// The aimed point in the world, and whether it lies on a crit zone. Both outlast the target.
    virtual engine::Vector3 TargetPosition() const = 0;
    virtual void SetTargetPosition(engine::Vector3 position) = 0;
    virtual bool CritZoneAimed() const = 0;
    virtual void ResetTarget() = 0;

    // --- The lock. Changes are announced as PositionFocusedSignal.
    virtual bool IsAutoAiming() const = 0;
    /// Stays true until the lock is reset, even when the locked vehicle has gone.
    virtual bool HasLockedTarget() const = 0;
    virtual VehicleController* LockedTarget() const = 0;
    /// In the locked vehicle's space.
    virtual engine::Vector3 LockedTargetPosition() const = 0;
    virtual void SetLockedTarget(VehicleController& vehicle, engine::Vector3 localPoint) = 0;
    virtual void ResetLockedTarget() = 0;
    /// Drops the lock and resets the behaviours.
    virtual void ResetAim() = 0;
};

/// Makes and releases locks; it runs after the target was found in each step.
class IAimingControllerBehaviour {
public:
    virtual ~IAimingControllerBehaviour() = default;
    virtual void Initialize(IAimingController& controller) = 0;
    virtual void Aiming() = 0;
    virtual void ResetAim() = 0;
};
