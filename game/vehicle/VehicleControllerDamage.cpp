// Damage, death and respawn of a vehicle, and the hand-over of bots to another master.
//
// The shooter's client works out the damage; only the victim's owner applies it and announces the kill.
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/physics/RigidBody.h"
#include "engine/rooms/RoomClient.h"
#include "game/audio/AudioDispatcher.h"
#include "game/battle/GameManager.h"
#include "game/battle/map/SpawnPoints.h"
#include "game/hud/BattleGUI.h"
#include "game/model/GameData.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/util/CollectionExtensions.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/aiming/IAimingController.h"
#include "game/vehicle/turret/ITurretController.h"
#include "game/weapons/DamageEvent.h"
#include "game/weapons/Shell.h"
#include "game/weapons/ShellPoolManager.h"

using namespace engine;

namespace {

// How long isLockedAvailability stays raised on a copy after Explode, counted by RealSeconds.
constexpr float kAvailabilityLockSeconds = 1;
constexpr float kBotMassFactor = 100;  // players can't push bots around

}  // namespace

// --- Damage

int VehicleController::CalcDamage(int attack, bool critHit) const {
    // The factors are multiplied as float and truncated once at the end, so rounding losses don't
    // add up. With a random factor of 0.97 and a ratio of 1, an attack of 50 gives 48.5 and so 48.
    // The newbie flag is the victim's, as this runs on the vehicle that is hit.
    float damage = static_cast<float>(attack);
    if (data.newbie) damage *= GameData::takenDamageRatio;
    damage *= Random::Shared().Float(GameManager::RANDOM_DAMAGE_RATIO_LOWER_BOUND,
                                     GameManager::RANDOM_DAMAGE_RATIO_UPPER_BOUND);
    const bool isCritical = critHit && !VehicleInfo().isIgnoringCritHits;
    return TruncateToInt(damage * (isCritical ? GameData::critDamageRatio : GameData::normDamageRatio));
}

void VehicleController::OnShellHit(EventId, EventInfo* info) {
    DamageEvent hit = DamageEvent::Read(*info);
    if (hit.victimId != data.playerId) return;
    // The hit point arrives in the victim's own space, because a copy may stand elsewhere than on
    // the shooter's client. It must become a world position before the impact is shown and the
    // event is passed on.
    hit.position = GetObject().PointToWorld(hit.position);
    ShowShellHit(hit.shellType, hit.position);
    Dispatcher::Send(EventId::VehicleTakesDamage, hit.ToEventInfo());
}

Task<> VehicleController::ShowShellHit(ShellType shellType, Vector3 position) {
    // The vehicle may be destroyed while the pool delivers the shell, so a handle is kept across
    // the wait instead of the bare pointer.
    const Handle<VehicleController> self = this;
    const std::string_view name = GunShellInfo::GetShellInfoForType(shellType).shellTemplateName;
    const Handle<Shell> shell = co_await shellPoolManager->GetShell(name, {}, {});
    if (shell) shell->Explosion(position, self.Get());
}

// Damage and healing share this path: a heal is an event with negative damage. Copies return at
// once, so armour is worked out in one place only.
void VehicleController::OnVehicleTakesDamage(EventId, EventInfo* info) {
    if (!IsMine()) return;
    const DamageEvent hit = DamageEvent::Read(*info);
    if (hit.victimId != data.playerId) return;

    const int applied = TruncateToInt(TakenDamageRatio() * static_cast<float>(hit.damage));
    // Handlers that read this event afterwards see the damage as applied, while the local copy in
    // hit keeps the figure that was sent.
    info->As<EventInfo_U>().Item(DamageEvent::DAMAGE_INDEX) = applied;
    // Subtracting in double keeps an extreme damage value from overflowing int arithmetic.
    SetArmor(TruncateToInt(static_cast<double>(Armor()) - applied));

    const int shellType = static_cast<int>(hit.shellType);
    // Heals, and hits that truncate to zero, are not announced as damage, but the armour is still
    // published below.
    if (applied > 0) {
        Dispatcher::Send(EventId::VehicleDamageApplied,
                         EventInfo_U({hit.victimId, applied, hit.attackerId, shellType, hit.position}),
                         Dispatcher::ToAll);
    }
    SyncArmorProperty();
    // Once Explode has made the vehicle unavailable, later hits can't announce another kill.
    if (isAvailable && Armor() < 1) {
        Dispatcher::Send(EventId::VehicleKilled, EventInfo_III(hit.victimId, hit.attackerId, shellType),
                         Dispatcher::ToAll);
    }
    OurVehicleTakeDamage(hit.attackerId);
}

void VehicleController::SetRegeneration(int value) {
    data.regeneration = value;
    // A copy only stores the value; the healing loop belongs to the owner.
    if (!IsMine()) return;
    // The owner's own property change comes back to it: a running loop goes on, or it would heal twice.
    if (value == 0)
        regenerating.Stop();
    else if (!regenerating.IsRunning())
        regenerating = StartRoutine(Regenerate());
}

// Heals once per second and reads Regeneration anew on each pass, so a changed rate needs no
// restart. At full armour it idles but keeps running, ready for the next hit. It ends by itself
// when the rate becomes 0 or another client takes the vehicle over.
Routine VehicleController::Regenerate() {
    while (IsMine() && Regeneration() != 0) {
        if (Armor() != MaxArmor()) {
            // A regeneration of 15 becomes a damage of -15, which OnVehicleTakesDamage subtracts
            // and so adds to the armour.
            const DamageEvent heal{.victimId = data.playerId,
                                   .damage = TruncateToInt(-static_cast<double>(Regeneration()))};
            Dispatcher::Send(EventId::VehicleTakesDamage, heal.ToEventInfo());
        }
        co_await Seconds(1);
    }
}

// --- Death

void VehicleController::OnVehiceExploded(EventId, EventInfo* info) {
    if (info->As<EventInfo_I>().int1 == data.playerId) Explode();
}

void VehicleController::Explode() {
    // Makes a repeated call harmless: effect and sound play once per death.
    if (!isAvailable) return;
    PlayExplosionEffect();
    PlayExplosionSound();
    SetIsAvailable(false);
    if (!IsMine()) {
        LockAvailabilityAsync();
        return;
    }
    CancelAllEffects();
    for (Weapon& weapon : weapons)
        weapon.InstantReload();
}

Task<> VehicleController::LockAvailabilityAsync() {
    const Handle<VehicleController> self = this;
    isLockedAvailability = true;
    co_await RealSeconds(kAvailabilityLockSeconds);
    if (self) isLockedAvailability = false;
}

void VehicleController::PlayExplosionEffect() {
    if (!explosionsTransform) return;  // the scene is ending
    const Vector3 position = GetObject().Position();
    EffectPoolDispatcher::GetFromPool(CollectionExtensions::GetRandomItemOrDefault(explosionTemplates),
                                      position,
                                      Quaternion::LookRotation(explosionsTransform->Position() - position));
}

void VehicleController::PlayExplosionSound() {
    // The main vehicle's blast is heard from the camera rig, any other from where the vehicle
    // stands.
    SceneObject* const source = IsMain() ? explosionsTransform.Get() : &GetObject();
    if (source)
        audioDispatcher->PlayClipAtPosition(explosionSound, AudioChannel::Explosion, source->Position(),
                                            source);
}

void VehicleController::OnVehicleKilledForMain(EventId, EventInfo* info) {
    if (info->As<EventInfo_III>().int1 != data.playerId) return;
    Dispatcher::Send(EventId::ZoomStateChanged, EventInfo_B(false));
    ResetGunsight();
}

void VehicleController::OnVehLeavesForMain(EventId, EventInfo* info) {
    if (TargetAimed() && info->As<EventInfo_I>().int1 == TargetId()) ResetGunsight();
}

void VehicleController::ResetGunsight() {
    // Without a target there is nothing to release, and the HUD is left alone.
    if (!TargetAimed()) return;
    // A bot must not hide the sight, which belongs to the local player's HUD.
    if (!isBot) BattleGUI::HideGunSight();
    aimingController->ResetAim();
    aimingController->ResetTarget();  // also unmarks the target and announces its loss
}

// --- Respawn

void VehicleController::MakeRespawn(bool restoreLife, bool forced) {
    Vector3 position;
    Quaternion rotation;
    // The point is drawn once, here, and its pose is sent along, so that all clients respawn the
    // vehicle at the same place.
    SpawnPoints::instance->GetRandomPoint(*this, data.teamId, position, rotation, forced);
    MakeRespawn(position, rotation, restoreLife);
}

void VehicleController::MakeRespawn(Vector3 position, Quaternion rotation, bool restoreLife) {
    realtimeView->CallAll("Respawn", {position, rotation, restoreLife});
}

// Before initialization calls are dropped without a log entry, and outside a room all are
// accepted. If a bot has passed from master 3 to master 5, calls from both are taken, while one
// from player 7 is logged and refused.
bool VehicleController::AcceptsCall(std::string_view call, const MessageInfo& info) const {
    if (!isInitialized) return false;
    const Room* room = RoomClient::Current().CurrentRoom();
    // A bot's calls may still be on their way from the previous master.
    if (!room || info.sender == OwnerId() || (isBot && info.sender == room->previousMaster)) return true;
    LogWarning("Player {0} may not call {1} on vehicle {2}", info.sender, call, data.playerId);
    return false;
}

void VehicleController::OnRespawnCall(Vector3 position, Quaternion rotation, bool restoreLife,
                                      const MessageInfo& info) {
    if (AcceptsCall("Respawn", info)) Respawn(position, rotation, restoreLife);
}

void VehicleController::Respawn(Vector3 position, Quaternion rotation, bool restoreLife) {
    // Runs on copies too; without restoreLife the armour stays as it is.
    if (restoreLife) SetArmor(MaxArmor());
    if (IsMine()) {
        SyncArmorProperty();
        // Moves the odometer's last position along, so the jump to the spawn point isn't counted
        // as distance driven.
        storedVehiclePosition = position;
        rb->SetPose(position, rotation);
        // A vehicle that is rescued from a fall would keep its speed.
        rb->SetVelocity({});
        rb->SetAngularVelocity({});
        // Comes after the pose and velocities are set, so the vehicle reappears at its new place
        // and at rest. A copy skips this whole block and follows the owner's stream.
        SetIsAvailable(true);
    }
    if (turretController) turretController->ResetPosition();
    correctVelocity = {};
    Dispatcher::Send(EventId::VehicleRespawned, EventInfo_I(data.playerId));
    if (!IsMain()) return;
    Dispatcher::Send(EventId::MyVehicleRespawned, EventInfo_SimpleEvent());
    audioDispatcher->PlayClipAtPosition(respawnSound, AudioChannel::Default, position, &GetObject());
}

// --- Handing bots over

void VehicleController::OnIamMaster(EventId, EventInfo*) {
    if (!isBot) return;
    rb->SetKinematic(!isAvailable);  // a dead one collides with nothing, and would fall through the ground
    rb->SetDetection(CollisionDetection::Continuous);
    ReanimateBot();
}

void VehicleController::ReanimateBot() {
    // Starts from the template's mass, not the current one, so repeated calls don't compound: 1000
    // gives 100000 each time.
    rb->SetMass(templateMass * kBotMassFactor);
}

void VehicleController::OnSwitchMasterFromMe(EventId, EventInfo*) {
    if (!isBot) return;
    rb->SetKinematic(true);  // it is a copy now
    // Undoes the Continuous detection set in OnIamMaster, as the new master now simulates the bot.
    rb->SetDetection(CollisionDetection::Discrete);
}
