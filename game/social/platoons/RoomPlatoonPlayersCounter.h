#pragma once

#include "engine/rooms/RoomListener.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class PlatoonsController;
namespace VQ {
class ILogger;
}

/// On the master client, keeps the room property "plc": how many members of the room's platoon are present.
///
/// Joins and leaves only trigger a recount from the players' properties. Adding them up would count a join twice around a
/// change of master, and let any client falsify the number.
class RoomPlatoonPlayersCounter : public engine::Component, public engine::RoomListener {
    ENGINE_CLASS(RoomPlatoonPlayersCounter)
public:
    /// 0 outside of a platoon's room.
    static int RoomPlatoonId();

protected:
    void OnCreate() override;

private:
    void OnRoomJoined() override;
    void OnPlayerLeft(const engine::RoomPlayerRef& player) override;
    void OnPlayerPropertiesChanged(const engine::RoomPlayerRef&, const engine::Value& changes) override;
    void OnImMaster(EventId, EventInfo*);
    void OnChangeRoomPlatoonCount(EventId, EventInfo*);
    void LogRoom(std::string_view prefix) const;
    int Recount() const;

    bool joinedRoomEventFired = false;
    PlatoonsController* platoonsController = nullptr;
    VQ::ILogger* logger = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
