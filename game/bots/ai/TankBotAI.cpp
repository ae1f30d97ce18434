/*
 * Turns a destination into steering and throttle for a tank. FindPositionToMove chooses where to
 * go, FindPath plans the corners, and Move steers at them one by one, a frame at a time. Beside
 * that, CheckObstaclesAround blocks single axes of the input, and CheckingIfStuck measures
 * progress and switches to the Stuck state. StateUpdating picks the routine that drives in each
 * state; those that end do so by setting the next state. The time on one spot, kept by TrackSpot,
 * decides between a short back-out, BreakingOut and a respawn.
 */
#include "game/bots/ai/TankBotAI.h"

#include "engine/base/Random.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/physics/Queries.h"
#include "game/battle/map/SpawnPoints.h"
#include "game/bots/BotDispatcher.h"
#include "game/bots/BotSettings.h"
#include "game/model/GameData.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

namespace {

// How far a destination may lie from what it is chosen around, in metres.
constexpr int kAroundTarget = 25, kAroundOtherTeam = 30, kAroundItself = 40, kAroundLostBonus = 30;
// Compared with secondsOnSpot, like maxTimeOnSpot. BreakingOut gets its chance only while that
// setting is the smaller one.
constexpr float kMaxSecondsTrapped = 8;

// Zero counts as positive, so the result always turns or moves the tank.
float Sign(float value) {
    return value < 0 ? -1.f : 1.f;
}

}  // namespace

void PlanPathFor(const VehicleController& vehicle, Vector3 destination, std::uint32_t areas,
                 NavigationPath& path) {
    // The vehicle's own obstacle would block the very place where the path starts, so it is off
    // while planning. It is switched on again only if it was on before.
    NavigationObstacle* own = vehicle.SelfObstacle();
    const bool isInTheWay = own && own->IsEnabled();
    if (isInTheWay) own->SetEnabled(false);
    PlanPath(vehicle.GetObject().Position(), destination, areas, path);
    if (isInTheWay) own->SetEnabled(true);
}

TankBotAI::TankBotAI(VehicleController& vehicle, BotBehaviours kind, BotDispatcher& dispatcher,
                     BonusDispatcher& bonuses)
    : BotAI(vehicle, kind, dispatcher, bonuses),
      walkableMask(1u << (NavigationAreaByName("Walkable") & 31)),
      stuckTime(BotSettings::Current().timesToStuck.RandWithinRange()) {}

Vector3 TankBotAI::Position() const {
    return vehicle.GetObject().Position();
}

// In the tank's space, x is to the right and z ahead. It uses the corner that Move took last, even
// if a new path has been planned since.
Vector3 TankBotAI::LocalWaypoint() const {
    return vehicle.GetObject().DirectionToLocal(currentWaypointPos - Position());
}

// --- Where to go

Vector3 TankBotAI::FindRandomPointNearPosition(Vector3 position, int radius) const {
    constexpr int kTries = 10;
    constexpr float kSampleDistance = 60;
    Random& random = Random::Shared();
    const SceneObject& tank = vehicle.GetObject();
    for (int tried = 0; tried < kTries; ++tried) {
        // Never behind the tank's heading: a radius of 25 gives 0 to 25 ahead and -25 to 25 aside.
        // This spares it many turns on the spot.
        const auto ahead = static_cast<float>(random.Int(0, radius)),
                   aside = static_cast<float>(random.Int(-radius, radius));
        const Vector3 candidate = position + tank.Forward() * ahead + tank.Right() * aside;
        // The point is moved onto the mesh, up to 60 away, so it can end up farther off than the
        // radius.
        if (const auto point = FindNavigablePoint(candidate, kSampleDistance, walkableMask)) return *point;
    }
    // After ten misses a spawn point of its own team serves as the destination.
    return SpawnPoints::instance->GetRandomPoint(vehicle.data.teamId).Position();
}

void TankBotAI::FindPositionToMove() {
    if (CurrentState() == BotState::TakingBonus) {
        // A path that ends short of the pick-up is not good enough here, while for other
        // destinations below the result is ignored and a partial path is driven.
        if (FindPath()) return;
        positionToMove = FindRandomPointNearPosition(Position(), kAroundLostBonus);
        return AbandonBonus();
    }
    if (Target()) {
        positionToMove = FindRandomPointNearPosition(Target()->GetObject().Position(), kAroundTarget);
    } else if (GameData::IsTeamMode()) {
        // The two centres are named from the main player's side, so a bot on the other side heads
        // for his friends.
        const Vector3 otherTeam =
            vehicle.IsMainsFriend() ? BotDispatcher::EnemiesEpicenter() : BotDispatcher::FriendsEpicenter();
        positionToMove = FindRandomPointNearPosition(otherTeam, kAroundOtherTeam);
    } else {
        positionToMove = FindRandomPointNearPosition(Position(), kAroundItself);
    }
    FindPath();
}

bool TankBotAI::FindPath() {
    // The corners are about to be replaced, so an old index would point into the wrong path.
    currentWaypoint = 0;
    // The sum is NaN as soon as one coordinate is, so one test covers all three.
    if (std::isnan(positionToMove.x + positionToMove.y + positionToMove.z))
        positionToMove = FindRandomPointNearPosition(Target() ? Target()->GetObject().Position() : Position(),
                                                     kAroundTarget);
    PlanPathFor(vehicle, positionToMove, walkableMask, path);
    return path.status == PathStatus::Complete;
}

Routine TankBotAI::PathUpdating() {
    const float interval = BotSettings::Current().pathUpdateDelays.RandWithinRange();
    while (true) {
        // Plans again to the same destination, and only without a path or with something within 10
        // around the tank. Otherwise the old path stays.
        if (path.corners.empty() || OverlapsSphere(Position(), 10)) FindPath();
        co_await Seconds(interval);
    }
}

// --- What is in the way

Routine TankBotAI::CheckObstaclesAround() {
    static const LayerMask obstacles = kQueryLayers & ~LayerMask{"CameraObstacle"};
    while (true) {
        co_await Seconds(BotSettings::Current().pathUpdateDelays.min);
        const SceneObject& tank = vehicle.GetObject();
        const Bounds& hull = vehicle.BodyMeshBounds();
        // The middle of the hull's front: extents are half sizes, so its centre plus extents.z
        // ahead.
        const Vector3 nose = tank.PointToWorld(hull.center) + tank.Forward() * hull.extents.z;
        const Vector3 side = botXAxisControl > 0 ? tank.Right() : -tank.Right();
        // With half a width of 1.5 and half a length of 3, the ray reaches 4.5 to the side that
        // the bot steers to; without steering that is the left.
        canMoveX = !CastRay(nose, side, hull.extents.x + hull.extents.z, obstacles, Triggers::Ignore);
        // A sphere as wide as the hull, so that an obstacle in front of one corner is found too.
        canMoveY =
            !CastSphere(nose, hull.extents.x, tank.Forward(), hull.extents.z, obstacles, Triggers::Ignore);
    }
}

Routine TankBotAI::CheckingIfStuck() {
    // Before it may drive, the tank stands still for a good reason, and that must not count as
    // being stuck.
    do
        co_await NextFrame();
    while (!MayDrive());
    while (true) {
        const Vector3 position = Position();
        const Quaternion rotation = vehicle.GetObject().Rotation();
        const bool wasAlive = vehicle.IsAvailable();
        for (float left = stuckTime; left > 0; left -= World::Current().DeltaTime()) {
            co_await NextFrame();
            TrackSpot();
            // The last resort, for a pocket that it can't find its way out of: it is rescued as from a fall.
            if (secondsOnSpot > kMaxSecondsTrapped) vehicle.MakeRespawn(false, false);
            // Checked each frame, without waiting for the end of the interval. The state is saved
            // so that the bot can return to it, and Stuck is not saved on top of itself.
            if (MakesNoProgress() && CurrentState() != BotState::Stuck) SetState(BotState::Stuck, true);
        }
        const Vector3 moved = Position() - position;
        // The ordinary check, once per interval: neither moved nor turned enough. The setting is a
        // squared distance over the whole interval, so 0.25 means half a metre. A respawn or a
        // death in between spoils the comparison, hence both checks for being alive.
        if (wasAlive && vehicle.IsAvailable() && !MakesNoProgress() &&
            Dot(moved, moved) < BotSettings::Current().stuckVelocitySqrMagnitude &&
            Angle(rotation, vehicle.GetObject().Rotation()) < BotSettings::Current().stuckAngle)
            SetState(BotState::Stuck, CurrentState() != BotState::Stuck);
    }
}

void TankBotAI::TrackSpot() {
    // A copy stands still while its master has no line: that is no trap.
    if (!vehicle.IsMine() || !vehicle.IsAvailable() ||
        Distance(Position(), spot) > BotSettings::Current().spotRadius) {
        // The spot is where the count began, not the last position. Slow shuffling inside the
        // radius therefore adds up, and only leaving the circle starts anew.
        spot = Position();
        secondsOnSpot = 0;
    }
    secondsOnSpot += World::Current().DeltaTime();
}

/// In a crowd each new path may lead the other way around a moving tank, so that the bot turns left and right on one
/// spot. The ordinary stuck check takes that turning for progress.
bool TankBotAI::MakesNoProgress() const {
    return secondsOnSpot > BotSettings::Current().maxTimeOnSpot;
}

bool TankBotAI::CanDriveStraight(float direction) const {
    constexpr float kTolerance = 1;  // metres
    // Farther than the radius, so that a tank that gets there has left its spot: 4 becomes 6.
    const float distance = 1.5f * BotSettings::Current().spotRadius;
    const Vector3 goal = Position() + vehicle.GetObject().Forward() * (direction * distance);
    NavigationPath probe;
    PlanPathFor(vehicle, goal, walkableMask, probe);
    // Two corners are a start and an end with no bend between them. The distance rules out a path
    // that stops early at an obstacle.
    return probe.corners.size() == 2 && Distance(probe.corners.back(), goal) < kTolerance;
}

bool TankBotAI::HasRoomToDrive() const {
    return CanDriveStraight(1) || CanDriveStraight(-1);
}

// --- Driving

Vector2 TankBotAI::SteerTowards(Vector3 localPoint) {
    const Vector3 direction = Normalized(localPoint);
    // Full turn without throttle. A point exactly behind has x = 0 and makes it turn left.
    if (direction.z <= 0) return {direction.x > 0 ? 1.f : -1.f, 0};
    // For a unit vector with x = 0.3 this gives 0.6 steering and 0.7 throttle; from x = 0.5 on the
    // steering is full, and the throttle keeps falling.
    return {Clamp(2 * direction.x, -1, 1), Clamp01(1 - std::abs(direction.x))};
}

void TankBotAI::Move() {
    if (path.corners.empty()) return;
    // The rest of this call still sets the input, which Stop then leaves as it is: that is the
    // course it holds.
    if (CurrentBehaviour().HoldsCourseWhenAimed() && BotTargetAimed() && Target() == vehicle.Target())
        SetState(BotState::Stop, true);
    // All corners are reached. The new path is driven from the next frame on.
    if (currentWaypoint >= path.corners.size()) {
        currentWaypoint = 0;
        return FindPositionToMove();
    }
    currentWaypointPos = path.corners[currentWaypoint];
    const Vector3 waypoint = LocalWaypoint();
    // Steering at a corner that was just reached would jerk the tank round each time that a path is planned.
    if (Dot(waypoint, waypoint) < BotSettings::Current().clearWaypointSqrDistance) {
        ++currentWaypoint;
        return;
    }
    const Vector2 input = SteerTowards(waypoint);
    // Each axis is blocked by itself, so a tank with a wall ahead can still turn away from it.
    botXAxisControl = canMoveX ? input.x : 0;
    botYAxisControl = canMoveY ? input.y : 0;
}

bool TankBotAI::RotateToWaypoint() {
    const float aside = Normalized(LocalWaypoint()).x;
    botXAxisControl = Sign(aside);
    botYAxisControl = 0;
    // The x of a unit vector is the sine of the angle, so 0.1 is just under 6 degrees. The sign of
    // z doesn't matter: a waypoint straight behind is in line too.
    return std::abs(aside) < 0.1f;
}

Routine TankBotAI::StateUpdating(BotState state) {
    switch (state) {
        case BotState::Revenge:
            return RevengeStateUpdating();
        case BotState::Stop:
            return StopStateUpdating();
        case BotState::Stuck:
            // Decided once, on entry. StuckStateUpdating gives up when MakesNoProgress turns true,
            // so that CheckingIfStuck can enter Stuck again and get BreakingOut.
            return MakesNoProgress() ? BreakingOut() : StuckStateUpdating();
        default:
            return NormalStateUpdating();
    }
}

Routine TankBotAI::NormalStateUpdating() {
    while (true) {
        Move();
        co_await NextFrame();
    }
}

Routine TankBotAI::RevengeStateUpdating() {
    co_await Seconds(BotSettings::Current().revengeDelays.RandWithinRange());
    for (float left = BotSettings::Current().revengeTimes.RandWithinRange(); left > 0;
         left -= World::Current().DeltaTime()) {
        Move();
        co_await NextFrame();
    }
    SetTarget(nullptr);
    SetState(BotState::Normal, false);
}

Routine TankBotAI::StopStateUpdating() {
    do
        co_await NextFrame();
    while (BotTargetAimed());
    // Returns to the state that Move saved, except TakingBonus: asking for Normal drops that one.
    SetState(BotState::Normal, false);
}

Routine TankBotAI::StuckStateUpdating() {
    // Read before the loop overwrites the input: it drives opposite to the way it was going. A
    // throttle of 0 counts as forwards, so it backs up.
    const float throttle = -Sign(botYAxisControl) * BotSettings::Current().moveBackSpeeds.RandWithinRange();
    const float steering = Sign(LocalWaypoint().x);
    for (float left = BotSettings::Current().timesToMoveBack.RandWithinRange(); left > 0;
         left -= World::Current().DeltaTime()) {
        botXAxisControl = steering;
        botYAxisControl = throttle;
        co_await NextFrame();
    }
    while (!RotateToWaypoint() && !MakesNoProgress())
        co_await NextFrame();
    SetState(BotState::Normal, false);
}

/// Leaves the spot in short attempts: straight where there is room, else in a curve.
Routine TankBotAI::BreakingOut() {
    constexpr float kAttemptSeconds = 0.7f, kMinAdvance = 0.5f, kCurveSteering = 0.5f;
    const auto preferFreeDirection = [this] {
        // Turns round only if the other way is free and this one is not. With both free or both
        // blocked it keeps its direction.
        if (!CanDriveStraight(breakOutDirection) && CanDriveStraight(-breakOutDirection))
            breakOutDirection = -breakOutDirection;
    };
    // Once it moves, only a stall reverses it. The navigation mesh doesn't know everything that stops a tank, and
    // between two obstacles it would send it back and forth.
    preferFreeDirection();
    bool hasStalled = false;
    // The count behind this is kept by TrackSpot, so CheckingIfStuck has to run alongside or the
    // loop would not end.
    while (MakesNoProgress()) {
        if (hasStalled) breakOutDirection = -breakOutDirection;
        // After a stall it curves even where the mesh shows a free way, as that way has just
        // failed.
        botXAxisControl = !hasStalled && CanDriveStraight(breakOutDirection) ? 0 : kCurveSteering;
        botYAxisControl = breakOutDirection;

        const Vector3 start = Position();
        for (float left = kAttemptSeconds; left > 0 && MakesNoProgress();
             left -= World::Current().DeltaTime())
            co_await NextFrame();
        // Less than half a metre in an attempt of 0.7 s.
        hasStalled = Distance(Position(), start) < kMinAdvance;
        if (hasStalled && !HasRoomToDrive()) {
            co_await PivotUntilThereIsRoom();
            // If the pivot has made room, the stall is forgotten and the next attempt goes
            // straight. Otherwise it reverses and curves.
            hasStalled = !HasRoomToDrive();
            preferFreeDirection();
        }
    }
    SetState(BotState::Normal, false);
}

/// Across a narrow lane curves don't help: each bump into a wall squares the tank up again.
Routine TankBotAI::PivotUntilThereIsRoom() {
    constexpr float kMaxSeconds = 1.5f, kProbeInterval = 0.1f;
    botXAxisControl = 1;
    botYAxisControl = 0;
    // At most about 15 probes. Each can plan two paths, which is why it doesn't probe every frame.
    for (float left = kMaxSeconds; left > 0 && !HasRoomToDrive(); left -= kProbeInterval)
        co_await Seconds(kProbeInterval);
}
