// A tracked vehicle: a "Body" with hull and turret on a "Suspension" with wheels and tracks.
//
// A TankDrive moves it, and wheels and tracks are animated from the resulting motion. This class fires hit-scan
// shots; TankControllerVL fires shells, and is the one that feeds the drive.
#pragma once

#include "game/vehicle/VehicleController.h"
#include "game/vehicle/parts/TankDrive.h"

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
    const TankDrive& Drive() const { return drive; }
    /// What the drive aims at, in units per second.
    float TargetSpeed() const { return curSpeed; }
    /// Whether steering is mirrored while reversing, as in a car.
    bool IsBackwardInverted() const;
    /// The angle at which steered wheels stand for that steering input, -1..1.
    float SteeringAsShown(float steering) const;
    /// A copy always is.
    bool IsOnGround() const { return CheckIsOnGround(); }

    bool PrimaryFire() override;
    void OnCollisionEnter(const engine::Collision& collision) override;
    void OnCollisionStay(const engine::Collision& collision) override { drive.RecordContact(collision); }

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
    static constexpr float MOVEMENT_SPEED_THRESHOLD = 0.01f;
    static constexpr float MIN_TIME_BETWEEN_COLLISIONS = 0.5f;

    void GenerateBumper();
    void GenerateGroundCollider();
    void PlayCollisionSound(const engine::Collision& collision);
    /// The remote call. `position` is in the victim's space; a victim id of 0 is a miss.
    void Shoot(int victimId, engine::Vector3 position, int damage, const engine::MessageInfo& info);

    // --- From the template
    std::shared_ptr<engine::Template> tankHitTemplate, terrainHitTemplate;
    std::vector<std::shared_ptr<engine::SoundClip>> collisionSounds;
    float bumperBottom = -1;  // relative to Body
    // See TankDrive::Settings.
    float maxFreeMoveAngle = 0, maxClimbAngle = 0;
    engine::Curve climbCurve;
    engine::Vector3 angularDrag;

    engine::Handle<engine::SceneObject> suspension;
    engine::Handle<engine::Animation> shootAnimation;
    engine::Handle<TriggerWheel> groundColliderTrigger;
    // Components of this vehicle, which live as long as it does.
    std::vector<VQ::Physics::Caterpillars::ICaterpillar*> caterpillars;
    std::vector<VQ::Physics::IPhysicObject*> physicObjects;

    TankDrive drive{*this};
    double allowedCollisionTime = 0;
    bool updated = false;  // a frame has passed since the physic objects were last calculated
};
