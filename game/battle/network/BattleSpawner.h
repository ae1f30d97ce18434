#pragma once

#include <string>

#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "engine/base/Value.h"
#include "engine/scene/Routine.h"

struct BattleItemSpawnEvent;
namespace engine {
class Component;
class Container;
struct MessageInfo;
struct RoomEvent;
}  // namespace engine

/// Makes the vehicles, pick-ups and battle items that the room announces. A spawn that is malformed, or that its sender
/// has no right to, is logged and dropped.
class BattleSpawner : public engine::Object {
public:
    /// Battle items load in routines of `host`.
    BattleSpawner(engine::Component& host, engine::Container& instantiator);
    ~BattleSpawner() override;

    /// A player's own vehicle.
    static void VehicleSpawn(const std::string& name, engine::Vector3 position, engine::Quaternion rotation,
                             int viewId, const engine::Value& vehicleData, int superWeaponId, int vehicleId,
                             const engine::MessageInfo& info);

private:
    void OnRealtimeEvent(const engine::RoomEvent& event);
    engine::Routine BattleItemSpawnRoutine(BattleItemSpawnEvent item);

    engine::Component& host;
    engine::Container& instantiator;
};
