#include "game/vehicle/parts/TankDrive.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Queries.h"
#include "engine/physics/RigidBody.h"
#include "game/util/Constants.h"
#include "game/vehicle/TankController.h"

using namespace engine;

namespace {

constexpr float kPushSpeed = 2;  // at which tanks push each other

/// What a tank can't push away: scenery, and the border of the map.
LayerMask WallMask() {
    static const LayerMask mask{Vequor::Constants::Layer::TERRAIN, Vequor::Constants::Layer::BORDER};
    return mask;
}

}  // namespace

void TankDrive::Configure(Settings values) {
    settings = std::move(values);
    settings.maxClimbAngle = std::max(settings.maxClimbAngle, settings.maxFreeMoveAngle);
}

void TankDrive::Step(float speed, float rotationSpeed) {
    ApplyAngularDrag();
    RecordBlockedTanks();
    if (!tankContacts.empty() || !walls.empty()) CancelTipping();
    if (tank.IsOnGround()) {
        secondsOffGround = 0;
        DriveOnGround(speed, rotationSpeed);
        LevelAtWall();
    } else {
        secondsOffGround += World::kPhysicsStep;
        LevelInAir();
        CrawlIfBeached(speed);
    }
    tankContacts.clear();
    std::swap(walls, blocked);
    walls.clear();
}

void TankDrive::ApplyAngularDrag() {
    const Vector3 spin = tank.LocalAngularVelocity();
    if (spin == Vector3()) return;
    tank.Rb().SetAngularVelocity(
        tank.GetObject().DirectionToWorld(spin - Scale(spin, settings.angularDrag) * World::kPhysicsStep));
}

void TankDrive::DriveOnGround(float speed, float rotationSpeed) {
    constexpr float kDriftThreshold = 0.5f, kDriftDamping = 0.9f;
    constexpr float kMinSpeed = 0.05f, kMinRotationSpeed = 0.1f;
    constexpr float kRadiansPerRotationUnit = 0.03f;
    const SceneObject& root = tank.GetObject();

    const Vector3 local = tank.LocalVelocity();
    // Along a wall or a tank LimitPush turns part of the speed sideways. Kept as drift, that would add up from step to
    // step. Nor does a tank that is rammed fly away.
    const float maxDrift = !walls.empty() ? 0 : !tankContacts.empty() ? kPushSpeed : INFINITY;
    const float damping = std::abs(requiredLocalVelocity.x) > kDriftThreshold ? kDriftDamping : 1;
    requiredLocalVelocity = {Clamp(local.x * damping, -maxDrift, maxDrift), local.y,
                             std::abs(speed) > kMinSpeed ? speed : 0};
    Vector3 velocity = root.DirectionToWorld(requiredLocalVelocity);

    // Where it is too steep the tracks lose their grip, and gravity takes over.
    const float tiltCos = root.Up().y, freeCos = std::cos(settings.maxFreeMoveAngle * kRadians);
    if (velocity.y > 0.001f && tiltCos < freeCos)
        velocity = Lerp(tank.Rb().Velocity(), velocity,
                        settings.climbCurve.At(
                            InverseLerp(freeCos, std::cos(settings.maxClimbAngle * kRadians), tiltCos)));
    // The steeper it goes up, the less of that is kept: ramps don't throw the tank.
    velocity.y *= Clamp01(1.5f - Normalized(velocity).y);
    tank.Rb().SetVelocity(LimitPush(velocity));

    if (std::abs(rotationSpeed) <= kMinRotationSpeed) return;
    // The player's choice of controls is not a bot's.
    const bool mirrored = !tank.IsBot() && tank.YAxisControl() < 0 && tank.IsBackwardInverted();
    Vector3 angularVelocity = tank.LocalAngularVelocity();
    angularVelocity.y = (mirrored ? -rotationSpeed : rotationSpeed) * kRadiansPerRotationUnit;
    tank.Rb().SetAngularVelocity(root.DirectionToWorld(angularVelocity));
}

void TankDrive::TurnToLevel(float share) {
    SceneObject& root = tank.GetObject();
    const Quaternion level = Quaternion::Euler(0, root.LocalEulerAngles().y, 0);
    root.SetLocalRotation(Slerp(root.LocalRotation(), level, share));
}

/// The drive would hold a tank that has run up a wall there for as long as it pushes.
void TankDrive::LevelAtWall() {
    constexpr float kRaisedBow = 0.2f;  // the sine of the lean that it keeps, 12 degrees
    constexpr float kFirmness = 0.4f;   // with half of it, the tank trembles
    const Vector3 up = tank.GetObject().Up();
    float lean = 0;
    for (const Wall& wall : walls)
        lean = std::max(lean, -Dot(up, wall.towards));
    if (lean > kRaisedBow) TurnToLevel(std::min((lean - kRaisedBow) * kFirmness, EQUILIBRIUM_SMOOTHNESS));
}

/// Also what turns a tank that lies on its side or back upright again.
void TankDrive::LevelInAir() {
    constexpr float kExtraGravity = 45;
    TurnToLevel(EQUILIBRIUM_SMOOTHNESS);
    tank.Rb().AddForce(Vector3::Up() * -kExtraGravity, ForceMode::Acceleration);
}

/// A tank that hangs tilted on an edge can neither fall nor level out. No jump lasts that long, so it may drive off.
void TankDrive::CrawlIfBeached(float speed) {
    constexpr float kLongestJump = 1.5f, kCrawlSpeed = 4, kMinSpeed = 0.5f;
    if (secondsOffGround < kLongestJump || std::abs(speed) < kMinSpeed) return;
    const Vector3 heading = Normalized(ProjectOnPlane(tank.GetObject().Forward(), Vector3::Up()));
    tank.Rb().SetVelocity(heading * Clamp(speed, -kCrawlSpeed, kCrawlSpeed) +
                          Vector3::Up() * tank.Rb().Velocity().y);
}

// --- Contacts

void TankDrive::RecordContact(const Collision& collision) {
    if (!tank.IsMine()) return;
    if (WallMask().Has(collision.other.GetObject().Layer()))
        RecordWalls(collision);
    else if (TankController* const other = collision.Object().Get<TankController>())
        RecordTankContact(*other, collision);
}

void TankDrive::RecordTankContact(TankController& other, const Collision& collision) {
    auto contact =
        std::ranges::find_if(tankContacts, [&](const TankContact& c) { return c.other == &other; });
    if (contact == tankContacts.end()) contact = tankContacts.insert(contact, {&other, {}});
    for (const Collision::Point& point : collision.points)
        contact->normalSum += point.normal;
}

/// A contact that is too steep to climb is a wall when it goes on above what the tracks can roll over.
void TankDrive::RecordWalls(const Collision& collision) {
    constexpr float kMaxStep = 1.1f, kBehindContact = 1;
    constexpr float kFeelerRadius = 0.3f;  // a thin ray would miss the corner that it touches
    constexpr float kLeaningCos = 0.8f;    // a hull that is tilted so far leans on it already
    constexpr float kUprightSine = 0.15f;  // 9 degrees
    // At the angle itself a tank neither gets further up nor slides back.
    const float climbableCos = std::cos((settings.maxClimbAngle - 1) * kRadians);
    const SceneObject& root = tank.GetObject();
    const auto add = [&](const Collision::Point& point, Vector3 normal) {
        const Vector3 towards = -Normalized(ProjectOnPlane(normal, Vector3::Up()));
        const float arm = Cross(point.point - tank.Rb().WorldCenterOfMass(), towards).y;
        walls.push_back({towards, arm, point.normal.y < kUprightSine});
    };
    for (const Collision::Point& point : collision.points) {
        if (point.normal.y > climbableCos) continue;
        if (root.Up().y < kLeaningCos) {
            add(point, point.normal);
            continue;
        }
        const Vector3 center = root.Position() + Vector3::Up() * kMaxStep;
        const Vector3 reach = ProjectOnPlane(point.point - center, Vector3::Up());
        const auto face = CastSphere(center, kFeelerRadius, reach, Length(reach) + kBehindContact, WallMask(),
                                     Triggers::Ignore);
        if (face && face->normal.y < climbableCos) add(point, face->normal);
    }
}

bool TankDrive::IsBlocked(Vector3 direction) const {
    constexpr float kSameWayCos = 0.7f;  // 45 degrees
    return std::ranges::any_of(blocked,
                               [&](const Wall& wall) { return Dot(wall.towards, direction) > kSameWayCos; });
}

/// Pushed on, such a tank would be squeezed out upwards.
void TankDrive::RecordBlockedTanks() {
    for (const auto& [other, normalSum] : tankContacts) {
        const Vector3 towards = -Normalized(ProjectOnPlane(normalSum, Vector3::Up()));
        if (other && other->Drive().IsBlocked(towards)) walls.push_back({towards});
    }
}

/// Takes back what a contact with another tank or a wall did to lift this one or to tilt it further.
void TankDrive::CancelTipping() {
    RigidBody& body = tank.Rb();
    const Vector3 up = tank.GetObject().Up(), spin = body.AngularVelocity();
    const Vector3 lift = up * std::max(Dot(body.Velocity(), up), 0.0f);
    const bool isLevelling = Cross(spin, up).y > 0;
    const Vector3 tipping = isLevelling ? Vector3() : spin - up * Dot(spin, up);
    body.SetVelocity(body.Velocity() - lift);
    body.SetAngularVelocity(spin - tipping);

    // Between a wall and a heavy tank, a single step lifts it visibly.
    const bool isSqueezed = !tankContacts.empty() && !(walls.empty() && blocked.empty());
    if (!isSqueezed) return;
    const Vector3 turn = tipping * (World::kPhysicsStep * kDegrees);
    body.SetPose(body.Position() - lift * World::kPhysicsStep,
                 Quaternion::AngleAxis(-Length(turn), Normalized(turn)) * body.Rotation());
}

// The drive restores its full speed in every step. Against another tank or a wall that is a head-on crash 50 times a
// second, which levers the tank up.
Vector3 TankDrive::LimitPush(Vector3 velocity) {
    constexpr float kWallSpeed = 0.3f;
    constexpr float kFacingCos = -0.3f;    // walls that face each other
    constexpr float kGyrationSquared = 4;  // of a hull: its moment of inertia per mass, in square metres
    for (const auto& [other, normalSum] : tankContacts) {
        if (!other) continue;
        const Vector3 towards = -Normalized(ProjectOnPlane(normalSum, Vector3::Up()));
        float speed = Dot(other->Velocity(), towards);
        // That includes this push, which would grow without limit. What it drives at alone ignores a wall before it.
        if (other->IsMine())
            speed = std::min(speed, Dot(other->GetObject().Forward(), towards) * other->TargetSpeed());
        const float allowed = kPushSpeed + std::max(speed, 0.0f);
        velocity -= towards * std::max(Dot(velocity, towards) - allowed, 0.0f);
    }
    const auto facesAnother = [&](const Wall& wall) {
        return std::ranges::any_of(
            walls, [&](const Wall& other) { return Dot(wall.towards, other.towards) < kFacingCos; });
    };
    const bool isInGap =
        std::ranges::any_of(walls, facesAnother) && std::ranges::all_of(walls, &Wall::isUpright);
    const int passes = isInGap ? 16 : 8;
    // Sequential impulses, because one wall may turn it aside into another. In a gap they turn the hull, too: an impulse j
    // (per mass) with the lever arm r about the centre of mass by r j / k², where k is the radius of gyration. Elsewhere,
    // and in the first pass, the tank only slides: turned by every touch, it would tremble.
    Vector3 resultant;
    float total = 0, turn = 0;
    for (int pass = 0; pass < passes; ++pass) {
        for (Wall& wall : walls) {
            const float arm = isInGap && pass > 0 ? wall.arm : 0;
            const float excess = Dot(velocity, wall.towards) + turn * arm - kWallSpeed;
            const float impulse = std::max(wall.impulse + excess / (1 + arm * arm / kGyrationSquared), 0.0f);
            const float change = impulse - std::exchange(wall.impulse, impulse);
            velocity -= wall.towards * change;
            turn -= arm * change / kGyrationSquared;
            resultant += wall.towards * change;
            total += change;
        }
    }
    if (total <= 0) return velocity;
    tank.Rb().SetAngularVelocity(tank.Rb().AngularVelocity() + Vector3::Up() * turn);
    // Walls that face each other leave a gap that narrows. If they lean too, a push would squeeze the tank out upwards.
    const float share = Length(resultant) / total;
    // It doesn't lift the tank.
    return {velocity.x * share, std::min(velocity.y, tank.Rb().Velocity().y), velocity.z * share};
}
