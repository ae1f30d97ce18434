// A vehicle in battle: the player's own, another player's, or a bot.
//
//     VehicleController& vehicle = factory.Create(model, position, rotation, viewId, payload, isBot);
//     vehicle.InitializeVehicle();
//
// One client owns each vehicle (its player's; the room's master for a bot). The owner simulates it, applies damage
// and publishes its parameters. Every other client shows a copy that follows the owner's state stream. The "main"
// vehicle is the local player's own.
//
// This class is the facade through which the battle, the HUD and the bots reach a vehicle. Its parts do the work:
//
//     TankData                       the driver and the live parameters
//     Weapon                         reload and heat, one per shell type
//     VehicleEffect                  a timed modifier of one parameter
//     BattleConsumable               one consumable that it carries
//     IAimingController              the target and the lock
//     ITurretController              the turret's yaw
//     VehicleStateBuffer             a copy's received states
//
// TankController adds the drive, TankControllerVL the gun, and the bot controllers replace the input with an AI.
// What joins the parts is implemented by topic:
//
//     VehicleController.cpp          identity, parameters, parts, availability
//     VehicleControllerSetup.cpp     creation, initialisation, destruction
//     VehicleControllerFrame.cpp     the frame step, input, bonuses, effects
//     VehicleControllerDamage.cpp    damage, death, respawn, handing bots over
//     VehicleControllerStream.cpp    the state stream and the motion of copies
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
#include "game/util/CachedValue.h"
#include "game/vehicle/TankData.h"
#include "game/vehicle/VehicleStateBuffer.h"
#include "game/weapons/VehicleEffect.h"
#include "game/weapons/Weapon.h"

namespace engine {
class BoxCollider;
class Container;
class LodGroup;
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
class BotAI;
class IAimingController;
class IConsumableInfoModel;
class IConsumableInventoryPanelModel;
class IConsumablesModel;
class IOutlineController;
class IProfile;
class ITurretController;
class InstantiationDataPlayer;
class Notifier;
class PlayerStat;
class ScoreCounter;
class ShellPoolManager;

class VehicleController : public engine::Component, public engine::StreamedState, public IVehicleController {
    ENGINE_CLASS(VehicleController)
public:
    using ShellType = GunShellInfo::ShellType;
    static constexpr ShellType DEFAULT_SHELL_TYPE = ShellType::Usual;
    static constexpr float DEFAULT_ROCKET_FIRE_RATE = 6;  // shots per minute

    /// The values that a vehicle's owner publishes: a player in his own properties under these keys, a bot in the
    /// room's properties under prefix + key + player id ("bthl905").
    struct VehicleConstants {
        ENGINE_NESTED_ENUM(VehicleSyncProperty, Deaths = 0, Kills = 1, Score = 2, Health = 3, Attack = 4,
                           RoF = 5, Speed = 6, MaxArmor = 7, DamageRatio = 8, Regeneration = 9, Shield = 10,
                           Settings = 11, RocketAttack = 12, IRCMRof = 13)
        static constexpr std::string_view BOT_PROPERTIES_PREFIX = "bt";
        static constexpr std::array<std::string_view, 14> CommonPropertiesKeys = {
            "dt", "kl", "sc", "hl", "at", "rf", "sp", "mar", "tdr", "rg", "sh", "st", "ra", "ir"};
        static constexpr std::string_view CommonKey(VehicleSyncProperty property) {
            return CommonPropertiesKeys[static_cast<std::size_t>(property)];
        }
    };
    using SyncProperty = VehicleConstants::VehicleSyncProperty;

    /// Makes vehicles, each with a service scope of its own (see VehicleBattleInstaller).
    class Factory {
    public:
        explicit Factory(engine::Container& scope) : scope(scope) {}
        /// `payload` is the spawn payload as it came over the network. An engine::Error for a template that is no
        /// networked vehicle.
        VehicleController& Create(const engine::Template& model, engine::Vector3 spawnPosition,
                                  engine::Quaternion spawnRotation, int viewId, engine::Value payload,
                                  bool isBot) const;

    private:
        engine::Container& scope;
    };

    class VehicleCheatSystem;
    class VehicleBotCheatSystem;
    class VehiclePlayerCheatSystem;

    VehicleController();
    ~VehicleController() override;

    /// Once, after Factory::Create: reads the spawn payload and joins the battle. The main vehicle is available
    /// afterwards, a bot after its first respawn, a copy once its owner's stream says so.
    virtual void InitializeVehicle();
    /// False before InitializeVehicle, and for good when that found the local account playing twice.
    bool IsInitialized() const { return isInitialized; }

    // --- Identity
    TankData data;  // the driver, the look and the live parameters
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

    const std::array<std::string, 14>& PropertiesKeys() const { return propertiesKeys; }
    const std::string& PropertyKey(SyncProperty property) const {
        return propertiesKeys[static_cast<std::size_t>(property)];
    }
    /// Tells the other clients a new value. Only the owner does.
    void PublishProperty(SyncProperty property, const engine::Value& value) const;
    void SyncArmorProperty() const { PublishProperty(SyncProperty::Health, Armor()); }

    // --- State
    /// Alive and present. An unavailable vehicle is hidden, collides with nothing and does not move.
    bool IsAvailable() const { return isAvailable; }
    void SetIsAvailable(bool available);
    bool IsExploded() const { return !isAvailable; }
    /// Its component is being destroyed.
    bool IsDestroyed() const { return isDestroyed; }
    bool IsVisible() const { return visible; }
    void SetIsVisible(bool shown);
    /// Outlined as the local player's target.
    bool IsMarked() const { return isMarked; }
    void SetIsMarked(bool marked);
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
    /// Those that are shown and hidden with the vehicle.
    std::span<const engine::Handle<engine::Renderer>> Renderers() const { return renderers; }
    void AddRenderers(std::span<engine::Renderer* const> added);
    void RefreshRenderers();

    // --- Input, -1..1: the player's, or a bot's AI's
    virtual float XAxisControl() const;
    virtual float YAxisControl() const;
    virtual float XAxisAltControl() const;
    virtual float YAxisAltControl() const;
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
    const IConsumableInfoModel* SuperWeaponInfoModel() const { return superWeaponInfoModel; }
    void SetSuperWeaponInfoModel(const IConsumableInfoModel* model) { superWeaponInfoModel = model; }
    BattleConsumable* SuperWeaponBattleConsumable() const;
    virtual engine::SceneObject* GetShotPoint(const BattleItem&) const { return ShotPoint(); }
    virtual engine::Vector3 GetConsumableInstantiatePosition(std::string_view /*templateName*/) const {
        return GetObject().Position();
    }

    // --- Pick-ups; only the owner takes them
    void TakeBonus(BonusType type, int amount);
    virtual void TakeExperienceBonus(int amount);
    virtual void TakeGoldBonus(int amount);
    virtual void TakeSilverBonus(int amount);
    virtual void TakeHealthBonus();
    virtual void TakeFuelBonus();

    // --- Effects, see VehicleEffect.h
    /// The lasting effects that are active, by their ids.
    const engine::OrderedMap<int, std::shared_ptr<VehicleEffect>>& Effects() const { return effects; }
    /// On the owner: broadcasts the effect, upon which every client calls FixateEffect.
    void ApplyEffect(const VehicleEffect& effect);
    /// Whether the effect is newly kept. One on a parameter that has an effect already only prolongs that.
    bool FixateEffect(const std::shared_ptr<VehicleEffect>& effect);
    void TakeEffectAway(int effectId);
    /// On the owner: broadcasts the end of the expired effects, or of all.
    void UpdateEffects();
    void CancelAllEffects();

    // --- Copies
    void OnRealtimeSerializeView(engine::StateStream& stream, const engine::MessageInfo& info) override;
    /// Shows the copy a little behind the network time, between the two received states around that moment.
    virtual void MoveClone();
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
    virtual void VisibilityApply(bool shown);
    virtual void ApplyAvailability();
    virtual void EffectItself(const std::shared_ptr<VehicleEffect>& effect, bool inverted);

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
    engine::OrderedMap<int, std::shared_ptr<VehicleEffect>> effects;

private:
    friend struct VehicleBattleInstaller;

    using State = VehicleState;

    // Setup
    void ReadSpawnPayload();
    void InitializePhysics();
    void InitializeOutline();
    bool IsSameAccountAsLocalPlayer() const;
    void SetPropertyKeys();
    void SetMembershipTag();
    void InitializeStatistics();
    void InitializeWeapons();
    void Subscribe();
    engine::Task<> InitializeAppearance();
    void InitializeSyncedProperties();
    void SetStartBotProperties();
    void CheckAllBotStats();
    void TryGetBotParams();
    void RoomPropsChanged(EventId, EventInfo*);
    void ForgetPropsChanged() { subscriptions.Remove(EventId::RealtimeRoomCustomPropertiesChanged); }
    void OnBattleStickerDrawn(EventId, EventInfo*);

    // Frame
    bool EndBattleIfInactive();
    void ReadConsumableKeys();
    void CancelEffectsEndingBy(double time);
    void OnReconnect(EventId, EventInfo*) { CancelAllEffects(); }

    // Damage
    engine::Task<> ShowShellHit(ShellType shellType, engine::Vector3 position);
    engine::Routine Regenerate();
    engine::Task<> LockAvailabilityAsync();
    void OnRespawnCall(engine::Vector3 position, engine::Quaternion rotation, bool restoreLife,
                       const engine::MessageInfo& info);
    void OnVehiceExploded(EventId, EventInfo* info);
    void OnVehLeavesForMain(EventId, EventInfo* info);

    // Stream
    void WriteState(engine::StateStream& stream) const;
    /// An engine::Error for a malformed or implausible state.
    State ReadState(engine::StateStream& stream, double timestamp) const;
    bool IsRespawned() const { return !isAvailable && receivedStates.Newest().isAvailable; }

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
    engine::Handle<engine::SceneObject> explosionsTransform;  // the camera rig
    ScoreCounter* scoreCounter = nullptr;
    Notifier* notifier = nullptr;
    IConsumablesModel* consumablesModel = nullptr;
    IConsumableInventoryPanelModel* inventoryPanelModel = nullptr;

    // --- Parts
    engine::Handle<engine::RigidBody> rb;
    engine::Handle<engine::NetworkView> realtimeView;
    engine::Handle<engine::SceneObject> body, bodyMeshTransform, effectsPoint, indicatorPoint;
    engine::Handle<engine::Collider> bodyCollider;
    engine::Handle<engine::NavigationObstacle> selfObstacle;
    engine::Handle<engine::LodGroup> lodGroup;
    engine::Handle<::BodykitController> bodykitController;
    IOutlineController* outlineController = nullptr;
    std::vector<engine::Handle<engine::Renderer>> renderers;
    engine::Bounds bodyMeshBounds;

    int id = 0;  // in the catalogue
    bool isBot = false;
    float templateMass = 0;
    double kickBotAt = 0;
    engine::RoomPlayerRef player;
    std::shared_ptr<PlayerStat> statistics;
    std::array<std::string, 14> propertiesKeys;
    engine::LayerMask hitMask;
    std::vector<Weapon> weapons;
    engine::OrderedMap<int, std::shared_ptr<BattleConsumable>> consumables;
    const IConsumableInfoModel* superWeaponInfoModel = nullptr;
    engine::RoutineHandle regenerating;

    bool isInitialized = false, isDestroyed = false;
    bool isAvailable = true, visible = true, isMarked = false;
    bool primaryFireIsOn = false;
    float inactivityTime = 0;
    float odometer = 0;
    engine::Vector3 storedVehiclePosition;  // at the last step of the odometer
    mutable CachedValueFrame<float> cachedXAxisControl, cachedYAxisControl;
    mutable CachedValueFrame<float> cachedXAxisAltControl, cachedYAxisAltControl;

    // --- A copy's received states
    VehicleStateBuffer receivedStates;
    engine::Vector3 correctVelocity;  // the last one received
    bool hasDroppedState = false;
    bool isLockedAvailability = false;  // states sent before its death must not bring it back
};
