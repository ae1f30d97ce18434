/*
 * Gives a tracked vehicle its colliders, moving parts, collision sounds and hit-scan gun.
 * InitializeVehicle builds the colliders and collects the parts that OnFrame updates and
 * OnPhysicsStep calculates, with the updated flag linking the two. MovePlayer hands the drive the
 * targets in curSpeed and curMaxRotationSpeed, which a subclass has to set first. A shot runs from
 * PrimaryFire through a ray, or the target already aimed at, to SendShot, and the remote call
 * Shoot then shows it and sends the damage event.
 */
#include "game/vehicle/TankController.h"

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/graphics/Animation.h"
#include "engine/physics/Queries.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/WheelCollider.h"
#include "engine/sound/SoundClip.h"
#include "game/audio/AudioDispatcher.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/Constants.h"
#include "game/util/scene/SceneExtensions.h"
#include "game/vehicle/aiming/IAimingController.h"
#include "game/vehicle/physics/Caterpillars.h"
#include "game/vehicle/physics/wheels/TriggerWheel.h"
#include "game/vehicle/turret/ITurretController.h"
#include "game/weapons/DamageEvent.h"

using namespace engine;
using namespace VQ::Physics;
using Vequor::Constants::Tag;

ENGINE_MEMBERS(TankController, VehicleController) {
    members.Field("tankHitTemplate", &TankController::tankHitTemplate);
    members.Field("terrainHitTemplate", &TankController::terrainHitTemplate);
    members.Field("collisionSounds", &TankController::collisionSounds);
    members.Field("maxFreeMoveAngle", &TankController::maxFreeMoveAngle);
    members.Field("maxClimbAngle", &TankController::maxClimbAngle);
    members.Field("climbCurve", &TankController::climbCurve);
    members.Field("bumperBottom", &TankController::bumperBottom);
    members.Field("angularDrag", &TankController::angularDrag);
    // SendShot calls this by name and AcceptsCall is given the same name, so a change to one
    // string has to be made in all three places.
    members.Operation("Shoot", &TankController::Shoot);
}

// --- Set-up

void TankController::OnCreate() {
    VehicleController::OnCreate();
    suspension = GetObject().Find("Suspension");
    shootAnimation = GetObject().Get<Animation>();
    // Content sets the fields only after construction, so the drive, which is built with nothing
    // but this tank, gets its settings here.
    drive.Configure({maxFreeMoveAngle, maxClimbAngle, climbCurve, angularDrag});
}

void TankController::InitializeVehicle() {
    VehicleController::InitializeVehicle();
    Rb().SetInterpolated(true);
    GenerateBumper();
    GenerateGroundCollider();

    physicObjects = Body()->GetAllInChildren<IPhysicObject>();
    if (suspension) {
        // The tracks get a list of their own, because OnPhysicsStep feeds them the hull's motion.
        caterpillars = suspension->GetAllInChildren<Caterpillars::ICaterpillar>();
        std::ranges::copy(suspension->GetAllInChildren<IPhysicObject>(), std::back_inserter(physicObjects));
    }
    // Missing wheels are only logged and set-up goes on, whereas a missing GroundCollider box
    // throws.
    if (!suspension || !suspension->GetInChildren<IWheel>())
        LogError("<color=orange>[TankController][OnRealtimeInstantiate] Wheels not found.</color>");
    PhysicObjectExtensions::ResetAll(physicObjects);
}

/// A slippery box around hull and turret: it lets the tank slide along obstacles, and it is what others aim at.
void TankController::GenerateBumper() {
    Vector3 min = BodyMeshBounds().Min(), max = BodyMeshBounds().Max();
    if (const Collider* turretCollider = Turret() ? Turret()->GetInChildren<Collider>() : nullptr)
        max.y += turretCollider->WorldBounds().Size().y;
    // The template's bottom replaces that of the mesh. With a hull top at 1, a turret collider 0.8
    // high and the default bottom of -1, the box reaches from -1 to 1.8.
    min.y = bumperBottom;
    const Bounds box = Bounds::FromMinMax(min, max);

    SceneObject& object = SceneObject::Create("Bumper", &GetObject());
    object.SetLayer(kIgnoreRaycastLayer);
    // The box is laid out relative to Body, but its object is a child of the vehicle itself, so it
    // takes over Body's offset.
    object.SetLocalPosition(Body()->LocalPosition());
    bumper = object.Add<BoxCollider>();
    bumper->SetCenter(box.center);
    bumper->SetSize(box.Size());
    bumper->SetMaterial(BattleController::BumpersPhysicMaterial());
    boundColliders.emplace_back(bumper);
}

// Turns the GroundCollider object under Body into the sensor that CheckIsOnGround reads. A box
// that the template has sized is kept as it is.
void TankController::GenerateGroundCollider() {
    SceneObject* const object = TransformExtensions::FindInHierarchy(*Body(), "GroundCollider");
    BoxCollider* const box = object ? object->Get<BoxCollider>() : nullptr;
    if (!box) throw Error(GetObject().Name() + " has no GroundCollider box");
    groundColliderTrigger = SceneObjectExtensions::GetOrAddComponent<TriggerWheel>(*object);

    // A unit box asks to be fitted around the wheel colliders.
    if (box->Size() != Vector3::One() || !suspension) return;
    const std::vector<WheelCollider*> wheels = suspension->GetAllInChildren<WheelCollider>();
    if (wheels.empty()) return;
    const auto localPosition = [&](const WheelCollider* wheel) {
        return GetObject().PointToLocal(wheel->GetObject().Position());
    };
    // The span starts as a point at the first wheel; starting from the vehicle's origin would draw
    // that into the box as well.
    Bounds span{localPosition(wheels[0]), {}};
    for (const WheelCollider* wheel : wheels)
        span.Include(localPosition(wheel));
    const Vector3 radius = Vector3::Up() * wheels[0]->Radius();
    // The first wheel's radius stands for all. With wheel centres at height 0.5 and a radius of
    // 0.4, the box is centred at 0.1 and 0.8 high, so it reaches from the wheel centres down to
    // -0.3, which is 0.4 below the wheels, and can touch the ground before they lose it.
    box->SetCenter(object->Parent()->PointToLocal(GetObject().PointToWorld(span.center)) - radius);
    box->SetSize(span.Size() + radius * 2);
}

// Null without a turret controller, as are ShotPoint and CannonEnd. Firing uses those two
// unchecked, so a tank that fires needs the controller.
SceneObject* TankController::Turret() const {
    return turretController ? turretController->Turret() : nullptr;
}

SceneObject* TankController::ShotPoint() const {
    return turretController ? turretController->ShotPoint() : nullptr;
}

SceneObject* TankController::CannonEnd() const {
    return turretController ? turretController->CannonEnd() : nullptr;
}

// --- Moving parts

void TankController::OnPhysicsStep() {
    // A frame may hold several physics steps, and only the first after OnFrame gets past this.
    // With three steps in a frame, the other two return here.
    if (!std::exchange(updated, false)) return;
    // The tracks follow the hull's velocity and not the drive's targets, which MovePlayer may
    // never have set on a copy.
    if (!caterpillars.empty())
        CaterpillarExtensions::SetAll(caterpillars, LocalVelocity().z, LocalAngularVelocity().y);
    PhysicObjectExtensions::CalcAll(physicObjects);
}

void TankController::OnFrame() {
    VehicleController::OnFrame();
    PhysicObjectExtensions::UpdateAll(physicObjects, World::Current().DeltaTime());
    updated = true;
}

void TankController::Respawn(Vector3 position, Quaternion rotation, bool restoreLife) {
    VehicleController::Respawn(position, rotation, restoreLife);
    // Reset after the base class has done its part, so that the parts start from the new place and
    // not from the old one.
    PhysicObjectExtensions::ResetAll(physicObjects);
}

// --- Drive

bool TankController::IsBackwardInverted() const {
    return profile->IsInvert();
}

float TankController::SteeringAsShown(float steering) const {
    // A steering of 0.5 at a speed of -3 is shown as -0.5, unless the profile inverts it. The
    // margin of 0.1 keeps the sign from flipping back and forth around standstill.
    return !IsBackwardInverted() && CurrentSpeed() < -0.1f ? -steering : steering;
}

bool TankController::CheckIsOnGround() const {
    // A tank on its side may touch something with its ground collider too, but it has to be levelled.
    constexpr float kMinUpright = 0.64f;  // the cosine of 50 degrees
    if (!IsMine()) return true;
    // For a unit vector, y is the cosine of the tilt: 45 degrees gives 0.71 and passes, 60 gives
    // 0.5 and fails even with the sensor touching.
    return groundColliderTrigger && groundColliderTrigger->IsOnTheGround() &&
           GetObject().Up().y > kMinUpright;
}

void TankController::MovePlayer() {
    // Either target counts, so turning on the spot is activity too, while a remainder of up to
    // 0.01 is not.
    if (std::max(std::abs(curSpeed), std::abs(curMaxRotationSpeed)) > MOVEMENT_SPEED_THRESHOLD)
        MarkActivity();
    drive.Step(curSpeed, curMaxRotationSpeed);
    StoreVehiclePosition();
}

// --- Collisions

void TankController::OnCollisionEnter(const Collision& collision) {
    // The drive learns of each contact, here and in OnCollisionStay. The filters in
    // PlayCollisionSound concern the sound alone.
    drive.RecordContact(collision);
    PlayCollisionSound(collision);
}

std::shared_ptr<SoundClip> TankController::CollisionSound() const {
    return CollectionExtensions::GetRandomItemOrDefault(collisionSounds);
}

void TankController::PlayCollisionSound(const Collision& collision) {
    constexpr float kMinImpactSpeed = 6;
    static const int vehiclesLayer = LayerByName(Vequor::Constants::Layer::VEHICLES);
    const double now = World::Current().Time();
    // Only a fast impact with another vehicle is heard, and not too soon after the last: following
    // a sound at 10.0 seconds, one at 10.5 is still silent and one at 10.6 plays. A rejected
    // impact does not prolong the pause.
    if (now <= allowedCollisionTime || Length(collision.relativeVelocity) <= kMinImpactSpeed ||
        collision.Object().Layer() != vehiclesLayer)
        return;
    allowedCollisionTime = now + MIN_TIME_BETWEEN_COLLISIONS;
    audioDispatcher->PlayClipAtPosition(CollisionSound(), AudioChannel::Collision, GetObject().Position());
}

// --- Hit-scan fire

bool TankController::PrimaryFire() {
    if (!BeginHitScanShot()) return false;
    // A target that is already aimed at is hit without a ray; otherwise the ray along the barrel
    // decides.
    const HitScan shot = TargetAimed()
                             ? HitScan{Target(), aimingController->CritZoneAimed(), TargetPosition()}
                             : CastHitScan(CannonEnd()->Forward());
    // The shooter works out the damage once and sends it, so all clients get the same figure. A
    // miss gives 0; 33 at a ratio of 1.5 becomes 49.5, which is cut to 49.
    int damage = shot.victim ? shot.victim->CalcDamage(data.attack, shot.isCritical) : 0;
    damage = TruncateToInt(static_cast<float>(damage) * data.NewbieRatio(GameData::givenDamageRatio));
    SendShot(shot, damage);
    if (IsMain()) Dispatcher::Send(EventId::MyVehicleShots, WeaponEvent{DefaultShellType()});
    return true;
}

bool TankController::BeginHitScanShot() {
    // Comes before the test, so pressing fire counts as activity even during the reload.
    MarkActivity();
    Weapon& gun = GetWeapon(DefaultShellType());
    if (!gun.IsReady()) return false;
    gun.RegisterShot();
    PlayShootAnimation();
    return true;
}

void TankController::PlayShootAnimation() {
    if (shootAnimation) shootAnimation->Play();
}

TankController::HitScan TankController::CastHitScan(Vector3 direction) const {
    constexpr float kBackOff = 0.1f;
    const auto hit = CastRay(ShotPoint()->Position(), direction, MaxAimDistance(), HitMask());
    if (!hit) return {};
    // A vehicle counts as hit only when a ray back from it strikes something too, normally this tank's gun.
    VehicleController* const victim = TryGetHitTarget(*hit);
    // The ray back starts 0.1 short of the struck point, to stay outside the victim, and is as
    // long as the way there. For a hit at 20 it runs from 19.9 to 0.1 behind the shot point. If it
    // strikes nothing, the shot becomes a miss at the struck point.
    if (!victim || !CastRay(hit->point - direction * kBackOff, -direction, hit->distance, HitMask()))
        return {.point = hit->point};
    return {victim, hit->Object().Tag() == Tag::CRIT_ZONE, hit->point};
}

void TankController::SendShot(const HitScan& shot, int damage) {
    const int victimId = shot.victim ? shot.victim->PlayerId() : 0;
    // The victim may stand elsewhere on another client, so a hit travels in the victim's own space
    // and Shoot converts it back there. A miss travels in world space.
    const Vector3 position = shot.victim ? shot.victim->GetObject().PointToLocal(shot.point) : shot.point;
    RealtimeView().CallAll("Shoot", {victimId, position, damage});
}

void TankController::Shoot(int victimId, Vector3 position, int damage, const MessageInfo& info) {
    if (!AcceptsCall("Shoot", info) || !IsAvailable()) return;
    if (IsVisible()) DrawShoot();
    const Vector3 muzzle = CannonEnd()->Position();
    audioDispatcher->PlayClipAtPosition(shotSound, AudioChannel::Shot, muzzle);

    // A victim id that this client does not know also gives null, and the shot is then shown as a
    // miss.
    const VehicleController* const victim = BattleController::vehicles->TryGetVehicle(victimId);
    Vector3 hitPoint;
    if (victim) {
        hitPoint = victim->GetObject().PointToWorld(position);
    } else {
        Dispatcher::Send(EventId::VehicleShotMissed, ShotEvent{data.playerId});
        // A miss ignores the position sent and casts again from the gun as it stands on this
        // client. If that strikes nothing, there is no effect and no impact sound.
        const auto hit =
            CastRay(ShotPoint()->Position(), CannonEnd()->Forward(), MaxAimDistance(), HitMask());
        if (!hit) return;
        hitPoint = hit->point;
    }

    // On the shooter's own client the effect is pulled towards the muzzle, though never past it:
    // with a correction of 2, a hit 30 away is drawn at 28. The explosion sound below keeps the
    // real point.
    const Vector3 effectPoint = IsMine() ? MoveTowards(hitPoint, muzzle, shotCorrection) : hitPoint;
    const auto& ownTemplate = victim ? tankHitTemplate : terrainHitTemplate;
    // The two special templates count only as a pair: if either is missing, both kinds of hit use
    // hitTemplate.
    EffectPoolDispatcher::GetFromPool(tankHitTemplate && terrainHitTemplate ? ownTemplate : hitTemplate,
                                      effectPoint, Quaternion::Identity());
    if (!victim) return MissedShootSoundPlay(effectPoint);

    audioDispatcher->PlayClipAtPosition(blowSound, AudioChannel::Explosion, hitPoint);
    // A hit on a friend is seen and heard like any other, but ends here without damage.
    if (!victim->IsAvailable() || BattleController::vehicles->AreFriends(*this, *victim)) return;
    const DamageEvent hit{victimId, damage, data.playerId, DefaultShellType(), 1, effectPoint};
    Dispatcher::Send(EventId::VehicleTakesDamage, hit);
}

void TankController::DrawShoot() {
    const auto flashAt = [&](const SceneObject& point) {
        EffectPoolDispatcher::GetFromPool(shotTemplate, point.Position(), point.Rotation());
    };
    // The cannon's end is a fallback: a tank with two effect points gets two flashes, and none
    // here.
    if (shootEffectPoints.empty()) flashAt(*CannonEnd());
    for (const Handle<SceneObject>& point : shootEffectPoints)
        flashAt(*point);
}
