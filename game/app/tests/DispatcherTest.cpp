/*
 * Checks the event bus, first within one game and then between three players in a room. Handlers
 * of Listener append to one static list, and so do the two other players when an event reaches
 * them, so a single Take shows who was called and in which order. The first fixture creates the
 * bus in a world of its own; the second adds a room, where Send goes through the bus and Raise
 * goes past it to test what the receiving side accepts.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/rooms/RoomClient.h"
#include "engine/rooms/TestRooms.h"
#include "engine/scene/tests/Probe.h"
#include "game/app/Dispatcher.h"
#include "game/app/Events.h"

using engine::RoomClient;
using engine::Value;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

using Envelope = Dispatcher::RealtimeEventAdapter;

/// Handlers that write down their calls.
struct Listener {
    explicit Listener(std::string name) : name(std::move(name)) {}
    void Hear(EventId, EventInfo* info) {
        // Null when the event has no payload or one of another type; then the name alone is
        // written.
        auto* number = dynamic_cast<EventInfo_I*>(info);
        heard.push_back(name + (number ? " " + std::to_string(number->IntAt(0)) : ""));
    }
    void HearOnce(EventId id, EventInfo* info) {
        Hear(id, info);
        // Changes the subscriptions while the bus is still delivering this event.
        Dispatcher::Unsubscribe(id, {this, &Listener::HearOnce});
    }
    void Fail(EventId, EventInfo*) { throw engine::Error("broken"); }
    void Add(EventId id, EventInfo*) { Dispatcher::Subscribe(id, {other, &Listener::Hear}); }
    void HearAndRemove(EventId id, EventInfo* info) {
        Hear(id, info);
        Dispatcher::Unsubscribe(id, {other, &Listener::Hear});
    }
    void LeaveAndFail(EventId id, EventInfo*) {
        // Leaves first and throws afterwards, so the bus meets a changed list and an exception in
        // the same call.
        Dispatcher::Unsubscribe(id, {this, &Listener::LeaveAndFail});
        throw engine::Error("broken");
    }

    // Shared by all listeners, because separate lists couldn't show the order between them.
    static inline std::vector<std::string> heard;
    // Empties the list too, so each check sees only what came after the one before.
    static std::vector<std::string> Take() { return std::exchange(heard, {}); }
    std::string name;
    // Must be set before Add or HearAndRemove is called.
    Listener* other = nullptr;
};

constexpr EventId kTick = EventId::TimerTick;

class DispatcherTest : public testing::Test {
protected:
    DispatcherTest() {
        // The list is static and may still hold calls from an earlier test.
        Listener::Take();
        engine::SceneObject::Create("Dispatcher").Add<Dispatcher>();
        world.Step(0.02);
    }
    ~DispatcherTest() override {
        // The bus is reached through static calls and the listeners die with the fixture, so their
        // Hear subscriptions are removed here. Pairs that were never subscribed are passed as
        // well, which Unsubscribe has to accept.
        for (Listener* listener : {&a, &b, &c}) {
            for (const EventId id : {kTick, EventId::VehicleExploded, EventId::TakeYourTeamId,
                                     EventId::MasterDisconnectAnswer, EventId::GameUpdateRequired}) {
                // One call removes one subscription, and a test may subscribe the same listener
                // twice.
                Dispatcher::Unsubscribe(id, {listener, &Listener::Hear});
                Dispatcher::Unsubscribe(id, {listener, &Listener::Hear});
            }
        }
    }

    engine::World world;
    engine::TestRooms rooms;
    RoomClient own;  // the application's, which the bus uses
    Listener a{"a"}, b{"b"}, c{"c"};
};

TEST_F(DispatcherTest, CallsByPriorityThenSubscriptionOrder) {
    Dispatcher::Subscribe(kTick, {&a, &Listener::Hear});
    Dispatcher::Subscribe(kTick, {&b, &Listener::Hear});
    // Priority 0 comes before the default, so c is called first although it subscribed third.
    Dispatcher::Subscribe(kTick, {&c, &Listener::Hear}, 0);
    Dispatcher::Subscribe(kTick, {&a, &Listener::Hear});
    Dispatcher::Send(kTick, EventInfo_I(5));
    EXPECT_THAT(Listener::Take(), ElementsAre("c 5", "a 5", "b 5", "a 5"));

    Dispatcher::Unsubscribe(kTick, {&a, &Listener::Hear});  // only once
    // The earlier of the two subscriptions of a is the one that went: c, a, b, a becomes c, b, a
    // and not c, a, b.
    Dispatcher::Send(kTick);
    EXPECT_THAT(Listener::Take(), ElementsAre("c", "b", "a"));
}

TEST_F(DispatcherTest, HandlersCanChangeDuringDelivery) {
    a.other = &c;
    // Both leave during their own call; b must still get its turn after a has gone.
    Dispatcher::Subscribe(kTick, {&a, &Listener::HearOnce});
    Dispatcher::Subscribe(kTick, {&b, &Listener::HearOnce});
    // Subscribes c in the middle of the delivery. The running Send doesn't reach c, the next one
    // does.
    Dispatcher::Subscribe(kTick, {&a, &Listener::Add}, 4);
    Dispatcher::Send(kTick);
    EXPECT_THAT(Listener::Take(), ElementsAre("a", "b"));
    Dispatcher::Unsubscribe(kTick, {&a, &Listener::Add});
    Dispatcher::Send(kTick);
    EXPECT_THAT(Listener::Take(), ElementsAre("c"));
}

TEST_F(DispatcherTest, RemainingHandlersAreCalledOnce) {
    // a removes b before the turn of b, so b must be left out while c is still called, and called
    // once.
    a.other = &b;
    Dispatcher::Subscribe(kTick, {&a, &Listener::HearAndRemove});
    Dispatcher::Subscribe(kTick, {&b, &Listener::Hear});
    Dispatcher::Subscribe(kTick, {&c, &Listener::Hear});
    Dispatcher::Send(kTick);
    EXPECT_THAT(Listener::Take(), ElementsAre("a", "c"));
    Dispatcher::Unsubscribe(kTick, {&a, &Listener::HearAndRemove});

    engine::LogRecorder log;
    // The handler leaves and throws at priority 0. The two others at 0 follow in their order, then
    // c, which is still subscribed at the default from above: b, a, c.
    Dispatcher::Subscribe(kTick, {&a, &Listener::LeaveAndFail}, 0);
    Dispatcher::Subscribe(kTick, {&b, &Listener::Hear}, 0);
    Dispatcher::Subscribe(kTick, {&a, &Listener::Hear}, 0);
    Dispatcher::Send(kTick);
    EXPECT_THAT(Listener::Take(), ElementsAre("b", "a", "c"));
}

TEST_F(DispatcherTest, FailingHandlerDoesNotStopOthers) {
    engine::LogRecorder log;
    Dispatcher::Subscribe(kTick, {&a, &Listener::Fail});
    Dispatcher::Subscribe(kTick, {&b, &Listener::Hear});
    // Valid priorities lie between these two: 5 and -1 are both refused with a logged error, so c
    // is never called.
    Dispatcher::Subscribe(kTick, {&c, &Listener::Hear}, 5);
    Dispatcher::Subscribe(kTick, {&c, &Listener::Hear}, -1);
    Dispatcher::Send(kTick);
    EXPECT_THAT(Listener::Take(), ElementsAre("b"));
    // The first two lines come from subscribing and the third from sending. The failure names the
    // event and carries the text of the exception.
    EXPECT_THAT(log.Lines(), ElementsAre("Dispatcher: incorrect subscribe priority (5)!",
                                         "Dispatcher: incorrect subscribe priority (-1)!",
                                         HasSubstr("(TimerTick).\nbroken")));
    // The fixture removes only Hear, so any other handler that stays subscribed has to be removed
    // by its test.
    Dispatcher::Unsubscribe(kTick, {&a, &Listener::Fail});
}

/// The player and two others in one room; the first who came is its master.
class DispatcherInRoomTest : public DispatcherTest {
protected:
    void Enter(RoomClient& client, const char* user) {
        rooms.Prepare(client, user);
        client.Connect();
        rooms.RunUntil([&] { return client.IsConnectedAndReady(); });
        // Whoever enters first creates the room, the others join it by the same name.
        rooms.server.RoomCount() ? client.JoinRoom("field") : client.CreateRoom({.name = "field"});
        ASSERT_TRUE(rooms.RunUntil([&] { return client.IsInRoom(); }));
    }
    // The order of entry decides who is master: the own player if ownFirst, otherwise first.
    void EnterAll(bool ownFirst) {
        if (ownFirst) Enter(own, "1");
        Enter(first, "2");
        if (!ownFirst) Enter(own, "1");
        Enter(second, "3");
        // Only the two others are noted this way; what reaches the own player shows up through
        // handlers subscribed to the bus.
        first.EventReceived.Add(this, &DispatcherInRoomTest::HearFirst);
        second.EventReceived.Add(this, &DispatcherInRoomTest::HearSecond);
    }
    void HearFirst(const engine::RoomEvent& event) { Note("first", event); }
    void HearSecond(const engine::RoomEvent& event) { Note("second", event); }
    void Note(const std::string& who, const engine::RoomEvent& event) {
        // Reads the envelope and its first number unchecked, so an event sent to the others must
        // carry a payload that starts with an integer.
        const auto envelope = event.content.AsObject<Envelope>();
        Listener::heard.push_back(who + " " + std::string(engine::NameOf(envelope->eventId)) + " " +
                                  std::to_string(envelope->eventInfo->IntAt(0)));
    }
    // Sends 7 through the bus and returns what all three players got. "a 7" stands for the own
    // player, "first VehicleExploded 7" for another one. The subscription lasts for this call
    // only, or the next call would hear a twice.
    std::vector<std::string> Send(Dispatcher::EventTargetType target, int player = 0,
                                  EventId id = EventId::VehicleExploded) {
        Dispatcher::Subscribe(id, {&a, &Listener::Hear});
        Dispatcher::Send(id, EventInfo_I(7), target, player);
        // Gives the room time to deliver; without it, events to other players could be missing
        // from the result.
        rooms.Run(0.2);
        Dispatcher::Unsubscribe(id, {&a, &Listener::Hear});
        return Listener::Take();
    }
    void Raise(RoomClient& sender, EventId id, std::shared_ptr<EventInfo> info, int code = 1) {
        // Goes past Dispatcher::Send, whose checks would get in the way, and addresses the own
        // player alone. What the listeners hear then depends only on the receiving bus.
        sender.RaiseEvent(code, Value(std::make_shared<Envelope>(Envelope{id, std::move(info)})),
                          {.players = {Number(own)}});
        rooms.Run(0.2);
    }
    // Needs a client that is in a room, as the local player is used unchecked.
    static int Number(const RoomClient& client) { return client.LocalPlayer()->number; }

    RoomClient first, second;
};

TEST_F(DispatcherInRoomTest, RoutesByTarget) {
    // Makes first the master, which is why ToMaster below ends at first.
    EnterAll(false);
    EXPECT_THAT(Send(Dispatcher::ToNoone), IsEmpty());
    EXPECT_THAT(Send(Dispatcher::Local), ElementsAre("a 7"));
    EXPECT_THAT(Send(Dispatcher::ToAll),
                ElementsAre("a 7", "first VehicleExploded 7", "second VehicleExploded 7"));
    EXPECT_THAT(Send(Dispatcher::ToOthers),
                ElementsAre("first VehicleExploded 7", "second VehicleExploded 7"));
    EXPECT_THAT(Send(Dispatcher::ToSpecific, Number(own)), ElementsAre("a 7"));
    EXPECT_THAT(Send(Dispatcher::ToSpecific, Number(first)), ElementsAre("first VehicleExploded 7"));
    EXPECT_THAT(Send(Dispatcher::ToSpecific, Number(second)), ElementsAre("second VehicleExploded 7"));
    EXPECT_THAT(Send(Dispatcher::ToMaster), ElementsAre("first VehicleExploded 7"));
    // Some events may not leave the game at all; the sender gets an exception instead of a silent
    // drop.
    EXPECT_THROW(Dispatcher::Send(kTick, nullptr, Dispatcher::ToOthers), engine::Error);
}

TEST_F(DispatcherInRoomTest, MasterReceivesItsOwnEventsSynchronously) {
    EnterAll(true);
    Dispatcher::Subscribe(kTick, {&a, &Listener::Hear});
    // No rooms.Run follows, so the handler must have been called before Send returned.
    Dispatcher::Send(kTick, EventInfo_I(1), Dispatcher::ToMaster);
    EXPECT_THAT(Listener::Take(), ElementsAre("a 1"));
}

TEST_F(DispatcherInRoomTest, RejectsUnauthorizedRemoteEvents) {
    EnterAll(false);
    for (const EventId id :
         {EventId::VehicleExploded, EventId::TakeYourTeamId, EventId::GameUpdateRequired, kTick})
        Dispatcher::Subscribe(id, {&a, &Listener::Hear});
    const auto number = [](int value) { return std::make_shared<EventInfo_I>(value); };

    // The number in the payload must be that of the sender. Of the three events only this one has
    // both the right code and the right number, so one call is expected.
    Raise(second, EventId::VehicleExploded, number(Number(second)));
    Raise(second, EventId::VehicleExploded, number(Number(second)), 2);  // other codes belong to others
    Raise(second, EventId::VehicleExploded, number(Number(first)));      // not his vehicle
    EXPECT_THAT(Listener::Take(), ElementsAre("a " + std::to_string(Number(second))));

    // Starts after the refusals above, so that the count of 3 covers just the next three events.
    engine::LogRecorder log;
    Raise(second, kTick, number(1));
    Raise(second, EventId::GameUpdateRequired, std::make_shared<EventInfo_SimpleEvent>());
    // Comes from a player who isn't the master and is refused; the same event from first is
    // accepted below.
    Raise(second, EventId::TakeYourTeamId, number(1));
    EXPECT_THAT(Listener::Take(), IsEmpty());
    EXPECT_EQ(log.Lines().size(), 3);
    Raise(first, EventId::TakeYourTeamId, number(2));  // the master
    EXPECT_THAT(Listener::Take(), ElementsAre("a 2"));
    first.SetMaster(Number(second));
    // A player who has just handed over the master role is still heard, so a check against the
    // current master alone would fail here.
    Raise(first, EventId::TakeYourTeamId, number(3));  // he was asked before that
    EXPECT_THAT(Listener::Take(), ElementsAre("a 3"));
}

TEST_F(DispatcherInRoomTest, RejectsNegativeAmounts) {
    EnterAll(false);
    // Tells whether the event got through to a handler; the payload is built by the two helpers
    // below, which vary only the amounts.
    const auto isHeard = [this](EventId id, std::shared_ptr<EventInfo> info) {
        Dispatcher::Subscribe(id, {&a, &Listener::Hear});
        Raise(first, id, std::move(info));
        Dispatcher::Unsubscribe(id, {&a, &Listener::Hear});
        return !Listener::Take().empty();
    };
    const auto found = [&](int silver) {
        return isHeard(EventId::ItemTaken, std::make_shared<EventInfo_III>(1, silver, Number(own)));
    };
    const auto struck = [&](int damage, int hits) {
        return isHeard(EventId::VehicleDamageApplied,
                       std::make_shared<EventInfo_U>(std::vector<Value>{Number(first), damage, Number(own), 1,
                                                                        engine::Vector3(), hits}));
    };
    // The positive amounts come first, to show that the payloads pass every other check. The
    // refusals below are then due to the sign.
    EXPECT_TRUE(found(5));
    EXPECT_TRUE(struck(5, 1));
    engine::LogRecorder log;
    EXPECT_FALSE(found(-5));
    EXPECT_FALSE(struck(-5, 1));
    EXPECT_FALSE(struck(5, -1));
    // One line for each refused event.
    EXPECT_EQ(log.Lines().size(), 3);
}

TEST_F(DispatcherInRoomTest, AcceptsTheDisconnectReplyOnlyFromTheAskedPlayer) {
    EnterAll(true);
    Dispatcher::Subscribe(EventId::MasterDisconnectAnswer, {&a, &Listener::Hear});
    const auto answer = std::make_shared<EventInfo_SimpleEvent>();
    // Nobody has been asked yet, so even the player who is accepted later is refused.
    Raise(second, EventId::MasterDisconnectAnswer, answer);
    EXPECT_THAT(Listener::Take(), IsEmpty());

    // This notice is what makes second the asked player. It must go through the bus, since Raise
    // would leave no trace of the question on the own side.
    Dispatcher::Send(EventId::NormalDisconnectNotice, PlayerEvent{1}, Dispatcher::ToSpecific, Number(second));
    rooms.Run(0.2);
    EXPECT_THAT(Listener::Take(), ElementsAre("second NormalDisconnectNotice 1"));
    Raise(first, EventId::MasterDisconnectAnswer, answer);
    EXPECT_THAT(Listener::Take(), IsEmpty());
    Raise(second, EventId::MasterDisconnectAnswer, answer);
    // The reply has no number, so only the name is heard.
    EXPECT_THAT(Listener::Take(), ElementsAre("a"));
}

}  // namespace

TEST_F(DispatcherTest, SubscriptionsEndWithTheirOwner) {
    {
        Dispatcher::Subscriptions subscriptions;
        // Adding the same handler twice for one event leads to one call, unlike two direct calls
        // of Subscribe.
        subscriptions.Add(kTick, {&a, &Listener::Hear});
        subscriptions.Add(kTick, {&a, &Listener::Hear});
        subscriptions.Add(EventId::GameUpdateRequired, {&b, &Listener::Hear});
        subscriptions.Remove(EventId::GameUpdateRequired);
        Dispatcher::Send(kTick);
        Dispatcher::Send(EventId::GameUpdateRequired);
    }
    // The owner is gone, so this adds nothing. The list below covers all three sends: one "a" from
    // the first, none from the removed b.
    Dispatcher::Send(kTick);
    EXPECT_THAT(Listener::Take(), ElementsAre("a"));
}
