/*
 * Decides when the aiming controller's lock is taken and given up: one behaviour waits until a
 * target has stayed in the sight, the other reacts to a tap. The shared Aiming checks the
 * profile's setting, runs the subclass's Step and then drops a lock whose vehicle is gone. Lock
 * and ResetAim change the behaviour's own state together with the controller's lock.
 */
#include "game/vehicle/aiming/AimingBehaviours.h"

#include "engine/graphics/Camera.h"
#include "engine/interface/Pointer.h"
#include "engine/physics/Collider.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/map/Sight.h"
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
        // If the setting goes off during a lock, this lets go once; after that the state is Idle.
        if (lockingState != Idle) ResetAim();
        return;
    }
    Step();
    const VehicleController* const locked = aimingController->LockedTarget();
    // HasLockedTarget stays true for a vehicle that has gone while the pointer is null, which
    // tells a dead lock from no lock.
    if (aimingController->HasLockedTarget() && (!locked || locked->IsDestroyed() || !locked->IsAvailable()))
        ResetAim();
}

void LockingBehaviour::ResetAim() {
    lockingState = Idle;
    // The comparison has to come before the handle is cleared, because it decides whose lock this
    // is.
    if (lockedTarget == aimingController->LockedTarget()) aimingController->ResetLockedTarget();
    lockedTarget = nullptr;
}

void LockingBehaviour::Lock(VehicleController& vehicle, Vector3 point) {
    Vector3 local = vehicle.GetObject().PointToLocal(point);
    // The point is kept in the vehicle's space and so moves with it. A hit at (1.2, 0.8, -2)
    // becomes (0, 0.8, -2).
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
            // Despite its name it counts down: with steps of 0.02 s the thirteenth one locks.
            lockingElapsed = LOCKING_TIME;
            lockedTarget = target;
            return;
        case Locking:
            // A change of target goes back to Idle, so the next vehicle has to stay in the sight
            // for the full time.
            if (!target || lockedTarget != target) return ResetAim();
            lockingElapsed -= World::Current().DeltaTime();
            if (lockingElapsed <= 0) Lock(*target, aimingController->TargetPosition());
            return;
        case Locked:
            // Any target keeps the lock here, even if it is another vehicle than the locked one.
            if (!target || !aimingController->HasLockedTarget()) ResetAim();
            return;
    }
}

// --- TouchAutoAimingBehaviour

void TouchAutoAimingBehaviour::Step() {
    // Taps are read only while nothing is locked. The null check below must stay ahead of
    // IsAlreadyAimed, which dereferences the locked target.
    if (lockingState == Idle) {
        if (InputWrapper::GetButtonDown(KeymapActions::SINGLE_TAP)) LockTappedVehicle();
    } else if (!aimingController->LockedTarget() || !CheckIfVehicleCanBeAimed(lockedTarget.Get()) ||
               IsAlreadyAimed()) {
        ResetAim();
    }
}

void TouchAutoAimingBehaviour::LockTappedVehicle() {
    const Vector2 tap = InputWrapper::GetTouchPosition();
    std::optional<RayHit> hit = CastRayAt(tap);
    // The exact ray has precedence; the search around the finger is the fallback when it meets
    // nothing that can be aimed at.
    if (!hit || !CheckIfVehicleCanBeAimed(VehicleController::TryGetHitTarget(*hit))) hit = FindEnemyNear(tap);
    if (!hit) return;
    ResetAim();
    // Both ways to a hit have established that it belongs to a vehicle, so the pointer is not null
    // here.
    Lock(*VehicleController::TryGetHitTarget(*hit), hit->point);
}

std::optional<RayHit> TouchAutoAimingBehaviour::CastRayAt(Vector2 screenPoint) const {
    static const LayerMask raycastMask = {Layer::TERRAIN, Layer::VEHICLES};
    Ray ray = cameraForRaycast.ScreenToRay(screenPoint);
    // Scenery between the camera and the own tank dissolves, and takes no taps.
    const Vector3 turret = owner.Turret()->Position();
    // The dot product is how far along the ray the turret lies, so the cast starts level with the
    // own tank.
    if (IsHidden(ray.origin, turret)) ray.origin = ray.At(Dot(turret - ray.origin, ray.direction));
    return CastRay(ray.origin, ray.direction, cameraForRaycast.farClip, raycastMask);
}

std::optional<RayHit> TouchAutoAimingBehaviour::FindEnemyNear(Vector2 tap) const {
    const Ray ray = cameraForRaycast.ScreenToRay(tap);
    float reach = Pointer::FingerSize() / 2;
    std::optional<RayHit> nearest;
    for (const Handle<VehicleController>& enemy : BattleController::vehicles->GetVehicleEnemies(owner)) {
        if (!enemy || !enemy->IsAvailable() || !enemy->Bumper() || !CheckIfVehicleCanBeAimed(enemy.Get()))
            continue;
        // The point of the tap's ray that is level with the enemy; the bumper's closest point to
        // it is the edge facing the tap.
        const Vector3 beside = ray.At(Dot(enemy->GetObject().Position() - ray.origin, ray.direction));
        const Vector3 edge = cameraForRaycast.WorldToScreen(enemy->Bumper()->ClosestPoint(beside));
        const float distance = Distance({edge.x, edge.y}, tap);
        if (edge.z <= 0 || distance >= reach) continue;

        const Vector3 turret = cameraForRaycast.WorldToScreen(enemy->Turret()->Position());
        const auto hit = CastRayAt({turret.x, turret.y});
        if (!hit || VehicleController::TryGetHitTarget(*hit) != enemy.Get()) continue;  // it is hidden
        // Shrinks only after the visibility test, so a hidden enemy cannot displace a visible one.
        // With a finger size of 80 the reach starts at 40; an enemy at 25 lowers it to 25, and one
        // at 30 is then skipped.
        reach = distance;
        nearest = hit;
    }
    return nearest;
}

// Accepts null, which callers pass on when a hit belongs to no vehicle.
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
