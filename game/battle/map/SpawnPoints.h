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
    /// Where the player with that number in the room begins: in each room elsewhere, yet everybody in it can tell, so that
    /// nobody else appears there at the same moment. With two vehicles in one place, both would fall through the ground.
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
    /// The team's points; in deathmatch those of any, which `draw` decides.
    int ChooseGroup(int teamId, std::uint32_t draw) const;
    /// The player's turn in a round through the points, which begins at a random one in each room.
    static std::uint32_t FirstTurn(int playerNumber);
    int IndexOfTurn(int group, std::uint32_t turn) const;
    /// Whether a player who is about to join begins there.
    bool IsAwaited(int group, const engine::SceneObject& point) const;
    engine::SceneObject* FindFreePoint(int group, int start, const PointFilter& pointApprove);

    IProfile* profile = nullptr;
    std::vector<Group> points;
    std::vector<std::vector<double>> pointsLastUsingTime;  // game time
    bool didSpawnForTutorial = false;
    std::size_t currentDebugPointIndex = 0;  // where the next rescue search starts
};
