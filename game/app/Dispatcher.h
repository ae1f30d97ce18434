// The event bus, both within this client and between the clients in a battle's room.
//
//     Dispatcher::Subscriptions subscriptions;  // a member: what it holds ends with its owner
//     subscriptions.Add(EventId::TimerTick, {this, &Shop::OnTimerTick});
//     Dispatcher::Send(EventId::VehicleKilled, KillEvent{victim, killer, weapon}, Dispatcher::ToAll);
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/scene/Component.h"
#include "game/app/EventInfo.h"

namespace engine {
struct RoomEvent;
}

/// A singleton with static operations, so any code can use it. Handlers are called synchronously, by priority
/// and then in subscription order. One that throws is logged, and the others still run.
class Dispatcher : public engine::Component {
    ENGINE_CLASS(Dispatcher)
public:
    /// ToAllInOrder reaches every client, this one included, in the order in which the room's server took the events: all
    /// agree on what came first, and without a connection nothing happens.
    ENGINE_NESTED_ENUM(EventTargetType, ToNoone, Local, ToAll, ToOthers, ToSpecific, ToMaster, ToAllInOrder)
    using enum EventTargetType;

    /// Takes the event's id and its payload, which may be null.
    using EventSubscribeHandler = engine::Delegate<void(EventId, EventInfo*)>;

    static constexpr int PRIORITY_COUNT = 5;
    static constexpr int HIGHEST_PRIORITY = 0;  // called first
    static constexpr int HIGH_PRIORITY = 1;
    static constexpr int RAISED_PRIORITY = 2;
    static constexpr int NORMAL_PRIORITY = 3;
    static constexpr int LOW_PRIORITY = 4;           // called when all others have done their part
    static constexpr int DISPATCHER_EVENT_CODE = 1;  // of the room service, for all bus events

    /// A handler that subscribes twice is called twice.
    static void Subscribe(EventId id, const EventSubscribeHandler& handler, int priority = NORMAL_PRIORITY);
    /// Removes one occurrence of the handler from each priority.
    static void Unsubscribe(EventId id, const EventSubscribeHandler& handler);

    /// Subscriptions that end with their owner, or earlier by Remove or Clear. Features use this form.
    class Subscriptions {
    public:
        Subscriptions() = default;
        Subscriptions(const Subscriptions&) = delete;
        Subscriptions& operator=(const Subscriptions&) = delete;
        ~Subscriptions() { Clear(); }

        /// A handler that it already holds for this event is not added again.
        void Add(EventId id, const EventSubscribeHandler& handler, int priority = NORMAL_PRIORITY);
        /// Removes the subscriptions to one event.
        void Remove(EventId id);
        void Clear();

    private:
        std::vector<std::pair<EventId, EventSubscribeHandler>> entries;
    };

    /// Total over all events; a growing count indicates leaked subscriptions.
    static std::size_t HandlerCount();

    /// A payload to send, which a handler may change for later ones, or null.
    class Payload {
    public:
        Payload(std::nullptr_t = nullptr) {}
        Payload(EventInfo* info) : info(info) {}
        Payload(EventInfo& info) : info(&info) {}
        Payload(EventInfo&& info) : info(&info) {}  // valid until Send returns
        EventInfo* Get() const { return info; }

    private:
        EventInfo* info = nullptr;
    };
    /// `specificId` is the receiver for ToSpecific. An event sent to other clients needs a payload.
    static void Send(EventId id, Payload info = nullptr, EventTargetType target = Local, int specificId = 0);
    /// Sends a struct with named fields.
    template <EventFields Event>
    static void Send(EventId id, Event event, EventTargetType target = Local, int specificId = 0) {
        Send(id, Payload(typename Event::Payload(event.Fields())), target, specificId);
    }
    static void SendLocalEvent(EventId id, EventInfo* info);
    /// In a handler: the number of the player whose client sent the event.
    static int Sender();
    /// Whether the sender owns that vehicle. Bots are owned by the master client.
    static bool SpeaksFor(const engine::RoomEvent& event, int playerId);

    /// The wire format of an event: the id as 4 bytes, little-endian, then the payload.
    struct RealtimeEventAdapter {
        EventId eventId = EventId::Null;
        std::shared_ptr<EventInfo> eventInfo;
    };
    static std::vector<std::byte> SerializeAdapter(const RealtimeEventAdapter& adapter);
    /// Null for an id that must not cross the network, and for a damaged payload.
    static std::shared_ptr<RealtimeEventAdapter> DeserializeAdapter(std::span<const std::byte> bytes);

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    void OnRealtimeEvent(const engine::RoomEvent& event);
    static void Deliver(EventId id, EventInfo* info, int sender);
    static bool IsLogged(EventId id);

    std::vector<EventId> eventsToLog;
    bool showEventSent = false;  // only in development
};
