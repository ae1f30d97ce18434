/*
 * Throws a series of grenades from the gun at a fixed interval, each on a ballistic arc to where
 * the target is expected to be. The launcher copies each grenade from a template, prepares it with
 * Init and sends it off with Throw. A grenade ignores contacts until it is armed, then explodes on
 * a touch, at a closed gate or after a time limit, and tells its launcher where. The launcher
 * counts these explosions, reports the damage on the owning client and is removed after the last
 * one.
 */
#include "game/weapons/items/GrenadeLauncher.h"

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Queries.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/World.h"
#include "game/audio/AudioDispatcher.h"
#include "game/battle/map/Sight.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/Constants.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

namespace {

constexpr auto kGrenade = GunShellInfo::ShellType::Grenade_AGS;
constexpr float kUnguidedDistance = 75;
constexpr float kMinFlightSeconds = 0.02f;
// A grenade that misses the ground between two physics steps would fall, and keep its launcher, for ever.
constexpr float kMaxOverrunSeconds = 3;

}  // namespace

ENGINE_MEMBERS(GrenadeLauncher, SuperWeapon) {
    members.Required("grenadeTemplate", &GrenadeLauncher::grenadeTemplate);
    members.Field("shotSounds", &GrenadeLauncher::shotSounds);
    members.Field("grenadesAmount", &GrenadeLauncher::grenadesAmount);
    members.Field("throwDelay", &GrenadeLauncher::throwDelay);
}

void GrenadeLauncher::OnRealtimeInstantiate(const MessageInfo& info) {
    SuperWeapon::OnRealtimeInstantiate(info);
    AttachToShotPoint();
    if (!target) LogWarning("Cannot guide grenade launcher. Target is null!");
    // The aim for a launcher without a target. Otherwise Throwing overwrites it, and the last
    // point aimed at stays in use once the target has gone.
    aimPosition = GetObject().Position() + GetObject().Forward() * kUnguidedDistance;
    CallEvery({this, &GrenadeLauncher::Throwing}, 0, throwDelay);
}

void GrenadeLauncher::Throwing() {
    // Checked before the throw, so with 3 grenades it is the fourth call that stops the timer.
    if (thrownCount == grenadesAmount) return CancelAllCalls();
    ++thrownCount;
    Vector3 aimVelocity;
    if (target && target->IsAvailable()) {
        aimPosition = AimPoint();
        aimVelocity = target->Rb().Velocity();
    }
    NewTree copy = grenadeTemplate.Asset()->Copy();
    copy.Root().SetPose(owner->ShotOrigin(), GetObject().Rotation());
    Grenade& grenade = *copy.Place().Get<Grenade>();
    grenade.Init(*this, *consumableInfoModel, *audioDispatcher);
    grenade.Throw(aimPosition, aimVelocity);
    ShowShot(shotSounds);
    CountShot(kGrenade);
}

void GrenadeLauncher::SendDamage(Vector3 position) {
    if (IsMine()) {
        std::vector<Handle<Collider>> colliders;
        FindSphereOverlaps(position, consumableInfoModel->Item().Radius(), colliders,
                           {Vequor::Constants::Layer::VEHICLES});
        std::vector<Handle<VehicleController>> victims;
        for (const auto& collider : colliders) {
            const Handle<VehicleController> vehicle = collider->GetObject().GetInParents<VehicleController>();
            // A vehicle may have several colliders in the sphere, but takes the damage of one
            // grenade once.
            if (vehicle && std::ranges::count(victims, vehicle) == 0) victims.push_back(vehicle);
        }
        for (const auto& victim : victims)
            ReportDamage(*victim, kGrenade);
    }
    // Counted on each client, though only the owner's count removes the launcher. This relies on
    // each grenade reporting exactly one explosion.
    if (++explodedCount == grenadesAmount) DestroyForAllIfMine();
}

ENGINE_MEMBERS(Grenade, engine::Component) {
    members.Required("explosionEffect", &Grenade::explosionEffect);
    members.Field("explosionSounds", &Grenade::explosionSounds);
    members.Field("speed", &Grenade::speed);
}

void Grenade::Init(GrenadeLauncher& thrower, const IConsumableInfoModel& consumable, AudioDispatcher& audio) {
    launcher = thrower;
    audioDispatcher = &audio;
    CallLater({this, &Grenade::Arm}, consumable.Item().ActivationTime());
    // This sphere sets the grenade off; the reach of its damage is the separate Radius() in
    // SendDamage.
    GetObject().GetInChildren<SphereCollider>()->SetRadius(consumable.Item().ActivationRadius());
}

void Grenade::Throw(Vector3 aimPosition, Vector3 aimVelocity) {
    lastPosition = GetObject().Position();
    // With a speed of 30, an aim point 60 m off gives 2 s of flight, and a target driving at 5 m/s
    // is led by 10 m. The lower limit prevents a division by zero when the aim is at the gun
    // itself.
    const float seconds = std::max(Distance(lastPosition, aimPosition) / speed, kMinFlightSeconds);
    const Vector3 meetingPoint = aimPosition + aimVelocity * seconds;
    GetObject().Get<RigidBody>()->SetVelocity(CalculateThrowForce(lastPosition, meetingPoint, seconds));
    CallLater({this, &Grenade::Explode}, seconds + kMaxOverrunSeconds);
}

Vector3 Grenade::CalculateThrowForce(Vector3 origin, Vector3 target, float seconds) {
    // Solves target = origin + v * t + g * t * t / 2 for v, so the result is a velocity. For 60 m
    // of level ground in 2 s under a gravity of 10, it is 30 m/s forward and 10 m/s up.
    return (target - origin) / seconds - Gravity() * (0.5f * seconds);
}

void Grenade::Arm() {
    isArmed = true;
    const VehicleController* const shooter = launcher ? launcher->Owner() : nullptr;
    if (!shooter) return;
    // Until now it has flown through what stands right before the gun.
    const Vector3 way = GetObject().Position() - lastPosition;
    const auto hit =
        CastRay(lastPosition, way, Length(way), shooter->HitMask(), Triggers::Ignore, &shooter->Rb());
    if (!hit) return;
    GetObject().SetPosition(hit->point);
    Explode();
}

// A gate's doors are triggers, like the fences that it flies through.
void Grenade::OnPhysicsStep() {
    if (!isArmed) return;
    const Vector3 before = std::exchange(lastPosition, GetObject().Position());
    if (!IsHidden(before, lastPosition)) return;
    // Back to the near side of the door, so that the damage is centred in front of it and not
    // behind.
    GetObject().SetPosition(before);
    Explode();
}

void Grenade::TryExplode(const Collider& touched) {
    if (!touched.IsTrigger() && isArmed) Explode();
}

void Grenade::Explode() {
    // A touch, a gate and the timer can each lead here; a second pass would count twice in the
    // launcher.
    if (std::exchange(isExploded, true)) return;
    const Vector3 position = GetObject().Position();
    // The owner may have removed the launcher already while this client's grenades are still
    // flying.
    if (launcher && !launcher->GetObject().IsDestroyed()) launcher->SendDamage(position);
    EffectPoolDispatcher::GetFromPool(explosionEffect, position, {});
    audioDispatcher->PlayClipAtPosition(CollectionExtensions::GetRandomItemOrDefault(explosionSounds),
                                        AudioChannel::Explosion, position);
    GetObject().Destroy();
}
