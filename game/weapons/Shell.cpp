/*
 * Flies a pooled projectile and settles what it hits. Activate scales the damage and passes it to
 * BeginFlight, which fills in the state of the shot and switches the object on. OnFrame then
 * advances it by raycasts until it is out of range or Strike chooses an outcome. Both ends lead to
 * Disactivate, which hands the shell back to ShellPoolManager for reuse. Damage is dealt only
 * where IsLocal holds: DealDamage queues it in ShellHitDispatcher and shows the expected result at
 * once.
 */
#include "game/weapons/Shell.h"

#include "engine/base/Format.h"
#include "engine/content/Template.h"
#include "engine/graphics/Trail.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Queries.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "game/audio/AudioDispatcher.h"
#include "game/audio/AudioSourceTuner.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/model/GameData.h"
#include "game/render/destruction/CrashTrigger.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/Constants.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"
#include "game/weapons/ShellHitDispatcher.h"
#include "game/weapons/ShellPoolManager.h"

using namespace engine;
using ShellType = GunShellInfo::ShellType;

ENGINE_MEMBERS(Shell, engine::Component) {
    members.Field("shellName", &Shell::shellName);
    members.Field("trackingOwnersEnabled", &Shell::trackingOwnersEnabled);
    members.Field("speed", &Shell::speed);
    members.Field("maxDistance", &Shell::maxDistance);
    members.Field("shotSounds", &Shell::shotSounds);
    members.Field("blowSounds", &Shell::blowSounds);
    members.Field("terrainBlowSounds", &Shell::terrainBlowSounds);
    members.Field("hitTemplate", &Shell::hitTemplate);
    members.Field("terrainHitTemplate", &Shell::terrainHitTemplate);
    members.Field("flySource", &Shell::flySource);
    members.Service(&Shell::audioDispatcher);
    members.Service(&Shell::audioSourceTuner);
}

std::map<int, std::vector<Shell*>> Shell::allActiveShells;

void Shell::OnCreate() {
    tracer = GetObject().GetInChildren<Trail>();
    if (flySource) audioSourceTuner->TuneAudioSource(*flySource, AudioChannel::Hit);
}

void Shell::OnEnable() {
    id = currentId++;
    if (trackingOwnersEnabled) allActiveShells[ownerId].push_back(this);
}

void Shell::OnDisable() {
    // Looks under the current ownerId, so the owner must not change while the shell is enabled, or
    // its pointer would stay in the old owner's list.
    if (trackingOwnersEnabled) std::erase(allActiveShells[ownerId], this);
}

bool Shell::IsMain() const {
    return ownerId == BattleController::MyPlayerId();
}

bool Shell::IsLocal() const {
    // A bot has no client of its own, so the master client decides for its shells.
    return botOwns ? BattleConnectManager::IsMasterClient() : IsMain();
}

std::shared_ptr<SoundClip> Shell::ShotSound() const {
    return CollectionExtensions::GetRandomItemOrDefault(shotSounds);
}

std::shared_ptr<SoundClip> Shell::BlowSound(const VehicleController* target) const {
    return CollectionExtensions::GetRandomItemOrDefault(target ? blowSounds : terrainBlowSounds);
}

std::string Shell::ToString() const {
    return Format("Shell {{ shellName = {0}, shellType = {1}, ownerId = {2} }}", shellName, shellType,
                  ownerId);
}

// --- Flight

void Shell::Activate(VehicleController& shooter, int attack, LayerMask mask, int victimId, ShellType type) {
    const float ratio = shooter.data.NewbieRatio(GameData::givenDamageRatio);
    // The fraction is dropped: a ratio of 1.5 and an attack of 33 give 49.
    BeginFlight(shooter, TruncateToInt(ratio * static_cast<float>(attack)), mask, victimId, type);
}

void Shell::BeginFlight(VehicleController& shooter, int attack, LayerMask mask, int victimId,
                        ShellType type) {
    owner = shooter;
    ownerId = shooter.PlayerId();
    botOwns = shooter.IsBot();
    damage = attack;
    hitMask = mask;
    victim = BattleController::vehicles->TryGetVehicle(victimId);
    shellType = type;
    // Comes after the fields above, because OnEnable files the shell under ownerId.
    GetObject().SetActive(true);
    if (tracer) tracer->Restart();
    if (IsMain()) Dispatcher::Send(EventId::MyVehicleShots, WeaponEvent{type});
}

void Shell::Disactivate() {
    // A reused shell would otherwise start with the distance of its last flight and end early.
    flightDistance = 0;
    GetObject().SetActive(false);
    ShellPoolManager::ReturnToPool(*this);
}

void Shell::OnFrame() {
    // The range is checked before the move, so a shell can overshoot by one step. With steps of 20
    // and a range of 1500, it still flies at exactly 1500 and ends in the frame after reaching
    // 1520.
    if (flightDistance > maxDistance) {
        ReportMiss();
        return Disactivate();
    }
    SceneObject& object = GetObject();
    const Vector3 direction = object.Forward();
    const float fullStep = (speed + ownerSpeed) * World::Current().DeltaTime();
    float step = fullStep;
    // On false, step holds only the way that is still to fly after any destructibles.
    if (StepAndCheckIfExploded(direction, step)) return;

    // Only copies on other clients turn towards the victim; the deciding client keeps its heading.
    // The direction was read above, so a turn takes effect in the next frame.
    if (victim && !IsLocal()) object.LookAt(victim->TargetPoint());
    object.SetPosition(object.Position() + direction * step);
    // Counts the full step, as StepAndCheckIfExploded has already flown the part missing from
    // step.
    flightDistance += fullStep;
}

bool Shell::StepAndCheckIfExploded(Vector3 direction, float& step) {
    constexpr float kPassThroughDepth = 0.01f;
    // Each pass handles one obstacle, so a fast shell can break several destructibles in one
    // frame. With a step of 20 and a destructible 5 away, 14.99 is left for the next ray.
    while (step > 0) {
        const auto hit = CastRay(GetObject().Position(), direction, step, hitMask, Triggers::Find,
                                 owner ? &owner->Rb() : nullptr);
        if (!hit) break;
        VehicleController* const target = VehicleController::TryGetHitTarget(*hit);
        CrashTriggerBase* const destructible = target ? nullptr : hit->Object().Get<CrashTriggerBase>();
        if (!destructible) {
            Strike(target, *hit);
            return true;
        }
        // Moves slightly past the surface, so that the next ray does not start on the one just
        // hit.
        GetObject().SetPosition(hit->point + direction * kPassThroughDepth);
        step -= hit->distance + kPassThroughDepth;
        destructible->CallCrash(direction * speed, true);
    }
    return false;
}

void Shell::Strike(VehicleController* target, const RayHit& hit) {
    // The shot of a vehicle that has left the battle does no damage.
    const bool doesDamage = target && owner && !BattleController::vehicles->AreFriends(*owner, *target);
    // The victim's owner shows what the shooter reports, which this copy of the shot may differ from.
    if (doesDamage && !IsLocal() && target->IsMine()) return Disactivate();
    // Must come before Explosion, which returns the shell to its pool. A friendly vehicle takes no
    // damage but still stops the shell and shows the impact, and it does not count as a miss.
    if (doesDamage && IsLocal()) DealDamage(*target, hit);
    if (!target) ReportMiss();
    Explosion(hit.point, target);
}

void Shell::ReportMiss() const {
    if (IsMain()) Dispatcher::Send(EventId::VehicleShotMissed, ShotEvent{ownerId, shellType});
}

void Shell::DealDamage(VehicleController& target, const RayHit& hit) {
    const bool isCritical = hit.Object().Tag() == Vequor::Constants::Tag::CRIT_ZONE;
    const int dealt = target.CalcDamage(damage, isCritical);
    if (isCritical) target.OnCritHit(*owner);
    // Queues the damage before the victim's TakenDamageRatio, which is applied only to the
    // prediction below.
    ShellHitDispatcher::AccumulateDamage(target.PlayerId(), ownerId, dealt,
                                         target.GetObject().PointToLocal(hit.point), shellType);
    // A vehicle that this client owns needs no prediction; its hit is already in the batch.
    if (target.IsMine()) return;

    // Client-side prediction: the owner's answer is a batch interval and a round trip away.
    if (target.Armor() > 0) {
        const DamageEvent predicted{target.PlayerId(), dealt, ownerId, shellType, 1, hit.point};
        Dispatcher::Send(EventId::VehicleTakesDamage, predicted);
    }
    // Only the damage is truncated first: with 100 armour, 25 dealt and a ratio of 0.5, the 12.5
    // becomes 12 and 88 is left.
    target.SetArmor(TruncateToInt(target.Armor() - std::trunc(double{target.TakenDamageRatio() * dealt})));
    Dispatcher::Send(EventId::VehicleHealthChanged, ArmorEvent{target.PlayerId(), target.Armor()});
}

// --- Impact

void Shell::Explosion(Vector3 position, VehicleController* target) {
    // The player listens for his own hits: the battle must not drown the distant ones.
    constexpr float kHeardFrom = 20;
    // For the player's own hit on a vehicle, the sound moves to at most 20 units from his vehicle:
    // a hit 300 away is heard from 20, one 12 away from where it is.
    const bool isOwnHit = target && owner && IsMain();
    const Vector3 heardAt =
        isOwnHit ? MoveTowards(owner->GetObject().Position(), position, kHeardFrom) : position;
    audioDispatcher->PlayClipAtPosition(BlowSound(target), AudioChannel::Hit, heardAt);
    PlayEffect(position, GetObject().Rotation(), target);
    // Comes last, since the effect above still needs the rotation of this flight.
    Disactivate();
}

void Shell::PlayEffect(Vector3 position, Quaternion rotation, VehicleController* target) const {
    if (target)
        EffectPoolDispatcher::GetFromPool(hitTemplate, position, rotation, true, &target->GetObject());
    else
        EffectPoolDispatcher::GetFromPool(terrainHitTemplate, position, rotation);
}
