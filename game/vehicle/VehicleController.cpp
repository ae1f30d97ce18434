/*
 * Runs one vehicle in battle, from its spawn payload to its removal. Initialisation copies the
 * payload into a working record, sets up physics, statistics and weapons, and then subscribes to
 * battle events. Each frame the owner aims and updates effects, while other clients move a copy
 * from replicated data; the local player's vehicle also fires and reads keys. Availability ties
 * together visibility, collisions and whether physics moves the body. Respawns travel as a network
 * call to all clients, and bots pass from one room master to the next.
 */
#include "game/vehicle/VehicleController.h"

#include <algorithm>
#include <climits>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/content/Template.h"
#include "engine/input/Devices.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/physics/Queries.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/WheelCollider.h"
#include "engine/rooms/RoomClient.h"
#include "engine/services/Container.h"
#include "engine/sound/SoundClip.h"
#include "game/app/Events.h"
#include "game/audio/AudioDispatcher.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/GameManager.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/map/SpawnPoints.h"
#include "game/battle/network/InstantiationData.h"
#include "game/hud/BattleGUI.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/server/IManager.h"
#include "game/settings/Settings.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/Constants.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleParams.h"
#include "game/vehicle/aiming/IAimingController.h"
#include "game/vehicle/bodykits/BodykitController.h"
#include "game/vehicle/parts/BonusCollector.h"
#include "game/vehicle/parts/CarriedConsumables.h"
#include "game/vehicle/parts/DamageReceiver.h"
#include "game/vehicle/turret/ITurretController.h"
#include "game/weapons/ShellPoolManager.h"
#include "game/weapons/items/Landmine.h"

using namespace engine;

ENGINE_MEMBERS(VehicleController, engine::Component) {
    using V = VehicleController;
    members.Field("shotTemplate", &V::shotTemplate);
    members.Field("hitTemplate", &V::hitTemplate);
    members.Field("explosionTemplates", &V::explosionTemplates);
    members.Field("lookPoint", &V::lookPoint);
    members.Field("cameraEndPoint", &V::cameraEndPoint);
    members.Field("forCam", &V::forCam);
    members.Field("shootEffectPoints", &V::shootEffectPoints);
    members.Field("turretRotationSound", &V::turretRotationSound);
    members.Field("shotSound", &V::shotSound);
    members.Field("blowSound", &V::blowSound);
    members.Field("explosionSound", &V::explosionSound);
    members.Field("respawnSound", &V::respawnSound);
    members.Field("centerOfMass", &V::centerOfMass);
    members.Field("continuousFire", &V::continuousFire);
    members.Field("shellTypes", &V::shellTypes);
    members.Field("shotCorrection", &V::shotCorrection);
    members.Field("turretRotationSpeedQualifier", &V::turretRotationSpeedQualifier);
    members.Field("rotationSpeedQualifier", &V::rotationSpeedQualifier);
    members.Field("shieldPointPosition", &V::shieldPointPosition);
    members.Event("onVisibilityChanged", &V::onVisibilityChanged);
    // The name under which MakeRespawn calls it over the network; the two strings have to stay
    // equal.
    members.Operation("Respawn", &V::OnRespawnCall);

    members.Service(&V::scope);
    members.Service(&V::profile);
    members.Service(&V::explosionsTransform, VehicleParams::CameraTransform);
    members.Service(&V::shellPoolManager);
    members.Service(&V::settings);
    members.Service(&V::audioDispatcher);
    members.Service(&V::aimingController);
    // Optional, so each use has to check it for null.
    members.OptionalService(&V::turretController);
    members.Service(&V::connection);
    members.Service(&V::battleController);
}

namespace {

// OnDestroy stores values under these keys, and InitializeVehicle reads them back, so they carry
// over when the player reconnects.
constexpr std::string_view kStoredOdometer = "MyOdometer", kStoredReloads = "MyReloads";
// Limits how fast physics pushes overlapping bodies apart, so a vehicle stuck in another one isn't
// flung away.
constexpr float kMaxDepenetrationSpeed = 5;
constexpr float kBotMassFactor = 100;  // players can't push bots around

}  // namespace

// --- Life cycle

VehicleController::VehicleController() = default;
VehicleController::~VehicleController() = default;

void VehicleController::OnCreate() {
    const SceneObject& root = GetObject();
    rb = root.Get<RigidBody>();
    selfObstacle = root.Get<NavigationObstacle>();
    bodykitController = root.Get<::BodykitController>();
    indicatorPoint = root.Find("IndicatorPoint");
    // One of the two children has to exist: the lines below use the result without a check.
    body = root.Find("Body") ? root.Find("Body") : root.Find("Mesh");
    bodyMeshTransform = root.Find("Body/Mesh_Body") ? root.Find("Body/Mesh_Body") : body.Get();
    effectsPoint = body->Find("Effects");
    bodyCollider = body->Get<Collider>();
    // Kept unscaled, as ReanimateBot derives a bot's mass from it.
    templateMass = rb->Mass();
    // The parts receive this vehicle, so they are made after its own components have been found.
    damageReceiver = scope->Make<DamageReceiver>(*this);
    consumables = scope->Make<CarriedConsumables>(*this);
    bonusCollector = scope->Make<BonusCollector>(*this);
}

// The order matters: the payload supplies the identity and the values that the later steps read,
// and `isInitialized` is set near the end, so frames and network calls are ignored until then.
void VehicleController::InitializeVehicle() {
    ReadSpawnPayload();
    InitializePhysics();
    aimingController->Initialize();
    appearance.Initialize();
    if (IsMine()) GetObject().SetPosition(SpawnPoints::GetCorrectPosition(*this));
    // The odometer measures from here, so it is stored after the move to the spawn point.
    storedVehiclePosition = GetObject().Position();
    // The vehicle is unavailable while it is being set up; the local player's turns available at
    // the end of this method.
    SetIsAvailable(false);

    // Leaving here keeps `isInitialized` false: the vehicle does nothing in its frames, accepts no
    // calls, and is removed without announcing a departure.
    if (IsSameAccountAsLocalPlayer()) {
        scope->Get<Http::IManager>().ReportStats("battle", "playerWithSameIdAlreadyConnected",
                                                 {{"tankId", std::to_string(profile->InstalledVehicle())}});
        connection->ForcedDisconnect();
        return;
    }

    SetMembershipTag();
    InitializeStatistics();
    consumables->SetSuperWeapon(instantiationData->SuperWeaponId);
    InitializeWeapons();
    Subscribe();
    if (IsMain()) {
        odometer = connection->GetStoredValue(kStoredOdometer).ToFloat();
        // A player who reconnects keeps the armour from the payload instead of getting a free
        // repair.
        if (connection->FirstConnect()) SetArmor(MaxArmor());
        // The consumables have to exist before their stored reload times can be resumed.
        InitConsumables(BattleController::battleInventory);
        consumables->ResumeReloads(connection->GetStoredValue(kStoredReloads));
        consumables->ReplaceMines(connection->GetStoredValue(Landmine::kStoredMines));
        // Cleared once the mines are back, so that the next initialisation doesn't place the same
        // ones again.
        connection->StoreValue(Landmine::kStoredMines, {});
    }
    if (!ShotPoint()) LogWarning("{0}: Shot point is null!", GetObject().Path());
    painting = appearance.InitializeAppearance();
    properties.Initialize();
    primaryFireIsOn = true;
    isInitialized = true;

    // A bot owned here needs its raised mass at once; on other clients it gets it when they become
    // master.
    if (isBot && IsMine()) ReanimateBot();
    if (IsMain()) {
        // Runs before the vehicle turns available, because that switches its collisions on, and it
        // should not start inside another object.
        if (SpawnPoints::CorrectPointForSafeSpawn(GetObject()))
            LogWarning("Tank {0} was lifted above its spawn point, which was occupied", GetObject().Name());
        SetIsAvailable(true);
    }
}

// Chooses the parser by `isBot`, which therefore has to be set before. Fills the vehicle's id, its
// record and its owner, or throws when the catalogue lacks the vehicle.
void VehicleController::ReadSpawnPayload() {
    if (isBot)
        instantiationData = std::make_shared<InstantiationDataBot>();
    else
        instantiationData = std::make_shared<InstantiationDataPlayer>();
    instantiationData->Parse(realtimeView->Payload());
    // VehicleInfo() dereferences its catalogue entry without a check and relies on this test.
    if (!GameData::vehicleInfos.Has(instantiationData->VehicleId))
        throw Error(Format("vehicle {0} is not in the catalogue", instantiationData->VehicleId));

    id = instantiationData->VehicleId;
    // A copy: battle effects change `data`, while SpawnRecord still returns the values from the
    // payload.
    data = *instantiationData->VehicleData;
    player = realtimeView->Owner();
    // A player's id is taken from the number of the network view and replaces whatever the payload
    // says; a bot's id stays as sent.
    if (isBot)
        kickBotAt = instantiationData->AsBot().KickBotAt;
    else
        data.playerId = RoomClient::OwnerOfView(realtimeView->ViewId());
}

void VehicleController::InitializePhysics() {
    rb->SetDetection(IsMine() ? CollisionDetection::Continuous : CollisionDetection::Discrete);
    rb->SetCenterOfMass(centerOfMass);
    rb->SetMaxDepenetrationSpeed(kMaxDepenetrationSpeed);
    hitMask = BattleController::HitMask();
    // Wheels and colliders that are disabled at this point are left out, so EnableBoundsColliders
    // can't switch them on later.
    for (Collider* collider : GetObject().GetAllInChildren<Collider>()) {
        if (collider->IsEnabled() && !dynamic_cast<WheelCollider*>(collider))
            boundColliders.emplace_back(collider);
    }
    bodyMeshBounds = MiscTools::GetMeshBounds(*bodyMeshTransform, *body);
}

bool VehicleController::IsSameAccountAsLocalPlayer() const {
    // Of players 3 and 7 with one account, the client of 7 gets past this test and leaves, while 3
    // stays. The player's own vehicle has equal numbers and stops here as well.
    const RoomPlayerRef local = RoomClient::Current().LocalPlayer();
    // Only the later of the two leaves.
    if (!player || !local || local->number <= player->number) return false;
    // The room service has checked its user ids; a profile id is whatever the peer claims.
    return local->userId.empty() ? data.profileId == profile->ID() : player->userId == local->userId;
}

void VehicleController::SetMembershipTag() {
    using Vequor::Constants::Tag;
    // Until the local player's vehicle exists, others count as enemies; OnMainVehicleAppeared tags
    // them again.
    if (!IsMain()) GetObject().SetTag(IsMainsFriend() ? Tag::FRIEND : Tag::ENEMY);
}

// Continues the player's earlier statistics after a reconnect, or starts new ones when there are
// none, and registers them under the player's id.
void VehicleController::InitializeStatistics() {
    if (IsMain() && !connection->FirstConnect()) statistics = connection->MyLastPlayerStat();
    if (statistics) {
        // The earlier statistics may carry another team or player number than this spawn.
        statistics->teamId = data.teamId;
        statistics->playerId = data.playerId;
    } else {
        statistics =
            std::make_shared<PlayerStat>(data.playerId, data.teamId, data.playerLevel, data.playerName,
                                         data.hideMyFlag ? "" : data.country, data.vip, data.profileId,
                                         data.clanName, isBot, profile->AvatarOption());
    }

    PlayerStats& gameStat = *BattleController::GameStat();
    // A leftover entry with this id is reported and then replaced by the line below.
    if (gameStat.Has(data.playerId))
        LogError("[VehicleController] Vehicle with ID '{0}' already exist in GameStat. Replace with new one!",
                 data.playerId);
    gameStat.Set(data.playerId, statistics);
}

void VehicleController::InitializeWeapons() {
    for (const ShellType type : shellTypes)
        shellInfo.push_back(GunShellInfo::GetShellInfoForType(type));
    // These three exist whatever `shellTypes` lists, so GetWeapon finds them on each initialised
    // vehicle. They start loaded.
    for (const ShellType type : {ShellType::Usual, ShellType::Missile_SACLOS, ShellType::IRCM})
        weapons.emplace_back(*this, type).InstantReload();
}

void VehicleController::Subscribe() {
    using V = VehicleController;
    // Before the handlers of normal priority, which then see the damage that was really applied.
    subscriptions.Add(EventId::VehicleTakesDamage, {this, &V::OnVehicleTakesDamage},
                      Dispatcher::RAISED_PRIORITY);
    subscriptions.Add(EventId::NowImMaster, {this, &V::OnIamMaster});
    subscriptions.Add(EventId::ShellHit, {this, &V::OnShellHit});
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &V::OnMainVehicleAppeared});
    subscriptions.Add(EventId::VehicleExploded, {this, &V::OnVehiceExploded});
    subscriptions.Add(EventId::SwitchMasterFromMe, {this, &V::OnSwitchMasterFromMe});
    // Only the local player has a zoom and a gunsight to reset.
    if (IsMain()) {
        subscriptions.Add(EventId::VehicleKilled, {this, &V::OnVehicleKilledForMain});
        subscriptions.Add(EventId::VehicleLeftTheGame, {this, &V::OnVehLeavesForMain});
    }
}

void VehicleController::OnMainVehicleAppeared(EventId, EventInfo*) {
    // A copy of a bot may have appeared before the local player's vehicle, so its parameters are
    // requested now.
    if (isBot && !IsMine()) properties.TryGetBotParams(*battleController);
    SetMembershipTag();
}

// Unsubscribes first, so no event reaches a vehicle that is half gone. Then it saves what a
// reconnecting player gets back, rescues pooled effects and announces the departure.
void VehicleController::OnDestroy() {
    subscriptions.Clear();
    appearance.Unsubscribe();
    isDestroyed = true;
    // Target, TargetPosition and AimBounds test this pointer and return empty results from now on.
    aimingController = nullptr;
    // A vehicle that was never fully set up has nothing to store and never took part in the
    // battle.
    if (!isInitialized) return;

    if (data.playerId == BattleController::MyPlayerId() && connection) {
        connection->StoreValue(kStoredOdometer, odometer);
        connection->StoreValue(kStoredReloads, consumables->Reloads());
    }
    // Pooled muzzle effects have to outlive the vehicle.
    for (const Handle<SceneObject>& holder : shootEffectPoints) {
        // Moving a child to another parent shortens the list, so the loop takes the last one until
        // none is left. A holder that is already gone is skipped.
        while (holder && holder->ChildCount() > 0)
            holder->Children().back()->SetParent(EffectPoolDispatcher::GetEffectsParent());
    }
    if (!BattleController::vehicles) return;  // the scene is ending: there is no battle left to leave
    // Sent before the general event, so listeners learn that a bot ran out of time before it is
    // treated as gone.
    if (isBot) Dispatcher::Send(EventId::VehicleOutOfTime, PlayerEvent{data.playerId});
    Dispatcher::Send(EventId::VehicleLeftTheGame, PlayerEvent{data.playerId});
}

// --- Each frame

void VehicleController::OnFrame() {
    if (!isInitialized) return;
    const bool isMain = IsMain();
    // Once the battle has been ended, nothing else of this frame should run.
    if (isMain && EndBattleIfInactive()) return;

    // A bot aims, and its copy moves, when its AI says so.
    if (!IsMine()) {
        if (!isBot) MoveClone();
    } else if (isAvailable) {
        if (!isBot) Aiming();
        effects.UpdateEffects();
    }
    if (!isAvailable) return;
    // Reloading also advances on copies and bots, so it comes before the test for the local
    // player.
    UpdateWeapons();
    if (!isMain) return;

    if (turretController) turretController->RotateTurret();
    // PrimaryFire is tried only while fire is wanted, and a burst starts only if it succeeds.
    if (IsRequirePrimaryFire() && PrimaryFire()) StartBurst();
    PlayerControls::ReadConsumableKeys(*this);
}

bool VehicleController::EndBattleIfInactive() {
    // Who lies in wait aims, and who adjusts his settings is there too.
    if (Devices::Get().IsInUse()) MarkActivity();
    // The tutorial doesn't count idle time. Elsewhere, with a limit of 60 seconds, the battle ends
    // in the first frame in which the sum exceeds 60.
    if (!profile->IsBattleTutorial()) inactivityTime += World::Current().DeltaTime();
    if (inactivityTime <= GameData::maxInactivityTime || !BattleController::PlayerInBattle()) return false;
    BattleController::EndBattle(BattleController::EndBattleCause::Inactivity);
    return true;
}

// Adds the straight distance since the last call to the odometer, scaled by its ratio: 10 units at
// a ratio of 0.5 add 5. Respawn resets the stored position, so a jump to a spawn point isn't
// counted as driving.
void VehicleController::StoreVehiclePosition() {
    const Vector3 position = GetObject().Position();
    if (position != storedVehiclePosition)
        odometer += Distance(storedVehiclePosition, rb->Position()) * GameData::odometerRatio;
    storedVehiclePosition = position;
}

bool VehicleController::FireButtonPressed() const {
    return PlayerControls::FireButtonPressed(continuousFire, *profile);
}

bool VehicleController::IsRequirePrimaryFire() const {
    // An open window blocks the player's gun, but has no effect on a bot.
    return primaryFireIsOn && FireButtonPressed() && (isBot || !BattleGUI::IsWindowOnScreen());
}

// --- Identity

bool VehicleController::IsMain() const {
    // The master owns the bots, so ownership alone would take them for the player's vehicle.
    if (isBot) return false;
    // Without a connection no view has an owner.
    return RoomClient::Current().IsConnectedAndReady() ? IsMine()
                                                       : data.playerId == BattleController::MyPlayerId();
}

const TankData& VehicleController::SpawnRecord() const {
    return *instantiationData->VehicleData;
}

bool VehicleController::IsMainsFriend() const {
    const VehicleController* main = BattleController::MyVehicle();
    // False as well while the local player has no vehicle, and for that vehicle itself.
    return main && !IsMain() && BattleController::vehicles->AreFriends(*main, *this);
}

// The player number whose client controls the vehicle. A bot belongs to the room's current master,
// so the result changes when the master does; without a room it is 0.
int VehicleController::OwnerId() const {
    if (!isBot) return data.playerId;
    const Room* room = RoomClient::Current().CurrentRoom();
    return room ? room->master : 0;
}

const VehicleInfo& VehicleController::VehicleInfo() const {
    return *GameData::vehicleInfos.At(id);
}

bool VehicleController::DoubleExperience() const {
    return IsMain() && profile->CurrentVehicleHasDoubleExp();
}

// --- Parameters

void VehicleController::SetArmor(int value) {
    // Keeps armour between 0 and the maximum: with a maximum of 100, 130 becomes 100 and -5
    // becomes 0.
    data.armor = std::max(0, std::min(value, data.maxArmor));
}

void VehicleController::SetMaxArmor(int value) {
    // INT_MIN has no positive counterpart, so it is raised to -INT_MAX before the sign is dropped.
    data.maxArmor = std::abs(std::max(value, -INT_MAX));
    // Lowering the maximum from 100 to 80 cuts an armour of 90 to 80; raising it repairs nothing.
    data.armor = std::min(data.armor, data.maxArmor);
}

void VehicleController::SetMaxSpeedPure(float value) {
    data.speed = std::abs(value);
    // `maxSpeed` is derived from `speed` and would otherwise keep its old value.
    data.RecalcMaxSpeed();
}

void VehicleController::SetROF(float value) {
    data.rof = std::max(0.0f, value);
}

void VehicleController::SetIRCMROF(float value) {
    data.ircmRof = std::max(0.0f, value);
}

void VehicleController::SetRegeneration(int value) {
    data.regeneration = value;
    // The receiver has to be told, as it acts on the rate stored above.
    damageReceiver->UpdateRegeneration();
}

// --- State

void VehicleController::SetIsAvailable(bool available) {
    // Repeated calls do nothing, so listeners get one event for each real change.
    if (isAvailable == available) return;
    isAvailable = available;
    SetIsVisible(available);
    ApplyAvailability();
}

// Brings obstacle, collisions and body in line with `isAvailable`, then tells the listeners. The
// flag has to be set before.
void VehicleController::ApplyAvailability() {
    if (selfObstacle) selfObstacle->SetEnabled(isAvailable);
    rb->SetCollisionsOn(isAvailable);
    rb->SetDetection(CollisionDetection::Discrete);
    // Physics moves a vehicle only where it is owned and available. A copy stays kinematic,
    // because its position comes from replication and physics would fight it.
    rb->SetKinematic(!(IsMine() && isAvailable));
    Dispatcher::Send(EventId::VehicleAvailabilityChanged, AvailabilityEvent{data.playerId, isAvailable});
}

void VehicleController::SetIsVisible(bool shown) {
    // The event is raised only when the appearance reports a change.
    if (appearance.SetIsVisible(shown)) onVisibilityChanged(shown);
}

// --- Motion and parts

Vector3 VehicleController::Velocity() const {
    // A copy's body is kinematic, so its speed comes from the replicated movement.
    return IsMine() ? rb->Velocity() : replication.Velocity();
}

Vector3 VehicleController::AngularVelocity() const {
    // Rotation speed isn't available for copies; callers get zero.
    return IsMine() ? rb->AngularVelocity() : Vector3();
}

Vector3 VehicleController::IndicatorPointPosition() const {
    return (indicatorPoint ? *indicatorPoint : GetObject()).Position();
}

void VehicleController::EnableBoundsColliders(bool enable) {
    for (const Handle<Collider>& collider : boundColliders) {
        // A collider may have been destroyed since the list was made.
        if (collider) collider->SetEnabled(enable);
    }
}

GraphicsLevel VehicleController::GraphicsLevel() const {
    return settings->GraphicsLevel();
}

// --- Weapons

const Weapon& VehicleController::GetWeapon(ShellType shellType) const {
    const auto found = std::ranges::find(weapons, shellType, &Weapon::ShellType);
    // Throws instead of returning null, so callers can use the reference directly.
    if (found == weapons.end()) throw Error(Format("{0} has no weapon for {1}", Label(), shellType));
    return *found;
}

Weapon& VehicleController::GetWeapon(ShellType shellType) {
    // Casting const away is valid here, because this overload runs on a vehicle that isn't const.
    return const_cast<Weapon&>(std::as_const(*this).GetWeapon(shellType));
}

float VehicleController::GetROF(ShellType shellType) const {
    switch (shellType) {
        case ShellType::Usual:
            return ROF();
        case ShellType::Missile_SACLOS:
            return DEFAULT_ROCKET_FIRE_RATE;
        case ShellType::IRCM:
            return IRCMROF();
        default:
            throw Error(Format("shellType {0} has no rate of fire", shellType));
    }
}

void VehicleController::UpdateWeapons() {
    for (Weapon& weapon : weapons)
        weapon.UpdateReloadingProgress();
}

VehicleController* VehicleController::TryGetHitTarget(const RayHit& hit) {
    // Null when the object that was hit doesn't belong to a vehicle.
    return hit.Object().GetInParents<VehicleController>();
}

// Chooses where a shot starts. Normally that is the muzzle; when something stands between the
// turret and the muzzle, it is the barrel's inner end, so that a gun poked through an obstacle
// can't fire from its far side.
Vector3 VehicleController::ShotOrigin() const {
    const Vector3 muzzle = ShotPoint()->Position(), forward = ShotPoint()->Forward();
    // The barrel's length along its own direction. With the turret at the origin and the muzzle at
    // (0, 1, 4) facing +Z it is 4, which puts the breech at (0, 1, 0).
    const float length = Dot(forward, muzzle - Turret()->Position());
    const Vector3 breech = muzzle - forward * length;
    const auto isFree = [&](Vector3 from, LayerMask layers, Triggers triggers) {
        // The vehicle's own body is left out, or the ray could hit its own hull.
        return !CastRay(from, forward, length, layers, triggers, rb.Get());
    };
    // A barrel also reaches over a low tank, so others' bumpers are probed at the height of the hull.
    const Vector3 hull = {breech.x, bodyCollider->WorldBounds().center.y, breech.z};
    return isFree(breech, hitMask, Triggers::Find) &&
                   isFree(hull, 1u << kIgnoreRaycastLayer, Triggers::Ignore)
               ? muzzle
               : breech;
}

// --- Aiming

void VehicleController::Aiming() {
    if (aimingController) aimingController->Aiming();
}

VehicleController* VehicleController::Target() const {
    return aimingController ? aimingController->Target() : nullptr;
}

Vector3 VehicleController::TargetPosition() const {
    return aimingController ? aimingController->TargetPosition() : Vector3();
}

Vector3 VehicleController::AimPointLocalToTarget() const {
    const VehicleController* target = Target();
    // In the target's own space, so the point stays on the same spot of it while it moves and
    // turns.
    return target ? target->GetObject().PointToLocal(TargetPosition()) : Vector3();
}

Bounds VehicleController::AimBounds() const {
    Bounds bounds = aimingController ? aimingController->AimBounds() : Bounds();
    // The controller's bounds are relative to the body; only the centre moves, the size stays.
    bounds.center += Body()->Position();
    return bounds;
}

// --- Consumables and pick-ups

void VehicleController::InitConsumables(const OrderedMap<int, int>& countsById) {
    consumables->Init(countsById);
}

BattleConsumable* VehicleController::GetConsumable(int consumableId) const {
    return consumables->Find(consumableId);
}

bool VehicleController::UseConsumableOrSuperWeaponByIndex(int index) {
    // Counts as activity even if the slot turns out to be empty.
    MarkActivity();
    BattleConsumable* const consumable = consumables->InSlot(index);
    return consumable && consumable->Use();
}

// Prefers the super weapon that was set from the spawn payload. If there is none, or the vehicle
// is unavailable, it tries the slot that holds one, and does nothing without such a slot.
void VehicleController::UseSuperWeapon() {
    if (BattleConsumable* lent = SuperWeaponBattleConsumable(); lent && IsAvailable())
        lent->Use();
    else if (const std::optional<int> slot = consumables->SuperWeaponSlot())
        UseConsumableOrSuperWeaponByIndex(*slot);
}

const IConsumableInfoModel* VehicleController::SuperWeaponInfoModel() const {
    return consumables->SuperWeaponInfo();
}

BattleConsumable* VehicleController::SuperWeaponBattleConsumable() const {
    return consumables->SuperWeapon();
}

void VehicleController::TakeBonus(BonusType type, int amount) {
    bonusCollector->TakeBonus(type, amount);
}

// --- Damage

int VehicleController::CalcDamage(int attack, bool critHit) const {
    float damage = static_cast<float>(attack) * data.NewbieRatio(GameData::takenDamageRatio);
    damage *= Random::Shared().Float(GameManager::RANDOM_DAMAGE_RATIO_LOWER_BOUND,
                                     GameManager::RANDOM_DAMAGE_RATIO_UPPER_BOUND);
    // Some vehicles ignore critical hits and take the normal ratio instead.
    const bool isCritical = critHit && !VehicleInfo().isIgnoringCritHits;
    return TruncateToInt(damage * (isCritical ? GameData::critDamageRatio : GameData::normDamageRatio));
}

void VehicleController::OnShellHit(EventId, EventInfo* info) {
    damageReceiver->TakeShellHit(*info);
}

void VehicleController::OnVehicleTakesDamage(EventId, EventInfo* info) {
    // An empty result means that there is no attacker to respond to.
    if (const std::optional<int> attackerId = damageReceiver->TakeDamage(*info))
        OurVehicleTakeDamage(*attackerId);
}

// --- Death

void VehicleController::OnVehiceExploded(EventId, EventInfo* info) {
    // Each vehicle hears of each explosion and picks out its own by the id.
    if (info->As<PlayerEvent>().playerId == data.playerId) Explode();
}

// Shows the explosion and hides the vehicle on any client; the owner also ends its effects and
// reloads its guns for the next life.
void VehicleController::Explode() {
    isDead = true;
    // An unavailable vehicle is marked dead, but doesn't explode a second time.
    if (!isAvailable) return;
    PlayExplosionEffect();
    PlayExplosionSound();
    SetIsAvailable(false);
    if (!IsMine()) return;
    CancelAllEffects();
    for (Weapon& weapon : weapons)
        weapon.InstantReload();
}

void VehicleController::PlayExplosionEffect() {
    if (!explosionsTransform) return;  // the scene is ending
    const Vector3 position = GetObject().Position();
    // The effect is turned towards the camera from wherever the vehicle stands.
    EffectPoolDispatcher::GetFromPool(CollectionExtensions::GetRandomItemOrDefault(explosionTemplates),
                                      position,
                                      Quaternion::LookRotation(explosionsTransform->Position() - position));
}

void VehicleController::PlayExplosionSound() {
    // The local player hears his own explosion at the camera, others' at the place where they
    // happen.
    SceneObject* const source = IsMain() ? explosionsTransform.Get() : &GetObject();
    if (source)
        audioDispatcher->PlayClipAtPosition(explosionSound, AudioChannel::Explosion, source->Position(),
                                            source);
}

void VehicleController::OnVehicleKilledForMain(EventId, EventInfo* info) {
    // The subscription covers all kills, so deaths of other vehicles are passed over.
    if (info->As<KillEvent>().victimId != data.playerId) return;
    Dispatcher::Send(EventId::ZoomStateChanged, SwitchEvent{false});
    ResetGunsight();
}

void VehicleController::OnVehLeavesForMain(EventId, EventInfo* info) {
    // Drops the aim when the vehicle that leaves is the one aimed at.
    if (TargetAimed() && info->As<PlayerEvent>().playerId == TargetId()) ResetGunsight();
}

void VehicleController::ResetGunsight() {
    if (!TargetAimed()) return;
    if (!isBot) BattleGUI::HideGunSight();
    aimingController->ResetAim();
    aimingController->ResetTarget();  // also unmarks the target and announces its loss
}

// --- Respawn

void VehicleController::MakeRespawn(bool restoreLife, bool forced) {
    Vector3 position;
    Quaternion rotation;
    // Fills in the position and the rotation, which the other overload then sends to everyone.
    SpawnPoints::instance->GetRandomPoint(*this, data.teamId, position, rotation, forced);
    MakeRespawn(position, rotation, restoreLife);
}

void VehicleController::MakeRespawn(Vector3 position, Quaternion rotation, bool restoreLife) {
    // The arguments must keep the order of OnRespawnCall's parameters.
    realtimeView->CallAll("Respawn", {position, rotation, restoreLife});
}

// Lets a call through only if its sender controls this vehicle. When the master changes from
// player 2 to player 5, a bot accepts both, but a player's vehicle accepts its own player alone.
// Calls before initialisation are refused without a warning.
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
    if (!AcceptsCall("Respawn", info)) return;
    // Movement from before the respawn must not be blended with the new position, so replication
    // starts over at the time of the call.
    replication.Restart(info.time);
    Respawn(position, rotation, restoreLife);
}

// Runs on each client that accepted the call. All of them clear the death mark and may restore
// armour; the owner alone places the body and makes the vehicle available.
void VehicleController::Respawn(Vector3 position, Quaternion rotation, bool restoreLife) {
    isDead = false;
    if (restoreLife) SetArmor(MaxArmor());
    if (IsMine()) {
        // Publishes the armour even when it wasn't restored.
        SyncArmorProperty();
        // Keeps the jump to the new place out of the odometer.
        storedVehiclePosition = position;
        rb->SetPose(position, rotation);
        // A vehicle that is rescued from a fall would keep its speed.
        rb->SetVelocity({});
        rb->SetAngularVelocity({});
        // Comes after the new pose, so the vehicle doesn't show up or collide at its old place.
        SetIsAvailable(true);
    }
    if (turretController) turretController->ResetPosition();
    Dispatcher::Send(EventId::VehicleRespawned, PlayerEvent{data.playerId});
    if (!IsMain()) return;
    Dispatcher::Send(EventId::MyVehicleRespawned, EventInfo_SimpleEvent());
    audioDispatcher->PlayClipAtPosition(respawnSound, AudioChannel::Default, position, &GetObject());
}

// --- Handing bots over

void VehicleController::OnIamMaster(EventId, EventInfo*) {
    if (!isBot) return;
    SyncArmorProperty();  // what hit it while it had no owner shows only where the shot was fired
    // Until now the mass was that of a copy, which is never raised.
    ReanimateBot();
    // A takeover that is still running is stopped, so that two of them never work on one body.
    takeOver.Stop();
    takeOver = StartRoutine(TakeOver());
}

Routine VehicleController::TakeOver() {
    // Physics gets the body only after replication has finished, or both would move it at once.
    co_await replication.TakeOver();
    rb->SetKinematic(!isAvailable);  // a dead one collides with nothing, and would fall through the ground
    rb->SetDetection(CollisionDetection::Continuous);
}

void VehicleController::ReanimateBot() {
    // Computed from the template's mass, so repeated calls don't add up: 10 gives 1000 each time.
    rb->SetMass(templateMass * kBotMassFactor);
}

void VehicleController::OnSwitchMasterFromMe(EventId, EventInfo*) {
    if (!isBot) return;
    // A takeover that was still waiting would otherwise make the body dynamic again after it had
    // been handed over.
    takeOver.Stop();
    replication.HandOver();
    rb->SetKinematic(true);  // it is a copy now
    rb->SetDetection(CollisionDetection::Discrete);
}
