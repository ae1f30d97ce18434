/*
 * Flies a guided missile from the gun to a vehicle, explodes it on contact and has the hit
 * reported. Spawning poses and starts it; each frame then moves it in short steps, with a hit
 * check after each step. Exploding ends the flight but keeps the object, with its children
 * switched off, until the damage is confirmed or a timer runs out. Each client runs all this for
 * its own copy, while reporting the damage is left to the owning one.
 */
#include "game/weapons/items/ATGWMissile.h"

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/scene/World.h"
#include "game/audio/AudioDispatcher.h"
#include "game/battle/map/Sight.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/util/CollectionExtensions.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

using namespace engine;

namespace {

constexpr auto kMissile = GunShellInfo::ShellType::Missile_ATGW;
constexpr float HITTING_DISTANCE = 0.25f;  // the radius of its hit sphere
constexpr float HIT_CHECK_RAY_LENGTH = 5;
constexpr float OUT_OF_MAP_DISTANCE = 1500;
constexpr float MIN_DISTANCE_TO_TARGET = 30;  // a shorter shot points straight at its target
constexpr float DESTROY_DURATION = 10;

VehicleController* VehicleOf(const Collider& collider) {
    return collider.GetObject().GetInParents<VehicleController>();
}

}  // namespace

ENGINE_MEMBERS(ATGWMissile, SuperWeapon) {
    members.Required("defaultExplosionEffect", &ATGWMissile::defaultExplosionEffect);
    members.Required("targetExplosionEffect", &ATGWMissile::targetExplosionEffect);
    members.Field("shotSounds", &ATGWMissile::shotSounds);
    members.Field("explosionSounds", &ATGWMissile::explosionSounds);
    members.Field("minSpeed", &ATGWMissile::minSpeed);
    members.Field("maxSpeed", &ATGWMissile::maxSpeed);
    members.Field("rotationMinSpeed", &ATGWMissile::rotationMinSpeed);
    members.Field("rotationMaxSpeed", &ATGWMissile::rotationMaxSpeed);
    members.Field("accelerationDistance", &ATGWMissile::accelerationDistance);
    members.Field("hitMask", &ATGWMissile::hitMask);
}

void ATGWMissile::OnRealtimeInstantiate(const MessageInfo& info) {
    SuperWeapon::OnRealtimeInstantiate(info);
    subscriptions.Add(EventId::VehicleDamageApplied, {this, &ATGWMissile::OnVehicleDamageApplied});
    const Vector3 origin = owner->ShotOrigin();
    // The gun elevates to its target, like a shell's: a missile from a slope would strike the ground before it has turned.
    GetObject().SetPose(origin, target ? Quaternion::LookRotation(TargetPosition() - origin)
                                       : owner->GetShotPoint(*this)->Rotation());
    ShowShot(shotSounds);
    CountShot(kMissile);
    // The shot is shown and counted before this test, so a missile without a target still counts
    // as a shot and explodes at the gun. isFlying stays false, and the timer in Explode removes
    // the object.
    if (!target) {
        LogWarning("Cannot guide missile. Target is null!");
        return Explode(nullptr);
    }
    isLongShot = Distance(TargetPosition(), origin) > MIN_DISTANCE_TO_TARGET;
    isFlying = true;
}

Vector3 ATGWMissile::TargetPosition() {
    if (target) lastTargetPosition = AimPoint();
    return lastTargetPosition;
}

void ATGWMissile::OnFrame() {
    // In steps no longer than the hit sphere is wide: it would tunnel through the ground otherwise.
    const float maxStep = 2 * HITTING_DISTANCE / maxSpeed;
    // At 50 m/s a step lasts 0.01 s and covers at most 0.5 m, so a frame of 0.035 s takes four:
    // three full ones and the 0.005 s left. A hit ends the loop through isFlying.
    for (float left = World::Current().DeltaTime(); isFlying && left > 0; left -= maxStep) {
        const Vector3 before = GetObject().Position();
        Move(std::min(left, maxStep));
        CheckHitting(before);
    }
    if (isFlying && Distance(GetObject().Position(), TargetPosition()) > OUT_OF_MAP_DISTANCE)
        Explode(nullptr);
}

void ATGWMissile::Move(float seconds) {
    SceneObject& object = GetObject();
    const Vector3 toTarget = TargetPosition() - object.Position();
    // Distance flown over distance left, so it reaches 1 about halfway. With 25 m flown and 75 m
    // to go it is 1/3, which gives 30 m/s and 67 degrees per second at the default speeds. The
    // lower bound prevents a division by zero at the target.
    const float progress = Clamp01(flightDistance / std::max(Length(toTarget), HITTING_DISTANCE));
    const bool isStarting = isLongShot && flightDistance < accelerationDistance;
    // Without an available target, or in the first metres of a long shot, it keeps its heading and
    // flies straight on.
    if (target && target->IsAvailable() && !isStarting) {
        const Quaternion wanted = Quaternion::LookRotation(toTarget);
        const float turn = Lerp(rotationMinSpeed, rotationMaxSpeed, progress) * seconds;
        // A short shot has little room to turn at a limited rate, so it faces the target at once
        // in each step.
        object.SetRotation(isLongShot ? RotateTowards(object.Rotation(), wanted, turn) : wanted);
    }
    const float step = Lerp(minSpeed, maxSpeed, progress) * seconds;
    object.SetPosition(object.Position() + object.Forward() * step);
    flightDistance += step;
}

void ATGWMissile::CheckHitting(Vector3 before) {
    touched.clear();
    FindSphereOverlaps(GetObject().Position(), HITTING_DISTANCE, touched, hitMask, Triggers::Ignore);
    // The missile starts at its owner's gun, so the owner's colliders must not set it off.
    std::erase_if(touched,
                  [&](const auto& collider) { return owner && VehicleOf(*collider) == owner.Get(); });
    // A gate's doors are triggers, like the fences that it breaks through.
    if (touched.empty() && !IsHidden(before, GetObject().Position())) return;
    const VehicleController* victim = SelectVictim();
    // Must come before the report, because a confirmation is ignored while isFlying is still true.
    Explode(victim);
    if (victim && IsMine()) ReportDamage(*victim, kMissile);
}

VehicleController* ATGWMissile::SelectVictim() const {
    const auto distanceTo = [&](const VehicleController* vehicle) {
        return vehicle ? Distance(vehicle->GetObject().Position(), GetObject().Position()) : INFINITY;
    };
    VehicleController* nearest = nullptr;
    for (const auto& collider : touched) {
        VehicleController* vehicle = VehicleOf(*collider);
        if (vehicle && vehicle == target.Get()) return vehicle;
        // Ground and walls have no vehicle and count as infinitely far, so they never replace a
        // vehicle already found.
        if (distanceTo(vehicle) < distanceTo(nearest)) nearest = vehicle;
    }
    return nearest;
}

void ATGWMissile::Explode(const VehicleController* victim) {
    isFlying = false;
    SceneObject& object = GetObject();
    for (SceneObject* child : object.Children())
        child->SetActive(false);

    // The ray starts behind the missile, which may be inside the hull already.
    const Vector3 tail = object.Position() - object.Forward() * (2 * HITTING_DISTANCE);
    const auto hit = victim ? CastRay(tail, object.Forward(), HIT_CHECK_RAY_LENGTH, hitMask, Triggers::Ignore)
                            : std::nullopt;
    const bool isOnVictim = hit && hit->Object().IsDescendantOf(victim->GetObject());
    if (victim && !isOnVictim) {  // a graze; the victim takes the damage all the same
        LogWarning("Victim ({0}) and hit transform ({1}) are not matching!", victim->GetObject().Name(),
                   hit ? hit->Object().Name() : "");
    }
    // A hit on the victim implies that the ray found something, so its point and normal can be
    // read here.
    if (isOnVictim)
        EffectPoolDispatcher::GetFromPool(targetExplosionEffect, hit->point,
                                          Quaternion::LookRotation(hit->normal));
    else
        EffectPoolDispatcher::GetFromPool(defaultExplosionEffect, object.Position(), object.Rotation());
    audioDispatcher->PlayClipAtPosition(CollectionExtensions::GetRandomItemOrDefault(explosionSounds),
                                        AudioChannel::Explosion, object.Position());
    // The fallback for an explosion that no damage confirmation follows, such as one on the
    // ground.
    CallLater({this, &ATGWMissile::DestroyForAllIfMine}, DESTROY_DURATION);
}

void ATGWMissile::OnVehicleDamageApplied(EventId, EventInfo* info) {
    // One that still flies is not the missile that this confirms.
    if (isFlying) return;
    const auto hit = info->As<DamageReport>();
    if (hit.attackerId == instantiationData.OwnerId && hit.shellType == kMissile) DestroyForAllIfMine();
}
