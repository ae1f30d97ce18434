#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/battle/matchmaking/IMatchMaker.h"

/// What the master client decides for the whole room: it assigns teams, publishes their sizes, and closes the room when
/// it is too old. Every client has one, since any may become the master.
class RoomMaster : public engine::Object {
public:
    /// Its routine runs on `host`.
    RoomMaster(engine::Component& host, IMatchMaker& matchMaker);

    /// Whether this client has created the room.
    bool IsRoomCreator() const { return isRoomCreator; }

private:
    void OnFirstRequestToMaster(EventId, EventInfo* info);
    void OnImMaster(EventId, EventInfo* info);
    engine::Routine CheckIfRoomIsOld();
    void OnGameProlonged(EventId, EventInfo*);
    void RecalcCountryMembers(EventId, EventInfo*);

    engine::Component& host;
    IMatchMaker& matchMaker;
    Dispatcher::Subscriptions subscriptions;
    engine::RoutineHandle ageWatch;
    bool isRoomCreator = false;
};
