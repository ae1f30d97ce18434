// A vehicle in battle: the player's own, another player's, or a bot.
//
//     VehicleController& vehicle = factory.Create(model, position, rotation, viewId, payload, isBot);
//     vehicle.InitializeVehicle();
//
// One client owns each vehicle (its player's; the room's master for a bot). The owner simulates it, applies damage
// and publishes its parameters. Every other client shows a copy that follows the owner's state stream. The "main"
// vehicle is the local player's own.
//
// This class holds a vehicle's identity, parameters and life cycle, and is the facade through which the battle, the HUD
// and the bots reach its parts (most of them in parts/):
//
//     VehicleReplication             the state stream, and the motion of copies
//     VehicleProperties              the parameters that the owner publishes
//     DamageReceiver                 hits, lost armour and regeneration
//     ActiveEffects                  timed modifiers of the parameters
//     CarriedConsumables             its consumables and its super weapon
//     BonusCollector                 pick-ups
//     VehicleAppearance              visibility, outline, camouflage and decal
//     PlayerControls                 the local player's input
//     Weapon                         reload and heat, one per shell type
//     IAimingController              the target and the lock
//     ITurretController              the turret's yaw
//
// TankController adds the drive, TankControllerVL the gun, and the bot controllers replace the input with an AI.
#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/base/ActionList.h"
#include "engine/base/OrderedMap.h"
#include "engine/rooms/NetworkView.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Task.h"
#include "game/app/Dispatcher.h"
#include "game/ports/IVehicleController.h"
#include "game/settings/GraphicsLevel.h"
#include "game/vehicle/TankData.h"
#include "game/vehicle/parts/ActiveEffects.h"
#include "game/vehicle/parts/PlayerControls.h"
#include "game/vehicle/parts/VehicleAppearance.h"
#include "game/vehicle/parts/VehicleProperties.h"
#include "game/vehicle/parts/VehicleReplication.h"
#include "game/weapons/Weapon.h"

namespace Disconnect {
class BattleConnectManager;
}
namespace engine {
class BoxCollider;
class Container;
class NavigationObstacle;
class Renderer;
class RigidBody;
class SoundClip;
class Template;
struct RayHit;
}  // namespace engine
namespace VQ {
class Settings;
}
class AudioDispatcher;
class BattleConsumable;
class BattleItem;
class BodykitController;
class BonusCollector;
class BotAI;
class CarriedConsumables;
class DamageReceiver;
class IAimingController;
class IConsumableInfoModel;
class IProfile;
class ITurretController;
class InstantiationDataPlayer;
class PlayerStat;
class ShellPoolManager;

class VehicleController : public engine::Component, public engine::StreamedState, public IVehicleController {
    ENGINE_CLASS(VehicleController)
public:
    using ShellType = GunShellInfo::ShellType;
    static constexpr ShellType DEFAULT_SHELL_TYPE = ShellType::Usual;
    static constexpr float DEFAULT_ROCKET_FIRE_RATE = 6;  // shots per minute

    using VehicleConstants = ::VehicleConstants;
    using SyncProperty = VehicleConstants::VehicleSyncProperty;

    class VehicleCheatSystem;
    class VehicleBotCheatSystem;
    class VehiclePlayerCheatSystem;

    VehicleController();
    ~VehicleController() override;

    /// Once, after VehicleFactory::Create: reads the spawn payload and joins the battle. The main vehicle is available
    /// afterwards, a bot after its first respawn, a copy once its owner's stream says so.
    virtual void InitializeVehicle();
    /// False before InitializeVehicle, and for good when that found the local account playing twice.
    bool IsInitialized() const { return isInitialized; }

    // --- Identity
    TankData data;  // the driver, the look and the live parameters
    /// The same as it spawned, without what effects and hits have changed.
    const TankData& SpawnRecord() const;
    int PlayerId() const { return data.playerId; }
    /// Whether this client simulates it.
    bool IsMine() const { return realtimeView && realtimeView->IsMine(); }
    bool IsMain() const;
    bool IsBot() const { return isBot; }
    bool IsMainsFriend() const;
    /// The number of the player whose client simulates it.
    int OwnerId() const;
    /// Null for a bot.
    const engine::RoomPlayerRef& Player() const { return player; }
    engine::NetworkView& RealtimeView() const { return *realtimeView; }
    const std::shared_ptr<PlayerStat>& Statistics() const { return statistics; }
    /// The network time at which a bot leaves the battle.
    double KickBotAt() const { return kickBotAt; }
    /// Null unless it is a bot.
    virtual ::BotAI* BotAI() const { return nullptr; }
    /// The container of its scope.
    engine::Container& Services() const { return *scope; }

    // --- Catalogue
    const ::VehicleInfo& VehicleInfo() const;
    int VehicleId() const { return id; }
    int VehicleGroup() const { return VehicleInfo().vehicleGroup; }
    bool DoubleExperience() const;

    // --- Parameters. Setters change this client's copy only; see PublishProperty.
    /// The vehicle's health, 0..MaxArmor.
    int Armor() const override { return data.armor; }
    void SetArmor(int value);
    int MaxArmor() const { return data.maxArmor; }
    void SetMaxArmor(int value);
    int Attack() const { return data.attack; }
    void SetAttack(int value) { data.attack = value; }
    int RocketAttack() const { return data.rocketAttack; }
    void SetRocketAttack(int value) { data.rocketAttack = value; }
    /// The speed as the hangar shows it.
    float MaxSpeedPure() const { return data.speed; }
    void SetMaxSpeedPure(float value);
    /// In units per second.
    float MaxSpeed() const { return data.maxSpeed; }
    /// Shots per minute.
    float ROF() const { return data.rof; }
    void SetROF(float value);
    float IRCMROF() const { return data.ircmRof; }
    void SetIRCMROF(float value);
    /// Armour restored per second.
    int Regeneration() const { return data.regeneration; }
    void SetRegeneration(int value);
    int Shield() const { return data.shield; }
    void SetShield(int value) { data.shield = value; }
    float TakenDamageRatio() const { return data.takenDamageRatio; }
    void SetTakenDamageRatio(float value) { data.takenDamageRatio = value; }
    float Odometer() const override { return odometer; }

    const std::array<std::string, 14>& PropertiesKeys() const { return properties.Keys(); }
    const std::string& PropertyKey(SyncProperty property) const { return properties.Key(property); }
    /// Tells the other clients a new value. Only the owner does.
    void PublishProperty(SyncProperty property, const engine::Value& value) const {
        properties.Publish(property, value);
    }
    void SyncArmorProperty() const { PublishProperty(SyncProperty::Health, Armor()); }

    // --- State
    /// Alive and present. An unavailable vehicle is hidden, collides with nothing and does not move.
    bool IsAvailable() const { return isAvailable; }
    void SetIsAvailable(bool available);
    bool IsExploded() const { return !isAvailable; }
    /// From its announced death until its announced respawn. A copy's stream is unreliable and can overtake both, so this
    /// decides what counts as a kill.
    bool IsDead() const { return isDead; }
    /// Its component is being destroyed.
    bool IsDestroyed() const { return isDestroyed; }
    bool IsVisible() const { return appearance.IsVisible(); }
    void SetIsVisible(bool shown);
    float Transparency() const { return appearance.Transparency(); }
    void SetTransparency(float value) { appearance.SetTransparency(value); }
    /// Whether its camouflage and decal are on.
    bool IsPainted() const { return painting && painting.IsDone(); }
    /// Outlined as the local player's target.
    bool IsMarked() const { return appearance.IsMarked(); }
    void SetIsMarked(bool marked) { appearance.SetIsMarked(marked); }
    virtual bool IsCrashing() const { return false; }
    virtual void SetIsCrashing(bool) {}
    /// Keeps the player from being sent out of the battle as inactive.
    void MarkActivity() { inactivityTime = 0; }

    // --- Motion, in units and radians per second
    virtual engine::Vector3 Velocity() const;
    virtual engine::Vector3 AngularVelocity() const;
    engine::Vector3 LocalVelocity() const { return GetObject().DirectionToLocal(Velocity()); }
    engine::Vector3 LocalAngularVelocity() const { return GetObject().DirectionToLocal(AngularVelocity()); }
    /// Negative when reversing.
    float CurrentSpeed() const { return LocalVelocity().z; }
    float NormalizedSpeed() const { return MaxSpeed() > 0 ? CurrentSpeed() / MaxSpeed() : 0; }

    // --- Parts. Pointers are null when the template lacks the part.
    engine::SceneObject& MainTransform() const { return GetObject(); }
    engine::RigidBody& Rb() const { return *rb; }
    virtual engine::SceneObject* Body() const { return body.Get(); }
    virtual engine::SceneObject* Suspension() const { return nullptr; }
    virtual engine::SceneObject* Turret() const { return nullptr; }
    virtual engine::SceneObject* ShotPoint() const { return nullptr; }
    virtual engine::SceneObject* CannonEnd() const { return nullptr; }
    engine::SceneObject* EffectsPoint() const { return effectsPoint.Get(); }
    engine::SceneObject* BodyMeshTransform() const { return bodyMeshTransform.Get(); }
    engine::SceneObject* ForCam() const { return forCam.Get(); }
    engine::SceneObject* LookPoint() const { return lookPoint.Get(); }
    engine::SceneObject* CameraEndPoint() const { return cameraEndPoint.Get(); }
    engine::Vector3 IndicatorPointPosition() const;
    /// Where homing shells fly.
    virtual engine::Vector3 TargetPoint() const { return GetObject().Position(); }
    /// The shield item's local position, and its scale as w.
    engine::Vector4 ShieldPoint() const { return shieldPointPosition; }
    /// Relative to Body.
    const engine::Bounds& BodyMeshBounds() const { return bodyMeshBounds; }
    engine::Collider* BodyCollider() const { return bodyCollider.Get(); }
    engine::BoxCollider* Bumper() const { return bumper.Get(); }
    std::span<const engine::Handle<engine::Collider>> BoundColliders() const { return boundColliders; }
    void EnableBoundsColliders(bool enable);
    engine::NavigationObstacle* SelfObstacle() const { return selfObstacle.Get(); }
    ITurretController* TurretController() const { return turretController; }
    float TurretRotationSpeedQualifier() const { return turretRotationSpeedQualifier; }
    const std::shared_ptr<engine::SoundClip>& TurretRotationSound() const { return turretRotationSound; }
    ::BodykitController* BodykitController() const { return bodykitController.Get(); }

    /// The player's choice, which decides how much is animated.
    ::GraphicsLevel GraphicsLevel() const;
    /// They are shown and hidden with the vehicle from now on.
    void AddRenderers(std::span<engine::Renderer* const> added) { appearance.AddRenderers(added); }

    // --- Input, -1..1: the player's, or a bot's AI's
    virtual float XAxisControl() const { return controls.XAxisControl(); }
    virtual float YAxisControl() const { return controls.YAxisControl(); }
    virtual float XAxisAltControl() const { return controls.XAxisAltControl(); }
    virtual float YAxisAltControl() const { return controls.YAxisAltControl(); }
    /// Steering and throttle after smoothing. (A bot's advance the smoothing.)
    virtual float XAxisAcceleration() { return 0; }
    virtual float YAxisAcceleration() { return 0; }
    virtual bool FireButtonPressed() const;
    virtual bool IsRequirePrimaryFire() const;
    virtual bool IsRequireSecondaryFire() const { return false; }

    // --- Weapons
    /// Fires when the gun is ready, and says whether it did. StartBurst then shows the shot to the others.
    virtual bool PrimaryFire() { return false; }
    virtual void StartBurst() {}
    /// The tutorial switches it off.
    bool PrimaryFireIsOn() const { return primaryFireIsOn; }
    void SetPrimaryFireIsOn(bool on) { primaryFireIsOn = on; }
    /// There are weapons for Usual, Missile_SACLOS and IRCM; other types raise an engine::Error.
    Weapon& GetWeapon(ShellType shellType);
    const Weapon& GetWeapon(ShellType shellType) const;
    float GetROF(ShellType shellType) const;
    /// Advances every weapon's reload by one frame.
    void UpdateWeapons();
    virtual float WeaponReloadingProgress() const { return GetWeapon(ShellType::Usual).ReloadingProgress(); }
    virtual ShellType DefaultShellType() const { return DEFAULT_SHELL_TYPE; }
    /// Heat gained per shot and lost per second, of 1.
    virtual float GetHeating(ShellType) const { return 0; }
    virtual float GetCooling(ShellType) const { return 0; }
    /// The layers that its shots hit.
    engine::LayerMask HitMask() const { return hitMask; }
    /// Where its shots start: the muzzle, or the turret's axis while something stands between the two. A barrel reaches
    /// into walls and touching enemies, and what a ray starts in isn't hit.
    engine::Vector3 ShotOrigin() const;
    /// The vehicle that a raycast hit, or null.
    static VehicleController* TryGetHitTarget(const engine::RayHit& hit);

    // --- Aiming
    /// Finds the enemy that the gun points at; once per frame on the owner.
    virtual void Aiming();
    /// Null when the gun points at no enemy.
    VehicleController* Target() const;
    bool TargetAimed() const { return Target() != nullptr; }
    /// -1 without a target.
    int TargetId() const { return TargetAimed() ? Target()->PlayerId() : -1; }
    /// The aimed point in the world, and in the target's space.
    engine::Vector3 TargetPosition() const;
    engine::Vector3 AimPointLocalToTarget() const;
    /// The tall world-space box that counts as this vehicle when it is tapped.
    engine::Bounds AimBounds() const;
    virtual float MaxAimDistance() const { return 500; }
    /// Half the opening of the cone in which targets are found, in degrees.
    virtual float MaxShootAngle() const { return 0; }
    virtual void ResetGunsight();

    // --- Damage, death and respawn
    /// What a hit of that attack does to this vehicle; random within 5 %.
    virtual int CalcDamage(int attack, bool critHit) const;
    /// On the shooter's client, when a shot hits this vehicle's crit zone.
    virtual void OnCritHit(VehicleController& /*attacker*/) {}
    /// On every client, when the vehicle dies or leaves.
    virtual void Explode();
    /// Respawns it on all clients: at a spawn point of its team, or at that pose.
    void MakeRespawn(bool restoreLife, bool forced);
    void MakeRespawn(engine::Vector3 position, engine::Quaternion rotation, bool restoreLife);

    // --- Consumables
    /// Gives the vehicle one battle consumable for each key of the table, in place of those it has.
    void InitConsumables(const engine::OrderedMap<int, int>& countsById);
    /// Null when it carries none of that id.
    BattleConsumable* GetConsumable(int consumableId) const;
    /// Uses the consumable in that slot of the battle panel; false when there is none or it refuses.
    bool UseConsumableOrSuperWeaponByIndex(int index);
    /// The one that the tutorial lends, which stands in no slot; else the first in the battle panel.
    void UseSuperWeapon();
    const IConsumableInfoModel* SuperWeaponInfoModel() const;
    BattleConsumable* SuperWeaponBattleConsumable() const;
    virtual engine::SceneObject* GetShotPoint(const BattleItem&) const { return ShotPoint(); }
    virtual engine::Vector3 GetConsumableInstantiatePosition(std::string_view /*templateName*/) const {
        return GetObject().Position();
    }

    // --- Pick-ups; only the owner takes them
    void TakeBonus(BonusType type, int amount);

    // --- Effects, see ActiveEffects
    const ActiveEffects::Table& Effects() const { return effects.ById(); }
    void ApplyEffect(const VehicleEffect& effect) { effects.ApplyEffect(effect); }
    bool FixateEffect(const std::shared_ptr<VehicleEffect>& effect) { return effects.FixateEffect(effect); }
    void TakeEffectAway(int effectId) { effects.TakeEffectAway(effectId); }
    void CancelAllEffects() { effects.CancelAllEffects(); }

    // --- Copies
    void OnRealtimeSerializeView(engine::StateStream& stream, const engine::MessageInfo& info) override {
        replication.Serialize(stream, info);
    }
    void MoveClone() { replication.MoveClone(); }
    virtual void AnimateClone() {}
    virtual void StoreCloneRotation() {}

protected:
    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

    /// One physics step of the drive, on the owner.
    virtual void MovePlayer() {}
    /// One step of the odometer.
    void StoreVehiclePosition();
    virtual void ApplyAvailability();

    /// Runs on every client after MakeRespawn.
    virtual void Respawn(engine::Vector3 position, engine::Quaternion rotation, bool restoreLife);
    /// Whether that player may make remote calls on this vehicle; a logged refusal when not.
    bool AcceptsCall(std::string_view call, const engine::MessageInfo& info) const;
    virtual void PlayExplosionEffect();
    virtual void PlayExplosionSound();
    /// On the owner, after each damage or heal.
    virtual void OurVehicleTakeDamage(int /*attackerId*/) {}
    /// This client simulates the bot from now on: at its spawn, and on becoming master. Bots start their AI here.
    virtual void ReanimateBot();

    virtual void OnShellHit(EventId, EventInfo* info);
    virtual void OnVehicleTakesDamage(EventId, EventInfo* info);
    virtual void OnVehicleKilledForMain(EventId, EventInfo* info);
    virtual void OnMainVehicleAppeared(EventId, EventInfo*);
    virtual void OnIamMaster(EventId, EventInfo*);
    virtual void OnSwitchMasterFromMe(EventId, EventInfo*);

    // --- From the template
    std::shared_ptr<engine::Template> shotTemplate, hitTemplate;         // muzzle flash, impact
    std::vector<engine::Handle<engine::SceneObject>> shootEffectPoints;  // hold the muzzle effects
    std::shared_ptr<engine::SoundClip> shotSound, blowSound;
    bool continuousFire = true;   // fires while the button is held, not only on the press
    float shotCorrection = 0.3f;  // an impact effect is shown so much nearer to the gun
    float rotationSpeedQualifier = 3.5f;

    // --- Services
    IProfile* profile = nullptr;
    VQ::Settings* settings = nullptr;
    AudioDispatcher* audioDispatcher = nullptr;
    ShellPoolManager* shellPoolManager = nullptr;
    IAimingController* aimingController = nullptr;
    ITurretController* turretController = nullptr;  // null without a turret

    Dispatcher::Subscriptions subscriptions;
    std::shared_ptr<InstantiationDataPlayer> instantiationData;
    std::vector<GunShellInfo> shellInfo;  // of `shellTypes`
    std::vector<engine::Handle<engine::Collider>> boundColliders;
    engine::Handle<engine::BoxCollider> bumper;
    ActiveEffects effects{*this};

private:
    friend struct VehicleBattleInstaller;

    void ReadSpawnPayload();
    void InitializePhysics();
    bool IsSameAccountAsLocalPlayer() const;
    void SetMembershipTag();
    void InitializeStatistics();
    void InitializeWeapons();
    void Subscribe();
    bool EndBattleIfInactive();
    engine::Routine TakeOver();

    void OnRespawnCall(engine::Vector3 position, engine::Quaternion rotation, bool restoreLife,
                       const engine::MessageInfo& info);
    void OnVehiceExploded(EventId, EventInfo* info);
    void OnVehLeavesForMain(EventId, EventInfo* info);

    // --- From the template
    std::vector<std::shared_ptr<engine::Template>> explosionTemplates;
    engine::Handle<engine::SceneObject> lookPoint, cameraEndPoint, forCam;
    std::shared_ptr<engine::SoundClip> turretRotationSound, explosionSound, respawnSound;
    engine::Vector3 centerOfMass;
    std::vector<ShellType> shellTypes = {ShellType::Usual};
    float turretRotationSpeedQualifier = 0.03f;  // degrees per second for each unit of MaxSpeed
    engine::Vector4 shieldPointPosition = {-1.6f, 1, 0, 1.2f};
    engine::ActionList<bool> onVisibilityChanged;

    // --- Services
    engine::Container* scope = nullptr;
    BattleController* battleController = nullptr;
    engine::Handle<Disconnect::BattleConnectManager> connection;
    engine::Handle<engine::SceneObject> explosionsTransform;  // the camera rig

    // --- Parts
    engine::Handle<engine::RigidBody> rb;
    engine::Handle<engine::NetworkView> realtimeView;
    engine::Handle<engine::SceneObject> body, bodyMeshTransform, effectsPoint, indicatorPoint;
    engine::Handle<engine::Collider> bodyCollider;
    engine::Handle<engine::NavigationObstacle> selfObstacle;
    engine::Handle<::BodykitController> bodykitController;
    engine::Bounds bodyMeshBounds;
    VehicleReplication replication{*this};
    engine::RoutineHandle takeOver;  // of a bot, by a new master
    VehicleProperties properties{*this};
    VehicleAppearance appearance{*this};
    engine::Task<> painting;
    mutable PlayerControls controls;
    std::unique_ptr<DamageReceiver> damageReceiver;
    std::unique_ptr<CarriedConsumables> consumables;
    std::unique_ptr<BonusCollector> bonusCollector;

    int id = 0;  // in the catalogue
    bool isBot = false;
    float templateMass = 0;
    double kickBotAt = 0;
    engine::RoomPlayerRef player;
    std::shared_ptr<PlayerStat> statistics;
    engine::LayerMask hitMask;
    std::vector<Weapon> weapons;

    bool isInitialized = false, isDestroyed = false;
    bool isAvailable = true, isDead = false;
    bool primaryFireIsOn = false;
    float inactivityTime = 0;
    float odometer = 0;
    engine::Vector3 storedVehiclePosition;  // at the last step of the odometer
};
