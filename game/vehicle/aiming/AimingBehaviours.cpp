#include "game/vehicle/aiming/AimingBehaviours.h"

#include "engine/graphics/Camera.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/KeymapActions.h"
#include "game/util/Constants.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/aiming/AimingController.h"

using namespace engine;
using enum LockingStates;
using Vequor::Constants::Layer;

void LockingBehaviour::Aiming() {
    if (!aimingController->IsAutoAiming()) {
        if (lockingState != Idle) ResetAim();
        return;
    }
    Step();
    const VehicleController* const locked = aimingController->LockedTarget();
    if (aimingController->HasLockedTarget() && (!locked || locked->IsDestroyed() || !locked->IsAvailable()))
        ResetAim();
}

void LockingBehaviour::ResetAim() {
    lockingState = Idle;
    if (lockedTarget == aimingController->LockedTarget()) aimingController->ResetLockedTarget();
    lockedTarget = nullptr;
}

void LockingBehaviour::Lock(VehicleController& vehicle, Vector3 point) {
    Vector3 local = vehicle.GetObject().PointToLocal(point);
    local.x = 0;
    lockingState = Locked;
    lockedTarget = vehicle;
    aimingController->SetLockedTarget(vehicle, local);
}

// --- AutoAimingBehaviour

void AutoAimingBehaviour::Step() {
    VehicleController* const target = aimingController->Target();
    switch (lockingState) {
        case Idle:
            if (!target || aimingController->HasLockedTarget()) return;
            lockingState = Locking;
            lockingElapsed = LOCKING_TIME;
            lockedTarget = target;
            return;
        case Locking:
            if (!target || lockedTarget != target) return ResetAim();
            lockingElapsed -= World::Current().DeltaTime();
            if (lockingElapsed <= 0) Lock(*target, aimingController->TargetPosition());
            return;
        case Locked:
            if (!target || !aimingController->HasLockedTarget()) ResetAim();
            return;
    }
}

// --- TouchAutoAimingBehaviour

void TouchAutoAimingBehaviour::Step() {
    if (lockingState == Idle) {
        if (InputWrapper::GetButtonDown(KeymapActions::SINGLE_TAP)) LockTappedVehicle();
    } else if (!aimingController->LockedTarget() || !CheckIfVehicleCanBeAimed(lockedTarget.Get()) ||
               IsAlreadyAimed()) {
        ResetAim();
    }
}

void TouchAutoAimingBehaviour::LockTappedVehicle() {
    static const LayerMask raycastMask = {Layer::TERRAIN, Layer::VEHICLES};
    const Ray ray = cameraForRaycast.ScreenToRay(InputWrapper::GetTouchPosition());
    const auto hit = CastRay(ray.origin, ray.direction, cameraForRaycast.farClip, raycastMask);
    VehicleController* const vehicle = hit ? VehicleController::TryGetHitTarget(*hit) : nullptr;
    if (!CheckIfVehicleCanBeAimed(vehicle)) return;
    ResetAim();
    Lock(*vehicle, hit->point);
}

bool TouchAutoAimingBehaviour::CheckIfVehicleCanBeAimed(const VehicleController* vehicle) const {
    return vehicle && !vehicle->IsMain() &&
           AimingController::IsInSight(owner.ShotPoint()->Position(), vehicle->GetObject().Position(),
                                       vehicle->AimBounds());
}

bool TouchAutoAimingBehaviour::IsAlreadyAimed() const {
    const SceneObject& gun = *owner.ShotPoint();
    const Vector3 point =
        aimingController->LockedTarget()->GetObject().PointToWorld(aimingController->LockedTargetPosition());
    return std::abs(MiscTools::AngleSigned(gun.Forward(), point - gun.Position(), gun.Up())) <
           AIMING_PRECISION;
}
