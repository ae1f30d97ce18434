#pragma once

#include <optional>
#include <vector>

#include "engine/physics/Queries.h"
#include "game/vehicle/aiming/IAimingController.h"

namespace engine {
class Signals;
}
class IProfile;
class PositionFocusedSignal;

/// The player only aims left and right. The target is the nearest enemy that the gun's vertical plane cuts and that
/// a ray from the shots' origin reaches; the gun's elevation follows from that.
class AimingController : public IAimingController {
public:
    static constexpr float AIM_BOUNDS_HEIGHT = 50;
    /// Nearer than this squared distance an enemy only has to be in front, not inside the shooting cone.
    static constexpr float CHECK_DOT_THRESHOLD = 60;

    /// It listens as long as the scope of `signalBus` lives, which has to own it.
    AimingController(VehicleController& owner, IProfile& profile,
                     std::vector<IAimingControllerBehaviour*> behaviours, engine::Signals& signalBus);

    void Initialize() override;
    void Aiming() override;
    void RegularAiming() override;
    engine::Bounds AimBounds() const override { return aimBounds; }

    VehicleController* Target() const override;
    engine::Vector3 TargetPosition() const override { return targetPosition; }
    void SetTargetPosition(engine::Vector3 position) override { targetPosition = position; }
    bool CritZoneAimed() const override { return critZoneAimed; }
    void ResetTarget() override { SetTarget(nullptr); }

    bool IsAutoAiming() const override;
    bool HasLockedTarget() const override { return !lockedTarget.IsUnset(); }
    VehicleController* LockedTarget() const override;
    engine::Vector3 LockedTargetPosition() const override { return lockedTargetPosition; }
    void SetLockedTarget(VehicleController& vehicle, engine::Vector3 localPoint) override;
    void ResetLockedTarget() override;
    void ResetAim() override;

    /// Whether the ray from `origin` through `point` crosses the box. False, with a warning, when either is NaN.
    static bool IsInSight(engine::Vector3 origin, engine::Vector3 point, const engine::Bounds& box);

private:
    struct CheckedVehicle {
        VehicleController* vehicle;
        float sqrDistance;
        engine::Vector3 centerWorldPos;  // its bumper's centre, moved sideways into the gun's vertical plane
    };

    engine::Bounds CalculateEntireAimBounds() const;
    void CollectAimedVehicles();
    std::optional<engine::RayHit> CheckVehZoneHit(const CheckedVehicle& candidate) const;
    void SetTarget(VehicleController* vehicle);
    void ProcessFocusedSignal(const PositionFocusedSignal& signal);

    VehicleController& owner;
    IProfile& profile;
    const std::vector<IAimingControllerBehaviour*> aimingControllerBehaviours;
    engine::Signals& signalBus;

    engine::Handle<engine::SceneObject> shotPoint;
    float maxShootAngleCos = 0;
    engine::Bounds aimBounds;
    // Of the current step
    engine::Vector3 shotOrigin;
    std::vector<CheckedVehicle> candidates;  // kept for its memory

    engine::Handle<VehicleController> target, lockedTarget;
    int targetId = 0;  // to announce the loss of a target that has gone
    engine::Vector3 targetPosition, lockedTargetPosition;
    bool critZoneAimed = false;
};
