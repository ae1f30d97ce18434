#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/scene/Component.h"

class IProfile;
class VehicleController;

/// Where vehicles appear. A map has two of these: one on an object whose name ends in "_T" for team mode, one ending in
/// "_D" for deathmatch. The children of its children "0" and "1" are the points of the two sides.
class SpawnPoints : public engine::Component {
    ENGINE_CLASS(SpawnPoints)
public:
    using Group = std::vector<engine::Handle<engine::SceneObject>>;
    using PointFilter = std::function<bool(const engine::SceneObject& point)>;

    /// The one for the current game mode.
    inline static engine::Handle<SpawnPoints> instance;

    /// By team.
    const std::vector<Group>& Points() const { return points; }

    // --- Choosing a point reserves it for two seconds. An engine::Error when the map has no points.
    /// Where the player with that number in the room begins. It differs from room to room, but all clients of one agree on
    /// it, so that nobody else appears there at the same moment: two vehicles in one place both fall through the ground.
    engine::SceneObject& GetFirstPoint(int teamId, int playerNumber);
    /// A free point of that team, in deathmatch of any; an occupied one, with a warning, when none is free.
    engine::SceneObject& GetRandomPoint(int teamId);
    /// Null when no free point is approved.
    engine::SceneObject* GetRandomPoint(int teamId, const PointFilter& pointApprove);
    /// The pose at which the vehicle respawns, on the ground. `forced` takes the next rescue point.
    void GetRandomPoint(const VehicleController& vehicle, int teamId, engine::Vector3& position,
                        engine::Quaternion& rotation, bool forced);
    /// In front of the own vehicle, if possible.
    engine::SceneObject& GetTutorialBotSpawnPoint(int teamId);
    /// Cycles through the free points of all teams.
    engine::SceneObject& GetForcedRespawnPoint();

    /// Whether no vehicle in play stands there and it isn't reserved; if so, it is reserved.
    bool CheckPointAccessibility(int groupIndex, int pointIndex);
    /// Whether no vehicle or wreck stands there.
    static bool FastCheckPointAccessibility(const engine::SceneObject& point);

    // --- Placing
    /// Where the vehicle stands on the ground below the target, or below itself.
    static engine::Vector3 GetCorrectPosition(const VehicleController& vehicle,
                                              const engine::SceneObject* target = nullptr);
    /// Lifts the object when another vehicle stands in its place, and then returns true.
    static bool CorrectPointForSafeSpawn(engine::SceneObject& transform);

protected:
    void OnCreate() override;

private:
    static constexpr float SPAWN_POINT_CD = 2;     // seconds
    static constexpr float SPAWN_POINT_SHIFT = 4;  // metres
    static constexpr float TUTORIAL_BOT_RANGE_COS = 0.5f;

    void CollectPoints();
    /// The index of the team's points; in deathmatch `draw`, any number, decides between all groups.
    int ChooseGroup(int teamId, std::uint32_t draw) const;
    /// Players get their first points by round-robin, from a random start in each room. This is the player's position in it.
    static std::uint32_t RoundRobinPosition(int playerNumber);
    int PointIndex(int group, std::uint32_t roundRobinPosition) const;
    /// Whether a player who is about to join begins there.
    bool IsAwaited(int group, const engine::SceneObject& point) const;
    engine::SceneObject* FindFreePoint(int group, int start, const PointFilter& pointApprove);

    IProfile* profile = nullptr;
    std::vector<Group> points;
    std::vector<std::vector<double>> pointsLastUsingTime;  // game time
    bool didSpawnForTutorial = false;
    std::size_t currentDebugPointIndex = 0;  // where the next rescue search starts
};
