/*
 * Counts the players of the current room who belong to the room's platoon and publishes the number
 * as a room property. A member who joins sends an event to the master, and the master sends the
 * same event when a member leaves; changed player properties and a change of master lead to a
 * count directly. All these paths end in Recount, which goes through the whole player list, so a
 * repeated trigger does no harm. Recount needs a current room, which its callers make sure of by a
 * platoon id other than 0.
 */
#include "game/social/platoons/RoomPlatoonPlayersCounter.h"

#include <algorithm>

#include "engine/rooms/RoomClient.h"
#include "game/app/Events.h"
#include "game/app/ILogger.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/social/platoons/PlatoonsController.h"

using engine::RoomClient;
using namespace Vequor::Constants::RealtimePropertyKey;

namespace {

// The test against 0 keeps a 0 among a player's ids from making him a member in a room without a
// platoon.
bool HasRoomPlatoon(const std::vector<int>& platoonIds) {
    const int id = RoomPlatoonPlayersCounter::RoomPlatoonId();
    return id != 0 && std::ranges::count(platoonIds, id) > 0;
}

bool IsMember(const engine::RoomPlayerRef& player) {
    return HasRoomPlatoon(PlatoonsController::PlatoonIdsOf(*player));
}

// A true result also means that there is a current room, since RoomPlatoonId gives 0 without one.
// Recount relies on that when it dereferences the room.
bool IsMasterOfPlatoonRoom() {
    return RoomPlatoonPlayersCounter::RoomPlatoonId() != 0 && RoomClient::Current().IsMaster();
}

}  // namespace

ENGINE_MEMBERS(RoomPlatoonPlayersCounter, engine::Component) {
    members.Service(&RoomPlatoonPlayersCounter::platoonsController);
    members.Service(&RoomPlatoonPlayersCounter::logger);
}

void RoomPlatoonPlayersCounter::OnCreate() {
    RoomClient::Current().AddListener(*this);
    subscriptions.Add(EventId::NowImMaster, {this, &RoomPlatoonPlayersCounter::OnImMaster});
    subscriptions.Add(EventId::ChangeRoomPlatoonCount,
                      {this, &RoomPlatoonPlayersCounter::OnChangeRoomPlatoonCount});
}

int RoomPlatoonPlayersCounter::RoomPlatoonId() {
    const engine::Room* room = RoomClient::Current().CurrentRoom();
    return room ? room->properties[PLATOON_ID].ToInt() : 0;
}

void RoomPlatoonPlayersCounter::OnRoomJoined() {
    // Set ahead of the early return, because OnImMaster asks for it even when this player is no
    // member.
    joinedRoomEventFired = true;
    LogRoom("RoomPlatoonPlayersCounter.OnJoinedRoom(): ");
    if (!HasRoomPlatoon(platoonsController->MyPlatoonIds())) return;
    logger->Verbose("RoomPlatoonPlayersCounter.OnJoinedRoom: increasing PLC");
    // The flag tells a join from a leave, but the receiver counts afresh either way.
    Dispatcher::Send(EventId::ChangeRoomPlatoonCount, SwitchEvent{true}, Dispatcher::ToMaster);
}

void RoomPlatoonPlayersCounter::OnPlayerLeft(const engine::RoomPlayerRef& player) {
    logger->Verbose("RoomPlatoonPlayersCounter.OnRealtimePlayerDisconnected()");
    // Every client may learn of the departure; the master alone reports it, and just for a member,
    // since nobody else alters the count.
    if (!IsMasterOfPlatoonRoom() || !IsMember(player)) return;
    logger->Verbose("RoomPlatoonPlayersCounter.OnRealtimePlayerDisconnected: decreasing PLC");
    Dispatcher::Send(EventId::ChangeRoomPlatoonCount, SwitchEvent{false}, Dispatcher::ToMaster);
}

// A newcomer's platoons may arrive after his announcement.
void RoomPlatoonPlayersCounter::OnPlayerPropertiesChanged(const engine::RoomPlayerRef&,
                                                          const engine::Value& changes) {
    if (changes.Has(PLATOON_ID) && IsMasterOfPlatoonRoom()) Recount();
}

void RoomPlatoonPlayersCounter::OnImMaster(EventId, EventInfo*) {
    LogRoom("RoomPlatoonPlayersCounter.OnImMaster(): ");
    if (RoomPlatoonId() == 0) return;
    // Becoming master can precede the join event. Nothing is published until then; if this player
    // is a member, OnRoomJoined sends the event that leads to the count.
    if (!joinedRoomEventFired)
        return logger->Verbose(
            "RoomPlatoonPlayersCounter.OnImMaster(): OnJoinedRoom not fired yet, bailing out");
    // The count is made here, as an argument, and so at every log level. Without this log call a
    // new master would not recount.
    logger->Verbose("{0}.{1}(): I'M MASTER, recounted my flock, setting PLC to: {2}",
                    "RoomPlatoonPlayersCounter", "OnImMaster", Recount());
}

void RoomPlatoonPlayersCounter::OnChangeRoomPlatoonCount(EventId, EventInfo*) {
    LogRoom("RoomPlatoonPlayersCounter.OnChangeRoomPlatoonCount start: ");
    // Checked on arrival, as the role may have passed to another client since the event was sent.
    if (!IsMasterOfPlatoonRoom()) return;
    Recount();
    LogRoom("RoomPlatoonPlayersCounter.OnChangeRoomPlatoonCount end: ");
}

/// Publishes the count when it has changed, and returns it.
int RoomPlatoonPlayersCounter::Recount() const {
    const engine::Room& room = *RoomClient::Current().CurrentRoom();
    const int count = static_cast<int>(std::ranges::count_if(room.players, IsMember));
    // In a room of platoon 42, players with [17,42], [42] and no ids give 2. If the property
    // already says 2, no update goes out.
    if (count != room.properties[PLATOON_MEMBERS_COUNT].ToInt())
        RoomClient::Current().SetRoomProperties(engine::Value::Table({{PLATOON_MEMBERS_COUNT, count}}));
    return count;
}

void RoomPlatoonPlayersCounter::LogRoom(std::string_view prefix) const {
    const engine::Room* room = RoomClient::Current().CurrentRoom();
    if (room && logger->IsVerboseEnabled()) logger->Verbose("{0}{1}", prefix, room->Summary());
}
