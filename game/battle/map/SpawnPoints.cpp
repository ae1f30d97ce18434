/*
 * Chooses the points at which vehicles appear and works out the height at which they stand there.
 * OnCreate keeps the object of the current mode and collects its points into groups. The choosing
 * methods take a group from ChooseGroup and search it with FindFreePoint, which reserves what it
 * returns; the forced choice goes through all groups and reserves nothing. The points and their
 * times of last use share indices, so both lists must grow together.
 */
#include "game/battle/map/SpawnPoints.h"

#include <algorithm>
#include <limits>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/physics/Queries.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "game/battle/BattleController.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/util/Constants.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
namespace RoomKey = Vequor::Constants::RealtimePropertyKey;

ENGINE_MEMBERS(SpawnPoints, engine::Component) {
    members.Service(&SpawnPoints::profile);
}

namespace {

constexpr Vector3 kDown = {0, -1, 0};

// The limit is the full diagonal of the vehicle's body box: a body of 3 by 2 by 6 metres occupies
// points closer than 7 metres. Until the vehicle list exists, no point counts as occupied.
bool IsOccupied(const SceneObject& point, bool wrecksToo) {
    if (!BattleController::vehicles) return false;
    return std::ranges::any_of(BattleController::vehicles->GetAllVehicles(), [&](const auto& vehicle) {
        return (wrecksToo || vehicle->IsAvailable()) &&
               Distance(vehicle->GetObject().Position(), point.Position()) <
                   Length(vehicle->BodyMeshBounds().Size());
    });
}

}  // namespace

void SpawnPoints::OnCreate() {
    // The object of the other mode switches itself off before it could become the instance.
    if (!GetObject().Name().ends_with(GameData::IsTeamMode() ? "_T" : "_D"))
        return GetObject().SetActive(false);
    if (instance) return;
    instance = this;
    CollectPoints();
}

void SpawnPoints::CollectPoints() {
    const SceneObject* sides[] = {GetObject().Find("0"), GetObject().Find("1")};
    if (!sides[0] || (GameData::IsTeamMode() && !sides[1])) {
        return LogError(
            "SpawnPoints Parent not found! The object SpawnPoints must contains object <0> in both modes and "
            "object "
            "<1> only in team mode.");
    }
    for (const SceneObject* side : sides) {
        if (!side) continue;
        points.emplace_back(side->Children().begin(), side->Children().end());
        // Minus the cooldown makes a point free from the start: at game time 0 the difference is 2
        // seconds, which is no longer below the limit.
        pointsLastUsingTime.emplace_back(side->ChildCount(), -SPAWN_POINT_CD);
    }
}

// --- Choosing

int SpawnPoints::ChooseGroup(int teamId, std::uint32_t draw) const {
    const int groups = static_cast<int>(points.size());
    // In team mode the draw is ignored. In deathmatch with 2 groups, a draw of 7 gives group 1.
    // Without groups the team id is kept, which avoids a modulo by zero, and the check below
    // throws.
    const int group = GameData::IsTeamMode() || groups == 0 ? teamId : static_cast<int>(draw % groups);
    if (group < 0 || group >= groups || points[group].empty())
        throw Error(Format("the map has no spawn points for team {0}", group));
    return group;
}

// Tries each point once, wrapping at the end: with 5 points and a start of 3 the order is 3, 4, 0,
// 1, 2.
SceneObject* SpawnPoints::FindFreePoint(int group, int start, const PointFilter& pointApprove) {
    const int count = static_cast<int>(points[group].size());
    for (int step = 0; step < count; ++step) {
        const int index = (start + step) % count;
        SceneObject& point = *points[group][index];
        // The filter first, so that a rejected point isn't reserved.
        if ((!pointApprove || pointApprove(point)) && CheckPointAccessibility(group, index)) return &point;
    }
    return nullptr;
}

std::uint32_t SpawnPoints::RoundRobinPosition(int playerNumber) {
    const Room* room = RoomClient::Exists() ? RoomClient::Current().CurrentRoom() : nullptr;
    const int first = room ? room->properties[RoomKey::FIRST_SPAWN].ToInt() : 0;
    // Added as unsigned numbers, so that a large start wraps round instead of overflowing.
    return static_cast<std::uint32_t>(first) + static_cast<std::uint32_t>(playerNumber);
}

int SpawnPoints::PointIndex(int group, std::uint32_t roundRobinPosition) const {
    // In deathmatch consecutive players alternate between the groups.
    const auto groups = static_cast<std::uint32_t>(GameData::IsTeamMode() ? 1 : points.size());
    // The group must have passed ChooseGroup, as an empty one would mean a modulo by zero. With 2
    // groups of 4 points, positions 6 and 7 take index 3 in groups 0 and 1. Without the division,
    // group 0 would only see even positions and never use its odd indices.
    return static_cast<int>(roundRobinPosition / groups % points[group].size());
}

bool SpawnPoints::IsAwaited(int group, const SceneObject& point) const {
    const Room* room = RoomClient::Exists() ? RoomClient::Current().CurrentRoom() : nullptr;
    if (!room || !BattleController::vehicles) return false;
    // Repeats the calculation of GetFirstPoint for the players in the room who have no vehicle
    // yet.
    return std::ranges::any_of(room->players, [&](const RoomPlayerRef& player) {
        const std::uint32_t position = RoundRobinPosition(player->number);
        return ChooseGroup(group, position) == group &&
               points[group][PointIndex(group, position)].Get() == &point &&
               !BattleController::vehicles->ContainsVehicle(player->number);
    });
}

SceneObject& SpawnPoints::GetFirstPoint(int teamId, int playerNumber) {
    if (profile->IsBattleTutorial()) return GetRandomPoint(teamId);
    const std::uint32_t position = RoundRobinPosition(playerNumber);
    const int group = ChooseGroup(teamId, position);
    // When the computed point is taken, the search goes on through the rest of its group before
    // chance decides.
    SceneObject* const point = FindFreePoint(group, PointIndex(group, position), {});
    return point ? *point : GetRandomPoint(teamId);
}

SceneObject& SpawnPoints::GetRandomPoint(int teamId) {
    const int group = ChooseGroup(teamId, Random::Shared().Next());
    // The first tutorial call gets this fixed point without a check or a reservation; the exchange
    // sets the flag, so later calls go on below.
    if (profile->IsBattleTutorial() && !std::exchange(didSpawnForTutorial, true)) return *points[0].at(0);
    const int start = Random::Shared().Int(0, static_cast<int>(points[group].size()));
    const PointFilter isForAnybody = [&](const SceneObject& point) { return !IsAwaited(group, point); };
    // The first round spares the points that joining players will need; the second, with an empty
    // filter, accepts any free point.
    for (const PointFilter& filter : {isForAnybody, PointFilter()}) {
        if (SceneObject* point = FindFreePoint(group, start, filter)) return *point;
    }
    LogWarning("There are no available spawn points!");
    return *points[group][start];
}

SceneObject* SpawnPoints::GetRandomPoint(int teamId, const PointFilter& pointApprove) {
    const int group = ChooseGroup(teamId, Random::Shared().Next());
    return FindFreePoint(group, Random::Shared().Int(0, static_cast<int>(points[group].size())),
                         pointApprove);
}

void SpawnPoints::GetRandomPoint(const VehicleController& vehicle, int teamId, Vector3& position,
                                 Quaternion& rotation, bool forced) {
    const SceneObject& point = forced ? GetForcedRespawnPoint() : GetRandomPoint(teamId);
    position = GetCorrectPosition(vehicle, &point);
    rotation = point.Rotation();
}

SceneObject& SpawnPoints::GetTutorialBotSpawnPoint(int teamId) {
    const VehicleController* player = BattleController::MyVehicle();
    // A cosine of 0.5 approves points up to 60 degrees off the player's forward direction. Without
    // an own vehicle none is approved, and a random point serves.
    SceneObject* ahead = GetRandomPoint(teamId, [player](const SceneObject& point) {
        return player &&
               Dot(player->GetObject().Forward(),
                   Normalized(point.Position() - player->GetObject().Position())) >= TUTORIAL_BOT_RANGE_COS;
    });
    return ahead ? *ahead : GetRandomPoint(teamId);
}

SceneObject& SpawnPoints::GetForcedRespawnPoint() {
    Group all;
    for (const Group& group : points)
        all.insert(all.end(), group.begin(), group.end());
    if (all.empty()) throw Error("the map has no spawn points");
    // After a full cycle without a free point, the last one tried has to do.
    for (std::size_t tries = 1;; ++tries) {
        // The counter outlives the call, so the next search starts behind the point tried last:
        // with 5 points, a counter of 7 gives index 2.
        const std::size_t index = currentDebugPointIndex++ % all.size();
        SceneObject& point = *all[index];
        if (FastCheckPointAccessibility(point) || tries == all.size()) {
            LogInfo("Choose spawn point '{2}'({0}/{1}).", index + 1, all.size(), point.Name());
            return point;
        }
        LogInfo("Spawn point '{0}' hasn't pass availability check. Skipping it...", point.Name());
    }
}

bool SpawnPoints::CheckPointAccessibility(int groupIndex, int pointIndex) {
    const double now = World::Current().Time();
    double& lastUse = pointsLastUsingTime.at(groupIndex).at(pointIndex);
    if (now - lastUse < SPAWN_POINT_CD || IsOccupied(*points[groupIndex][pointIndex], false)) return false;
    // Only a success renews the time; a refused attempt doesn't prolong the reservation.
    lastUse = now;
    return true;
}

bool SpawnPoints::FastCheckPointAccessibility(const SceneObject& point) {
    return !IsOccupied(point, true);
}

// --- Placing

Vector3 SpawnPoints::GetCorrectPosition(const VehicleController& vehicle, const SceneObject* target) {
    constexpr float kMaxDrop = 100, kClearance = 0.05f;
    const Vector3 position = (target ? *target : vehicle.GetObject()).Position();
    // The ray starts a metre higher, so that a point lying level with the ground still finds it.
    const auto ground = CastRay(position + Vector3::Up(), kDown, kMaxDrop,
                                BattleController::TerrainLayerMask(), Triggers::Ignore);
    if (!ground) return position;
    if (std::isnan(ground->point.y)) {
        LogError("GetCorrectPosition(): hit point is not a number");
        return position;
    }

    // The vehicle's origin may lie above its underside. With the origin at 10, the lowest collider
    // at 9.2 and the ground at 5, the new height is 5 + 0.8 + 0.05 = 5.85. Without colliders only
    // the clearance is added.
    const float origin = vehicle.GetObject().Position().y;
    float lowest = vehicle.BoundColliders().empty() ? origin : std::numeric_limits<float>::max();
    for (const auto& collider : vehicle.BoundColliders())
        lowest = std::min(lowest, collider->WorldBounds().Min().y);
    return {position.x, ground->point.y + std::abs(origin - lowest) + kClearance, position.z};
}

bool SpawnPoints::CorrectPointForSafeSpawn(SceneObject& transform) {
    const Vector3 above = transform.Position() + Vector3::Up() * SPAWN_POINT_SHIFT;
    std::vector<RayHit> hits;
    // From 4 metres above, a length of 5 reaches 1 metre below the object's position.
    CastRayAll(above, kDown, SPAWN_POINT_SHIFT + 1, hits, {Vequor::Constants::Layer::VEHICLES},
               Triggers::Ignore);
    // The object's own colliders don't count. With no hits at all the condition holds too, and the
    // object stays where it is.
    if (std::ranges::all_of(hits, [&](const RayHit& hit) { return hit.Object().IsDescendantOf(transform); }))
        return false;
    LogWarning("Spawn point is occupied, lifting the tank");
    transform.SetPosition(above);
    return true;
}
