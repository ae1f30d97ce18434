// A tracked vehicle: a "Body" with hull and turret on a "Suspension" with wheels and tracks.
//
// The drive is kinematic in spirit: each physics step it writes the rigid body's velocities, and physics only
// resolves contacts. Wheels and tracks are animated from the resulting motion. This class fires hit-scan shots;
// TankControllerVL fires shells, and is the one that feeds the drive.
#pragma once

#include "engine/base/Curve.h"
#include "game/vehicle/VehicleController.h"

namespace engine {
class Animation;
}
namespace VQ::Physics {
class IPhysicObject;
namespace Caterpillars {
class ICaterpillar;
}
}  // namespace VQ::Physics
class TriggerWheel;

class TankController : public VehicleController {
    ENGINE_CLASS(TankController)
public:
    static constexpr float MAX_SHOOT_ANGLE = 30;

    void InitializeVehicle() override;

    engine::SceneObject* Suspension() const override { return suspension.Get(); }
    engine::SceneObject* Turret() const override;
    engine::SceneObject* ShotPoint() const override;
    engine::SceneObject* CannonEnd() const override;
    float MaxShootAngle() const override { return MAX_SHOOT_ANGLE; }

    /// The hull's target turning speed, in units of 0.03 radians per second.
    virtual float RotationSpeed() const { return MaxSpeed() * rotationSpeedQualifier * XAxisControl(); }
    virtual float ZoomRotationSpeed() const { return RotationSpeed() * 0.5f; }
    /// Whether steering is mirrored while reversing, as in a car.
    bool IsBackwardInverted() const;
    /// The angle at which steered wheels stand for that steering input, -1..1.
    float SteeringAsShown(float steering) const;
    /// A copy always is.
    bool IsOnGround() const { return CheckIsOnGround(); }

    bool PrimaryFire() override;
    void OnCollisionEnter(const engine::Collision& collision) override;
    void OnCollisionStay(const engine::Collision& collision) override { RecordTankContact(collision); }

protected:
    static constexpr float SKIDMARKS_SPEED_THRESHOLD = 0.5f;

    /// What a hit-scan ray struck.
    struct HitScan {
        VehicleController* victim = nullptr;
        bool isCritical = false;
        engine::Vector3 point;  // in the world; zero when it struck nothing
    };

    void OnCreate() override;
    void OnPhysicsStep() override;
    void OnFrame() override;

    void MovePlayer() override;
    void Respawn(engine::Vector3 position, engine::Quaternion rotation, bool restoreLife) override;
    virtual bool CheckIsOnGround() const;
    /// A random one; null when the template has none.
    virtual std::shared_ptr<engine::SoundClip> CollisionSound() const;
    virtual void MissedShootSoundPlay(engine::Vector3 /*position*/) {}
    /// The muzzle flashes of a hit-scan shot.
    virtual void DrawShoot();

    // --- The steps of a hit-scan shot
    /// Starts the reload and the shot animation; false when the gun is not ready.
    bool BeginHitScanShot();
    HitScan CastHitScan(engine::Vector3 direction) const;
    /// Has every client show the shot, and the victim's owner take the damage.
    void SendShot(const HitScan& shot, int damage);

    void PlayShootAnimation();

    float curSpeed = 0;             // the drive's target, in units per second
    float curMaxRotationSpeed = 0;  // the same for turning, see RotationSpeed

private:
    static constexpr float EQUILIBRIUM_SMOOTHNESS = 0.1f;  // share of the way to level, per step in the air
    static constexpr float MOVEMENT_SPEED_THRESHOLD = 0.01f;
    static constexpr float MIN_TIME_BETWEEN_COLLISIONS = 0.5f;

    /// Another tank that this one touched in the last physics step.
    struct TankContact {
        engine::Handle<TankController> other;
        engine::Vector3 normalSum;  // of all contact points, towards this tank
    };

    void GenerateBumper();
    void GenerateGroundCollider();
    void DriveOnGround();
    void LevelInAir();
    void CrawlIfBeached();
    void RecordTankContact(const engine::Collision& collision);
    void ApplyAngularDrag();
    void CancelTipping();
    /// `velocity` with its component into each touched tank reduced to a push.
    engine::Vector3 LimitPush(engine::Vector3 velocity) const;
    void PlayCollisionSound(const engine::Collision& collision);
    /// The remote call. `position` is in the victim's space; a victim id of 0 is a miss.
    void Shoot(int victimId, engine::Vector3 position, int damage, const engine::MessageInfo& info);

    // --- From the template
    std::shared_ptr<engine::Template> tankHitTemplate, terrainHitTemplate;
    std::vector<std::shared_ptr<engine::SoundClip>> collisionSounds;
    float maxFreeMoveAngle = 0;  // degrees of tilt up to which climbing is not slowed
    float maxClimbAngle = 0;     // and at which `climbCurve` ends
    engine::Curve climbCurve;    // factor on the velocity, over 0..1 between those angles
    float bumperBottom = -1;     // relative to Body
    engine::Vector3
        angularDrag;  // per second and below 50, around the hull's axes; else a stone spins it around

    engine::Handle<engine::SceneObject> suspension;
    engine::Handle<engine::Animation> shootAnimation;
    engine::Handle<TriggerWheel> groundColliderTrigger;
    // Components of this vehicle, which live as long as it does.
    std::vector<VQ::Physics::Caterpillars::ICaterpillar*> caterpillars;
    std::vector<VQ::Physics::IPhysicObject*> physicObjects;

    std::vector<TankContact> tankContacts;
    engine::Vector3 requiredLocalVelocity;  // of the last drive step
    float secondsOffGround = 0;
    double allowedCollisionTime = 0;
    bool updated = false;  // a frame has passed since the physic objects were last calculated
};
