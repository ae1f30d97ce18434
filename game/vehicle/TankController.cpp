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
    members.Operation("Shoot", &TankController::Shoot);
}

// --- Set-up

void TankController::OnCreate() {
    VehicleController::OnCreate();
    suspension = GetObject().Find("Suspension");
    shootAnimation = GetObject().Get<Animation>();
    maxClimbAngle = std::max(maxClimbAngle, maxFreeMoveAngle);
}

void TankController::InitializeVehicle() {
    VehicleController::InitializeVehicle();
    Rb().SetInterpolated(true);
    GenerateBumper();
    GenerateGroundCollider();

    physicObjects = Body()->GetAllInChildren<IPhysicObject>();
    if (suspension) {
        caterpillars = suspension->GetAllInChildren<Caterpillars::ICaterpillar>();
        std::ranges::copy(suspension->GetAllInChildren<IPhysicObject>(), std::back_inserter(physicObjects));
    }
    if (!suspension || !suspension->GetInChildren<IWheel>())
        LogError("<color=orange>[TankController][OnRealtimeInstantiate] Wheels not found.</color>");
    PhysicObjectExtensions::ResetAll(physicObjects);
}

/// A slippery box around hull and turret: it lets the tank slide along obstacles, and it is what others aim at.
void TankController::GenerateBumper() {
    Vector3 min = BodyMeshBounds().Min(), max = BodyMeshBounds().Max();
    if (const Collider* turretCollider = Turret() ? Turret()->GetInChildren<Collider>() : nullptr)
        max.y += turretCollider->WorldBounds().Size().y;
    min.y = bumperBottom;
    const Bounds box = Bounds::FromMinMax(min, max);

    SceneObject& object = SceneObject::Create("Bumper", &GetObject());
    object.SetLayer(kIgnoreRaycastLayer);
    object.SetLocalPosition(Body()->LocalPosition());
    bumper = object.Add<BoxCollider>();
    bumper->SetCenter(box.center);
    bumper->SetSize(box.Size());
    bumper->SetMaterial(BattleController::BumpersPhysicMaterial());
    boundColliders.emplace_back(bumper);
}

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
    Bounds span{localPosition(wheels[0]), {}};
    for (const WheelCollider* wheel : wheels)
        span.Include(localPosition(wheel));
    const Vector3 radius = Vector3::Up() * wheels[0]->Radius();
    box->SetCenter(object->Parent()->PointToLocal(GetObject().PointToWorld(span.center)) - radius);
    box->SetSize(span.Size() + radius * 2);
}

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
    if (!std::exchange(updated, false)) return;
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
    PhysicObjectExtensions::ResetAll(physicObjects);
}

// --- Drive

bool TankController::IsBackwardInverted() const {
    return profile->IsInvert();
}

float TankController::SteeringAsShown(float steering) const {
    return !IsBackwardInverted() && CurrentSpeed() < -0.1f ? -steering : steering;
}

bool TankController::CheckIsOnGround() const {
    // A tank on its side may touch something with its ground collider too, but it has to be levelled.
    constexpr float kMinUpright = 0.64f;  // the cosine of 50 degrees
    if (!IsMine()) return true;
    return groundColliderTrigger && groundColliderTrigger->IsOnTheGround() &&
           GetObject().Up().y > kMinUpright;
}

void TankController::MovePlayer() {
    if (std::max(std::abs(curSpeed), std::abs(curMaxRotationSpeed)) > MOVEMENT_SPEED_THRESHOLD)
        MarkActivity();
    ApplyAngularDrag();
    if (!tankContacts.empty()) CancelTipping();
    if (IsOnGround()) {
        secondsOffGround = 0;
        DriveOnGround();
    } else {
        secondsOffGround += World::kPhysicsStep;
        LevelInAir();
        CrawlIfBeached();
    }
    tankContacts.clear();
    StoreVehiclePosition();
}

void TankController::ApplyAngularDrag() {
    const Vector3 spin = LocalAngularVelocity();
    if (spin == Vector3()) return;
    Rb().SetAngularVelocity(
        GetObject().DirectionToWorld(spin - Scale(spin, angularDrag) * World::kPhysicsStep));
}

void TankController::DriveOnGround() {
    constexpr float kDriftThreshold = 0.5f, kDriftDamping = 0.9f;
    constexpr float kMinSpeed = 0.05f, kMinRotationSpeed = 0.1f;
    constexpr float kRadiansPerRotationUnit = 0.03f;
    const SceneObject& root = GetObject();

    const Vector3 local = LocalVelocity();
    const float drift = std::abs(requiredLocalVelocity.x) > kDriftThreshold ? kDriftDamping : 1;
    requiredLocalVelocity = {local.x * drift, local.y, std::abs(curSpeed) > kMinSpeed ? curSpeed : 0};
    Vector3 velocity = root.DirectionToWorld(requiredLocalVelocity);

    const float tiltCos = root.Up().y, freeCos = std::cos(maxFreeMoveAngle * kRadians);
    if (velocity.y > 0.001f && tiltCos < freeCos)
        velocity *= climbCurve.At(InverseLerp(freeCos, std::cos(maxClimbAngle * kRadians), tiltCos));
    // The steeper it goes up, the less of that is kept: ramps don't throw the tank.
    velocity.y *= Clamp01(1.5f - Normalized(velocity).y);
    Rb().SetVelocity(LimitPush(velocity));

    if (std::abs(curMaxRotationSpeed) <= kMinRotationSpeed) return;
    // The player's choice of controls is not a bot's.
    const bool mirrored = !IsBot() && YAxisControl() < 0 && IsBackwardInverted();
    Vector3 angularVelocity = LocalAngularVelocity();
    angularVelocity.y = (mirrored ? -curMaxRotationSpeed : curMaxRotationSpeed) * kRadiansPerRotationUnit;
    Rb().SetAngularVelocity(root.DirectionToWorld(angularVelocity));
}

/// Also what turns a tank that lies on its side or back upright again.
void TankController::LevelInAir() {
    constexpr float kExtraGravity = 45;
    SceneObject& root = GetObject();
    const Quaternion level = Quaternion::Euler(0, root.LocalEulerAngles().y, 0);
    root.SetLocalRotation(Slerp(root.LocalRotation(), level, EQUILIBRIUM_SMOOTHNESS));
    Rb().AddForce(Vector3::Up() * -kExtraGravity, ForceMode::Acceleration);
}

/// A tank that hangs tilted on an edge can neither fall nor level out. No jump lasts that long, so it may drive off.
void TankController::CrawlIfBeached() {
    constexpr float kLongestJump = 1.5f, kCrawlSpeed = 4, kMinSpeed = 0.5f;
    if (secondsOffGround < kLongestJump || std::abs(curSpeed) < kMinSpeed) return;
    const Vector3 heading = Normalized(ProjectOnPlane(GetObject().Forward(), Vector3::Up()));
    Rb().SetVelocity(heading * Clamp(curSpeed, -kCrawlSpeed, kCrawlSpeed) +
                     Vector3::Up() * Rb().Velocity().y);
}

// --- Collisions

void TankController::OnCollisionEnter(const Collision& collision) {
    RecordTankContact(collision);
    PlayCollisionSound(collision);
}

void TankController::RecordTankContact(const Collision& collision) {
    if (!IsMine() || BattleController::TerrainLayerMask().Has(collision.other.GetObject().Layer())) return;
    TankController* const other = collision.Object().Get<TankController>();
    if (!other) return;
    auto contact = std::ranges::find_if(tankContacts, [&](const TankContact& c) { return c.other == other; });
    if (contact == tankContacts.end()) contact = tankContacts.insert(contact, {other, {}});
    for (const Collision::Point& point : collision.points)
        contact->normalSum += point.normal;
}

/// Takes back what a contact with another tank did to lift this one or to tilt it further.
void TankController::CancelTipping() {
    const Vector3 up = GetObject().Up(), spin = Rb().AngularVelocity();
    Rb().SetVelocity(Rb().Velocity() - up * std::max(Dot(Rb().Velocity(), up), 0.0f));
    const bool isLevelling = Cross(spin, up).y > 0;
    if (!isLevelling) Rb().SetAngularVelocity(up * Dot(spin, up));
}

// The drive restores its full speed in every step. Against another tank that is a head-on crash 50 times a second,
// which levers both up and over each other.
Vector3 TankController::LimitPush(Vector3 velocity) const {
    constexpr float kPushSpeed = 2;
    for (const auto& [other, normalSum] : tankContacts) {
        if (!other) continue;
        const Vector3 towards = -Normalized(ProjectOnPlane(normalSum, Vector3::Up()));
        // Not the other's measured velocity: that includes this push, which would then grow without limit.
        const Vector3 driven =
            other->IsMine() ? other->GetObject().Forward() * other->curSpeed : other->Velocity();
        const float allowed = kPushSpeed + std::max(Dot(driven, towards), 0.0f);
        velocity -= towards * std::max(Dot(velocity, towards) - allowed, 0.0f);
    }
    return velocity;
}

std::shared_ptr<SoundClip> TankController::CollisionSound() const {
    return CollectionExtensions::GetRandomItemOrDefault(collisionSounds);
}

void TankController::PlayCollisionSound(const Collision& collision) {
    constexpr float kMinImpactSpeed = 6;
    static const int vehiclesLayer = LayerByName(Vequor::Constants::Layer::VEHICLES);
    const double now = World::Current().Time();
    if (now <= allowedCollisionTime || Length(collision.relativeVelocity) <= kMinImpactSpeed ||
        collision.Object().Layer() != vehiclesLayer)
        return;
    allowedCollisionTime = now + MIN_TIME_BETWEEN_COLLISIONS;
    audioDispatcher->PlayClipAtPosition(CollisionSound(), AudioChannel::Collision, GetObject().Position());
}

// --- Hit-scan fire

bool TankController::PrimaryFire() {
    if (!BeginHitScanShot()) return false;
    const HitScan shot = TargetAimed()
                             ? HitScan{Target(), aimingController->CritZoneAimed(), TargetPosition()}
                             : CastHitScan(CannonEnd()->Forward());
    int damage = shot.victim ? shot.victim->CalcDamage(data.attack, shot.isCritical) : 0;
    if (data.newbie) damage = TruncateToInt(static_cast<float>(damage) * GameData::givenDamageRatio);
    SendShot(shot, damage);
    if (IsMain())
        Dispatcher::Send(EventId::MyVehicleShots, EventInfo_I(static_cast<int>(DefaultShellType())));
    return true;
}

bool TankController::BeginHitScanShot() {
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
    if (!victim || !CastRay(hit->point - direction * kBackOff, -direction, hit->distance, HitMask()))
        return {.point = hit->point};
    return {victim, hit->Object().Tag() == Tag::CRIT_ZONE, hit->point};
}

void TankController::SendShot(const HitScan& shot, int damage) {
    const int victimId = shot.victim ? shot.victim->PlayerId() : 0;
    const Vector3 position = shot.victim ? shot.victim->GetObject().PointToLocal(shot.point) : shot.point;
    RealtimeView().CallAll("Shoot", {victimId, position, damage});
}

void TankController::Shoot(int victimId, Vector3 position, int damage, const MessageInfo& info) {
    if (!AcceptsCall("Shoot", info) || !IsAvailable()) return;
    if (IsVisible()) DrawShoot();
    const Vector3 muzzle = CannonEnd()->Position();
    audioDispatcher->PlayClipAtPosition(shotSound, AudioChannel::Shot, muzzle);

    const VehicleController* const victim = BattleController::vehicles->TryGetVehicle(victimId);
    Vector3 hitPoint;
    if (victim) {
        hitPoint = victim->GetObject().PointToWorld(position);
    } else {
        Dispatcher::Send(EventId::VehicleShotMissed, EventInfo_II(data.playerId, 0));
        const auto hit =
            CastRay(ShotPoint()->Position(), CannonEnd()->Forward(), MaxAimDistance(), HitMask());
        if (!hit) return;
        hitPoint = hit->point;
    }

    const Vector3 effectPoint = IsMine() ? MoveTowards(hitPoint, muzzle, shotCorrection) : hitPoint;
    const auto& ownTemplate = victim ? tankHitTemplate : terrainHitTemplate;
    EffectPoolDispatcher::GetFromPool(tankHitTemplate && terrainHitTemplate ? ownTemplate : hitTemplate,
                                      effectPoint, Quaternion::Identity());
    if (!victim) return MissedShootSoundPlay(effectPoint);

    audioDispatcher->PlayClipAtPosition(blowSound, AudioChannel::Explosion, hitPoint);
    if (!victim->IsAvailable() || BattleController::vehicles->AreFriends(*this, *victim)) return;
    const DamageEvent hit{victimId, damage, data.playerId, DefaultShellType(), 1, effectPoint};
    Dispatcher::Send(EventId::VehicleTakesDamage, hit.ToEventInfo());
}

void TankController::DrawShoot() {
    const auto flashAt = [&](const SceneObject& point) {
        EffectPoolDispatcher::GetFromPool(shotTemplate, point.Position(), point.Rotation());
    };
    if (shootEffectPoints.empty()) flashAt(*CannonEnd());
    for (const Handle<SceneObject>& point : shootEffectPoints)
        flashAt(*point);
}
