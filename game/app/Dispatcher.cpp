/*
 * Delivers events to the handlers subscribed in this client and carries them to and from the other
 * clients in the room. Depending on the target, Send hands an event to Deliver, to Raise, to both
 * or to neither; Raise wraps it in an adapter that SerializeAdapter turns into bytes. An event
 * from the room reaches OnRealtimeEvent, which passes it to Deliver only if IsAccepted agrees. The
 * handler table is static and works without a Dispatcher component, but OnStart must have run
 * before events can cross the network.
 */
#include "game/app/Dispatcher.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/rooms/Encoding.h"
#include "engine/rooms/Protocol.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "game/util/HandlerList.h"

using engine::RoomClient;

ENGINE_MEMBERS(Dispatcher, engine::Component) {
    members.Field("eventsToLog", &Dispatcher::eventsToLog);
    members.Field("showEventSent", &Dispatcher::showEventSent);
}

namespace {

using Handlers = HandlerList<Dispatcher::EventSubscribeHandler>;
using HandlersByPriority = std::array<Handlers, Dispatcher::PRIORITY_COUNT>;

// Entries are never erased, so a delivery keeps a valid position while handlers are added and removed.
std::unordered_map<EventId, HandlersByPriority>& AllHandlers() {
    static std::unordered_map<EventId, HandlersByPriority> handlers(32);
    return handlers;
}

engine::Handle<Dispatcher> instance;
int askedToAnswer = 0;  // the player who was notified that this one leaves, and may reply

int remoteSender = 0;  // of the event being delivered; 0 for a local one

// Positions in the payload of what the receiver adds to his pay and his record.
constexpr std::pair<EventId, std::size_t> kAmountFields[] = {
    {EventId::ItemTaken, 1}, {EventId::VehicleDamageApplied, 1}, {EventId::VehicleDamageApplied, 5}};

/// Whether this player may send this event. Throws engine::Error for a malformed payload.
bool IsAccepted(EventId id, EventInfo& info, const engine::RoomEvent& event) {
    for (const auto& [counted, field] : kAmountFields) {
        if (counted == id && info.IntAt(field) < 0) throw engine::Error("it has a negative amount");
    }
    const auto* rule = std::ranges::find(kEventSenders, id, &EventSender::id);
    // An event without an entry in kEventSenders is refused, so a new networked event needs one
    // there.
    if (rule == std::end(kEventSenders)) return false;
    // A lambda, so that the field is read only for the owner rules; other payloads may hold no
    // player id at that position.
    const auto isOwner = [&] { return Dispatcher::SpeaksFor(event, info.IntAt(rule->vehicleField)); };
    switch (rule->who) {
        case EventSender::Who::Anyone:
            return true;
        case EventSender::Who::Owner:
            return isOwner();
        case EventSender::Who::Master:
            return event.isFromMaster;
        case EventSender::Who::MasterOrOwner:
            return isOwner() || event.isFromMaster;
        case EventSender::Who::AskedPlayer:
            return event.sender == askedToAnswer;
    }
    return false;
}

// The shared_ptr is built with an empty owner and merely points at info, so destroying the adapter
// does not delete the caller's payload.
void Raise(EventId id, EventInfo* info, const engine::EventOptions& options) {
    if (!info) throw engine::Error(engine::Format("event {0} needs a payload to reach others", id));
    // The adapter only borrows the payload: it is encoded within this call.
    const auto adapter = std::make_shared<Dispatcher::RealtimeEventAdapter>(
        Dispatcher::RealtimeEventAdapter{id, std::shared_ptr<EventInfo>(std::shared_ptr<void>(), info)});
    RoomClient::Current().RaiseEvent(Dispatcher::DISPATCHER_EVENT_CODE, engine::Value(adapter), options);
}

}  // namespace

void Dispatcher::OnStart() {
    instance = this;
    engine::RegisterObjectType<RealtimeEventAdapter>('A', &SerializeAdapter, &DeserializeAdapter);
    // Removing first keeps a repeated start from hooking up twice, which would deliver each
    // network event twice.
    RoomClient::Current().EventReceived.Remove(this, &Dispatcher::OnRealtimeEvent);
    RoomClient::Current().EventReceived.Add(this, &Dispatcher::OnRealtimeEvent);
#ifdef NDEBUG
    showEventSent = false;
#endif
}

void Dispatcher::OnDestroy() {
    if (RoomClient::Exists()) RoomClient::Current().EventReceived.Remove(this, &Dispatcher::OnRealtimeEvent);
}

void Dispatcher::Subscribe(EventId id, const EventSubscribeHandler& handler, int priority) {
    if (priority < 0 || priority >= PRIORITY_COUNT) {
        engine::LogError("Dispatcher: incorrect subscribe priority ({0})!", priority);
        return;
    }
    AllHandlers()[id][priority].Add(handler);
}

void Dispatcher::Unsubscribe(EventId id, const EventSubscribeHandler& handler) {
    const auto found = AllHandlers().find(id);
    if (found == AllHandlers().end()) return;
    // The priority is not known here, so all lists are searched: a handler subscribed at 0 and at
    // 3 loses both.
    for (Handlers& handlers : found->second)
        handlers.Remove(handler);
}

void Dispatcher::Subscriptions::Add(EventId id, const EventSubscribeHandler& handler, int priority) {
    // The priority is not compared: adding a held handler again with another priority leaves it at
    // its first one.
    if (std::find(entries.begin(), entries.end(), std::pair(id, handler)) != entries.end()) return;
    Subscribe(id, handler, priority);
    entries.emplace_back(id, handler);
}

void Dispatcher::Subscriptions::Remove(EventId id) {
    // The predicate also unsubscribes, which works because erase_if calls it exactly once for each
    // entry.
    std::erase_if(entries, [id](const auto& entry) {
        if (entry.first == id) Unsubscribe(id, entry.second);
        return entry.first == id;
    });
}

void Dispatcher::Subscriptions::Clear() {
    for (const auto& [id, handler] : entries)
        Unsubscribe(id, handler);
    entries.clear();
}

std::size_t Dispatcher::HandlerCount() {
    std::size_t count = 0;
    for (const auto& [id, priorities] : AllHandlers()) {
        for (const Handlers& handlers : priorities)
            count += handlers.Count();
    }
    return count;
}

bool Dispatcher::IsLogged(EventId id) {
    // Before a Dispatcher has started there are no log settings, so nothing is logged, though
    // events are still delivered.
    const Dispatcher* bus = instance.Get();
    return bus && bus->showEventSent &&
           std::find(bus->eventsToLog.begin(), bus->eventsToLog.end(), id) != bus->eventsToLog.end();
}

void Dispatcher::SendLocalEvent(EventId id, EventInfo* info) {
    Deliver(id, info, 0);
}

void Dispatcher::Deliver(EventId id, EventInfo* info, int sender) {
    if (IsLogged(id))
        engine::LogInfo("<color=\"green\">Sending Event ({0}). EventInfo = {1} at {2}</color>", id,
                        info ? info->ToString() : "", engine::World::Current().Time());
    const auto found = AllHandlers().find(id);
    if (found == AllHandlers().end()) return;
    // A handler may send further events, which run nested inside this delivery. While an event of
    // player 3 is delivered, a nested local one sets remoteSender to 0; restoring it lets the
    // remaining handlers see 3 again.
    const int outerSender = std::exchange(remoteSender, sender);
    // The loop binds the array by reference once. A handler that subscribes to a new event may
    // rehash the map, which invalidates iterators but not references to its elements.
    for (Handlers& handlers : found->second) {
        handlers.ForEach([&](const EventSubscribeHandler& handler) {
            // The try surrounds a single handler, so a failure also cannot skip the restoring of
            // remoteSender below. The typeid test matches the exact type: a class derived from
            // engine::Error is logged as an exception, even for a remote event.
            try {
                handler(id, info);
            } catch (const std::exception& exception) {
                // Reading a malformed payload raises a plain Error; that is the sender's fault, not this client's.
                if (sender != 0 && typeid(exception) == typeid(engine::Error))
                    engine::LogWarning("Event {0} of player {1} is dropped: {2}", id, sender,
                                       exception.what());
                else
                    engine::LogException(
                        engine::Format("Dispatcher event exception ({0}).\n{1}", id, exception.what()));
            }
        });
    }
    remoteSender = outerSender;
}

void Dispatcher::Send(EventId id, Payload payload, EventTargetType target, int specificId) {
    EventInfo* info = payload.Get();
    // Handlers here run before the event is encoded, so changes they make to the payload reach the
    // other clients. With ToAll and a null payload they still run, and then Raise throws.
    if (target == Local || target == ToAll) SendLocalEvent(id, info);
    if (target == Local || target == ToNoone) return;

    RoomClient& client = RoomClient::Current();
    const engine::Room* room = client.CurrentRoom();
    const int me = client.LocalPlayer() ? client.LocalPlayer()->number : 0;
    const int master = room ? room->master : 0;
    // Noted before the notice goes out, so that IsAccepted recognizes the MasterDisconnectAnswer.
    // Any target but ToSpecific counts as asking the master.
    if (id == EventId::NormalDisconnectNotice) askedToAnswer = target == ToSpecific ? specificId : master;

    if (target == ToAllInOrder) {
        // No local delivery here: this client's copy comes back through OnRealtimeEvent, so it too
        // must pass IsAccepted.
        Raise(id, info, {engine::Receivers::AllInOrder});
    } else if (target == ToAll || target == ToOthers) {
        Raise(id, info, {engine::Receivers::Others});
        // Raise has thrown for a null payload, so info can be dereferenced from here on.
        if (IsLogged(id))
            engine::LogInfo("<color=\"green\">Sending Event TO OTHER CLIENTS: ({0}). EventInfo = {1}</color>",
                            static_cast<int>(id), info->ToString());
    } else if (target == ToSpecific && specificId == me) {
        SendLocalEvent(id, info);
    } else if (target == ToSpecific && specificId != master) {
        Raise(id, info, {engine::Receivers::Others, {specificId}});
        if (IsLogged(id))
            engine::LogInfo(
                "<color=\"green\">Sending Event TO CLIENT#{0}: ({1}). EventInfo = {2} at {3}</color>",
                specificId, static_cast<int>(id), info->ToString(), engine::World::Current().Time());
    } else if (target == ToMaster && client.IsMaster() && client.IsConnectedAndReady()) {
        SendLocalEvent(id, info);
    } else {
        // Takes ToMaster from a client that is not the master or not ready, and ToSpecific with
        // the master's number: with me = 2 and master = 1, a specificId of 1 ends here.
        Raise(id, info, {engine::Receivers::Master});
    }
}

void Dispatcher::OnRealtimeEvent(const engine::RoomEvent& event) {
    if (event.code != DISPATCHER_EVENT_CODE || !event.content.HoldsObject<RealtimeEventAdapter>()) return;
    const auto adapter = event.content.AsObject<RealtimeEventAdapter>();
    try {
        // The payload can be dereferenced because DeserializeAdapter returns no adapter without
        // one. This try covers only the check; errors of handlers are caught in Deliver.
        if (!IsAccepted(adapter->eventId, *adapter->eventInfo, event)) {
            return engine::LogWarning("Event {0} is refused: player {1} may not send it", adapter->eventId,
                                      event.sender);
        }
    } catch (const engine::Error& error) {
        return engine::LogWarning("Event {0} of player {1} is refused: {2}", adapter->eventId, event.sender,
                                  error.what());
    }
    if (IsLogged(adapter->eventId)) engine::LogInfo("FROM NETWORK:");
    // Handlers get a raw pointer to a payload that the adapter holds for the delivery; one that
    // needs the data later must copy it.
    Deliver(adapter->eventId, adapter->eventInfo.get(), event.sender);
}

int Dispatcher::Sender() {
    const engine::RoomPlayerRef me = RoomClient::Current().LocalPlayer();
    // Outside a remote delivery this is the local player's own number, or 0 while there is no
    // local player.
    return remoteSender == 0 && me ? me->number : remoteSender;
}

bool Dispatcher::SpeaksFor(const engine::RoomEvent& event, int playerId) {
    // Player numbers above kMaxPlayerNumber are bots, so the master may name them but not another
    // player's vehicle.
    return playerId == event.sender || (playerId > engine::protocol::kMaxPlayerNumber && event.isFromMaster);
}

std::vector<std::byte> Dispatcher::SerializeAdapter(const RealtimeEventAdapter& adapter) {
    // DeserializeAdapter must read the same layout. ItemTaken, 500, starts with the bytes F4 01 00
    // 00, and its payload follows.
    std::vector<std::byte> bytes(sizeof(EventId));
    std::memcpy(bytes.data(), &adapter.eventId, sizeof(EventId));
    const std::vector<std::byte> payload = adapter.eventInfo->Serialize();
    bytes.insert(bytes.end(), payload.begin(), payload.end());
    return bytes;
}

std::shared_ptr<Dispatcher::RealtimeEventAdapter> Dispatcher::DeserializeAdapter(
    std::span<const std::byte> bytes) {
    EventId id;
    if (bytes.size() < sizeof(id)) return nullptr;
    std::memcpy(&id, bytes.data(), sizeof(id));
    // Gets the whole span with the offset of the payload, and the id, which decides the payload's
    // type.
    std::shared_ptr<EventInfo> info = EventInfo::CommonDeserialize(id, bytes, sizeof(id));
    if (!info) return nullptr;
    return std::make_shared<RealtimeEventAdapter>(RealtimeEventAdapter{id, std::move(info)});
}
