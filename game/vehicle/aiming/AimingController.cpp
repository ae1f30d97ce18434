/*
 * Finds the enemy that the gun can hit and keeps the lock that behaviours place on a vehicle. Each
 * step collects the enemies in front of the gun, nearest first, and casts rays until one is
 * hittable; then the behaviours run and may change the lock. Target and lock are separate: changes
 * of the first go out through Dispatcher, changes of the second as a PositionFocusedSignal. Such a
 * signal from another sender makes this controller drop its own lock. Until Initialize has stored
 * a shot point, Aiming does nothing.
 */
#include "game/vehicle/aiming/AimingController.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Geometry.h"
#include "engine/services/Signals.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/map/Sight.h"
#include "game/hud/BattleGUI.h"
#include "game/model/IProfile.h"
#include "game/util/Constants.h"
#include "game/util/PositionFocusedSignal.h"
#include "game/util/math/GeometryExtensions.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/turret/ITurretController.h"

using namespace engine;
using namespace Vequor::Constants;

AimingController::AimingController(VehicleController& owner, IProfile& profile,
                                   std::vector<IAimingControllerBehaviour*> behaviours, Signals& signalBus)
    : owner(owner),
      profile(profile),
      aimingControllerBehaviours(std::move(behaviours)),
      signalBus(signalBus) {
    // The behaviours are held as bare pointers and are not deleted here, so they have to live as
    // long as this controller uses them.
    for (IAimingControllerBehaviour* behaviour : aimingControllerBehaviours)
        behaviour->Initialize(*this);
    signalBus.Add<PositionFocusedSignal>({this, &AimingController::ProcessFocusedSignal});
}

void AimingController::Initialize() {
    shotPoint = owner.ShotPoint();
    // Stored as a cosine so that the cone test needs just a dot product per enemy. 60 degrees give
    // 0.5, and a narrower cone gives a larger value.
    maxShootAngleCos = std::cos(owner.MaxShootAngle() * kRadians);
    aimBounds = CalculateEntireAimBounds();
}

Bounds AimingController::CalculateEntireAimBounds() const {
    if (owner.BoundColliders().empty()) return {};
    Bounds bounds = owner.BoundColliders().front()->WorldBounds();
    for (const Handle<Collider>& collider : owner.BoundColliders())
        bounds.Include(collider->WorldBounds());
    // Square, so that it fits however the vehicle turns.
    const float extent = std::max(bounds.extents.x, bounds.extents.z);
    // Half sizes of 1.6 by 3.4 become 3.4 both ways. The half height is 25 whatever the colliders
    // measure, and the centre becomes an offset from the body.
    return {bounds.center - owner.Body()->Position(), {extent, AIM_BOUNDS_HEIGHT / 2, extent}};
}

void AimingController::Aiming() {
    if (!shotPoint) return;
    RegularAiming();
    for (IAimingControllerBehaviour* behaviour : aimingControllerBehaviours)
        behaviour->Aiming();
}

// --- The target

VehicleController* AimingController::Target() const {
    return target.Get();
}

void AimingController::RegularAiming() {
    CollectAimedVehicles();
    // The candidates are sorted by distance, so the first one that can be hit is the nearest and
    // ends the search.
    for (const CheckedVehicle& candidate : candidates) {
        const std::optional<RayHit> hit = CheckVehZoneHit(candidate);
        if (!hit) continue;
        targetPosition = hit->point;
        critZoneAimed = hit->Object().Tag() == Tag::CRIT_ZONE;
        if (owner.IsMain()) BattleGUI::SetTargetGunSight(hit->point, 0);
        return SetTarget(candidate.vehicle);
    }
    ResetTarget();
}

bool AimingController::IsInSight(Vector3 origin, Vector3 point, const Bounds& box) {
    const Vector3 direction = Normalized(point - origin);
    if (Vector3Extensions::IsNaNAny(point - origin)) {
        LogWarning("<color=orange>[IsNaNinRay]  Error ray! ray.direction={0}; ray.origin={1}; </color>",
                   Format("({0}, {1}, {2})", direction.x, direction.y, direction.z),
                   Format("({0}, {1}, {2})", origin.x, origin.y, origin.z));
        return false;
    }
    // A ray that misses the box yields no finite entry distance.
    return std::isfinite(SlabRay(origin, direction).Enter(box.Min(), box.Max(), INFINITY));
}

// Fills the candidates and the shot origin that CheckVehZoneHit reads, so it has to run first in
// each step.
void AimingController::CollectAimedVehicles() {
    constexpr float kMaxAimAboveHullCenter = 0.2f;
    candidates.clear();
    shotOrigin = owner.ShotOrigin();
    const Vector3 forward = shotPoint->Forward(), right = shotPoint->Right();
    for (const Handle<VehicleController>& enemy : BattleController::vehicles->GetVehicleEnemies(owner)) {
        if (!enemy || !enemy->IsAvailable() || !enemy->Bumper()) continue;
        const Vector3 position = enemy->GetObject().Position(), toEnemy = position - shotOrigin;
        // The threshold is squared, about 7.7 units. An enemy 5 away (25) passes anywhere in the
        // front half; one 10 away (100) has to be inside the cone.
        const float minDot = LengthSquared(toEnemy) < CHECK_DOT_THRESHOLD ? 0 : maxShootAngleCos;
        if (Dot(forward, Normalized(toEnemy)) < minDot) continue;

        const Bounds box = enemy->Bumper()->WorldBounds();
        Vector3 center = box.center;
        // A tall bumper's centre lies above the hull, where a ray can pass beside the turret.
        if (const Collider* hull = enemy->BodyCollider())
            center.y = std::min(center.y, hull->WorldBounds().center.y + kMaxAimAboveHullCenter);
        // Takes out the sideways part: a centre 1 to the right of the gun's vertical plane moves 1
        // to the left. If the ray through it still crosses the bumper's box, the gun needs only
        // elevation to hit.
        center -= right * Dot(right, center - shotOrigin);
        if (IsInSight(shotOrigin, center, box))
            candidates.push_back(
                {enemy.Get(), LengthSquared(position - owner.GetObject().Position()), center});
    }
    // The distance is measured from the own vehicle's position, not from the shot origin.
    std::ranges::sort(candidates, {}, &CheckedVehicle::sqrDistance);
}

std::optional<RayHit> AimingController::CheckVehZoneHit(const CheckedVehicle& candidate) const {
    // The first ray sees only scenery and bumpers; the second one finds the armour behind the bumper.
    static const LayerMask hitMask = {Layer::TERRAIN, Layer::IGNORE_RAYCAST};
    const VehicleController& vehicle = *candidate.vehicle;
    const Vector3 direction = Normalized(candidate.centerWorldPos - shotOrigin);
    const auto first =
        CastRay(shotOrigin, direction, owner.MaxAimDistance(), hitMask, Triggers::Ignore, &owner.Rb());
    // The first thing met has to be the candidate itself; terrain or another tank in between rules
    // it out.
    if (!first || first->Body() != &vehicle.Rb() || IsHidden(shotOrigin, first->point)) return std::nullopt;

    // Starts one unit before the bumper hit, so that armour level with the bumper's surface does
    // not lie behind the start of the ray.
    const Ray ray{first->point - direction, direction};
    const Collider* const turret =
        vehicle.TurretController() ? vehicle.TurretController()->TurretCollider() : nullptr;
    RayHit hit;
    // The hull is tried first, and the turret counts only when the ray misses the hull.
    for (const Collider* part : {static_cast<const Collider*>(vehicle.BodyCollider()), turret}) {
        if (part && part->CastRay(ray, owner.MaxAimDistance() - first->distance, hit)) return hit;
    }
    return std::nullopt;
}

void AimingController::SetTarget(VehicleController* vehicle) {
    // A handle whose vehicle has gone is not unset, so the loss of a vanished target still gets
    // past the next line and is announced.
    const bool hadTarget = !target.IsUnset();
    if (vehicle ? target == vehicle : !hadTarget) return;
    const Handle<VehicleController> previous = std::exchange(target, vehicle);
    // The id is remembered apart from the handle, because a vehicle that has gone can no longer be
    // asked for it.
    const int previousId = std::exchange(targetId, vehicle ? vehicle->PlayerId() : 0);

    const bool isMain = owner.IsMain();
    if (vehicle && isMain) {
        // When the target changes from A to B, B is announced as aimed before A is announced as
        // lost, so listeners have to compare the ids.
        vehicle->SetIsMarked(true);
        Dispatcher::Send(EventId::TargetAimed, TargetEvent{owner.PlayerId(), targetId, true});
    }
    if (!hadTarget) return;
    if (previous && isMain) previous->SetIsMarked(false);
    Dispatcher::Send(EventId::TargetAimed, TargetEvent{owner.PlayerId(), previousId, false});
}

// --- The lock

bool AimingController::IsAutoAiming() const {
    return profile.AutoAimingType() == static_cast<int>(AutoAimingType::AutoAiming);
}

VehicleController* AimingController::LockedTarget() const {
    return lockedTarget.Get();
}

void AimingController::SetLockedTarget(VehicleController& vehicle, Vector3 localPoint) {
    // Updated even when the vehicle is already locked. The function sent with the signal reads
    // this member at each call, so it follows without a new signal.
    lockedTargetPosition = localPoint;
    if (lockedTarget == &vehicle) return;
    lockedTarget = vehicle;
    signalBus.Fire(PositionFocusedSignal(true, this, [this] {
        return lockedTarget ? lockedTarget->GetObject().PointToWorld(lockedTargetPosition) : targetPosition;
    }));
}

void AimingController::ResetLockedTarget() {
    lockedTargetPosition = {};
    // Asks for the lock rather than the vehicle, so that the end of the focus is also signalled
    // when the locked vehicle has gone.
    if (!HasLockedTarget()) return;
    lockedTarget = nullptr;
    signalBus.Fire(PositionFocusedSignal(false, this));
}

void AimingController::ResetAim() {
    for (IAimingControllerBehaviour* behaviour : aimingControllerBehaviours)
        behaviour->ResetAim();
    // Catches a lock that none of the behaviours recognised as its own; otherwise it has nothing
    // left to signal.
    ResetLockedTarget();
}

void AimingController::ProcessFocusedSignal(const PositionFocusedSignal& signal) {
    // The controller's own signals come back over the same bus. Without this check a new lock
    // would release itself at once.
    if (!signal.CheckForSender(this)) ResetAim();
}
