/*
 * Plays several users in one process against a test server and checks how the objects they share
 * behave: who owns them, which calls and states reach the others, and when they are destroyed.
 * Each client has its own copy of an object, and copies belong together only through their id. A
 * test makes the copies, acts through the view of one of them and lets rooms.Run pass the time in
 * which messages travel; before that the other copies are unchanged. An id tells the owner: 2001
 * is the first of player 2, while 100 to 999 belong to the room and thus to its master. Players
 * are numbered as they enter, and the first is master.
 */
#include <cmath>
#include <gmock/gmock.h>

#include "engine/rooms/NetworkView.h"
#include "engine/rooms/tests/User.h"
#include "engine/scene/World.h"

namespace engine {

/// A tank with a remote call and a state.
class Tank : public Component, public StreamedState {
    ENGINE_CLASS(Tank)
public:
    // Leaves a trace such as "first 1 True by 2", from which tests read the arguments, the caller
    // and the order of the calls.
    void Respawn(const std::string& name, const Vector3& place, bool life, const MessageInfo& info) {
        calls.push_back(Format("{0} {1} {2} by {3}", name, place.x, life, info.sender));
    }
    void Sell() { calls.push_back("sold"); }
    // One method for both directions: reading has to follow the same order and types as writing.
    // Only the reading side notes a time, so the owner's list stays empty.
    void OnRealtimeSerializeView(StateStream& stream, const MessageInfo& info) override {
        if (stream.IsWriting()) {
            stream.Write(place);
            stream.Write(isAvailable);
            return;
        }
        times.push_back(info.time);
        place = stream.Read<Vector3>();
        isAvailable = stream.Read<bool>();
    }

    std::vector<std::string> calls;
    std::vector<double> times;
    Vector3 place;
    bool isAvailable = false;
};

}  // namespace engine

// Stands outside the namespace and therefore uses full names. Remote calls find a method by the
// text given here.
ENGINE_MEMBERS(engine::Tank, engine::Component) {
    members.Operation("Respawn", &Tank::Respawn);
    // Registered like the other, but it takes no MessageInfo, and a remote call to it is expected
    // to do nothing.
    members.Operation("Sell", &Tank::Sell);
}

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

struct NetworkViewTest : testing::Test {
    // The object as that user's client has it.
    static Handle<Tank> Make(User& user, int id) {
        SceneObject& object = SceneObject::Create("tank");
        Tank& tank = object.Add<Tank>();
        object.Add<NetworkView>().SetUp(id, Value::List({id}), user.client);
        return tank;
    }
    static NetworkView& View(const Handle<Tank>& tank) { return *tank->GetObject().Get<NetworkView>(); }

    // The order matters: the users are built with rooms and so must come after it, and they are
    // destroyed before it.
    World world;
    TestRooms rooms;
    User ann{rooms, "1"}, bob{rooms, "2"}, cid{rooms, "3"};
};

TEST_F(NetworkViewTest, AllocatesUniqueIds) {
    // Without a room there is no player number to build an id from.
    EXPECT_EQ(ann.client.AllocateViewId(), -1);
    EXPECT_EQ(ann.client.AllocateRoomViewId(), -1);
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    // Player 2 counts from 2 * 1000 + 1.
    EXPECT_EQ(bob.client.AllocateViewId(), 2001);
    EXPECT_EQ(bob.client.AllocateViewId(), 2002);
    EXPECT_EQ(bob.client.AllocateRoomViewId(), -1) << "not the master";
    const int first = ann.client.AllocateRoomViewId();
    const int last = ann.client.AllocateRoomViewId();
    EXPECT_GT(last, first);

    // The next master has none of the objects yet, and still takes other numbers.
    ann.client.Disconnect();
    rooms.Run(0.2);
    // Bob never made ann's objects here, so a search among his own views couldn't tell him which
    // numbers she has used.
    EXPECT_GT(bob.client.AllocateRoomViewId(), last);

    // Round and round, but never one in use, nor that of an object that is still loading.
    const int taken = bob.client.AllocateRoomViewId(), loading = bob.client.AllocateRoomViewId();
    Make(bob, taken);
    // Reserves the number for an object yet to come. It is refused for one that exists and for one
    // that is already expected.
    EXPECT_TRUE(bob.client.ExpectView(loading));
    for (const int used : {taken, loading})
        EXPECT_FALSE(bob.client.ExpectView(used));
    // There are only 900 ids from 100 to 999, so 2000 allocations have to use numbers again and
    // meet both occupied ones.
    for (int i = 0; i < 2000; ++i) {
        const int id = bob.client.AllocateRoomViewId();
        ASSERT_TRUE(id >= 100 && id <= 999 && id != taken && id != loading) << id;
    }
}

TEST_F(NetworkViewTest, AllocatesIdsThatDoNotCollideWithThePreviousMasters) {
    TestLine slow(rooms.server.Port());
    User dan(rooms, "4", &slow);
    ASSERT_TRUE(dan.Enter() && ann.Enter());
    // Set only after entering, so that just the news of the new master comes late to dan.
    slow.delay = 0.3;
    std::vector<int> taken;
    const auto take = [&](User& user) { taken.push_back(user.client.AllocateRoomViewId()); };
    dan.client.SetMaster(2);
    ASSERT_TRUE(rooms.RunUntil([&] { return ann.client.IsMaster(); }));
    ASSERT_TRUE(dan.client.IsMaster()) << "he has not heard of it";
    // For a while both believe they are master and hand out numbers in turn, without knowing of
    // each other's.
    for (int i = 0; i < 5; ++i) {
        take(ann);
        take(dan);
    }
    rooms.Run(1);
    // Carries ann's numbers on, past those that dan took in the meantime.
    for (int i = 0; i < 50; ++i)
        take(ann);
    std::ranges::sort(taken);
    // Sorting puts equal numbers side by side. The message is evaluated only on failure, when the
    // iterator does point to a duplicate.
    EXPECT_EQ(std::ranges::adjacent_find(taken), taken.end()) << *std::ranges::adjacent_find(taken);
}

TEST_F(NetworkViewTest, BelongsToItsPlayerOrToWhoeverIsMaster) {
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    const Handle<Tank> own = Make(bob, 2001), copy = Make(ann, 2001), bot = Make(ann, 100),
                       botCopy = Make(bob, 100);
    // Ann is master, which gives her the room's object 100 but not bob's 2001.
    EXPECT_TRUE(View(own).IsMine() && View(bot).IsMine());
    EXPECT_FALSE(View(copy).IsMine() || View(botCopy).IsMine());
    EXPECT_EQ(View(copy).Owner()->userId, "2");
    EXPECT_EQ(View(bot).Owner(), nullptr);
    EXPECT_EQ(View(copy).Payload()[0].ToInt(), 2001);

    // Being master doesn't help ann here, since 2001 has an owner of its own.
    View(copy).DestroyForAll();
    rooms.Run(0.2);
    EXPECT_TRUE(own && copy) << "only the owner may";
    ann.client.SetMaster(2);
    rooms.Run(0.2);
    EXPECT_TRUE(View(botCopy).IsMine());
    View(botCopy).DestroyForAll();
    View(own).DestroyForAll();
    rooms.Run(0.2);
    EXPECT_FALSE(own || copy || bot || botCopy);
}

TEST_F(NetworkViewTest, RunsRemoteCallsByNameHereAtOnceAndThenElsewhere) {
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    const Handle<Tank> own = Make(bob, 100), copy = Make(ann, 100);
    View(own).CallAllBuffered("Respawn", {"first", Vector3{1, 0, 0}, true});
    View(own).CallAllBuffered("Respawn", {"second", Vector3{2, 0, 0}, false});
    // Not buffered, so those who join later must not receive it.
    View(own).CallAll("Respawn", {"third", Vector3{3, 0, 0}, true});
    // No time has passed yet: the caller's own copy runs the calls immediately.
    EXPECT_THAT(own->calls, SizeIs(3));
    rooms.Run(0.2);
    EXPECT_THAT(copy->calls, ElementsAre("first 1 True by 2", "second 2 False by 2", "third 3 True by 2"));
    copy->calls.clear();

    // Only what is made for it, with exactly its types.
    View(own).CallAll("Sell", {});
    // Too few arguments; the next call has an int where the name should be. Neither may run, not
    // even on the caller's own copy.
    View(own).CallAll("Respawn", {"few"});
    View(own).CallAll("Respawn", {1, Vector3(), true});
    rooms.Run(0.2);
    EXPECT_THAT(own->calls, SizeIs(3));
    EXPECT_THAT(copy->calls, IsEmpty());

    // Buffered calls reach those who join later, until the caller has left.
    struct Maker : RoomListener {
        explicit Maker(User& user) : user(user) { user.client.AddListener(*this); }
        // The object has to exist by the time the buffered calls arrive, so it is made within the
        // callback for joining and not after Enter.
        void OnRoomJoined() override { made = Make(user, 100); }
        User& user;
        Handle<Tank> made;
    };
    const auto join = [&](User& user) {
        Maker maker(user);
        EXPECT_TRUE(user.Enter());
        return maker.made->calls;
    };
    EXPECT_THAT(join(cid), ElementsAre("first 1 True by 2", "second 2 False by 2"));
    // The object belongs to the room, yet the buffered calls go with bob, who made them.
    bob.client.Disconnect();
    rooms.Run(0.2);
    User dan(rooms, "4");
    EXPECT_THAT(join(dan), IsEmpty());
}

TEST_F(NetworkViewTest, StreamsStatesFromTheOwner) {
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    const Handle<Tank> own = Make(bob, 2001), copy = Make(ann, 2001);
    own->place = {5, 6, 7};
    own->isAvailable = true;
    const double start = ann.client.NetworkTime();
    rooms.Run(1);
    EXPECT_EQ(copy->place, (Vector3{5, 6, 7}));
    EXPECT_TRUE(copy->isAvailable);
    EXPECT_THAT(own->times, IsEmpty());
    // Between 15 and 21 states in one second; the tolerance allows for the start and for delays.
    EXPECT_NEAR(static_cast<double>(copy->times.size()), 18, 3);
    // Times are on the room's shared clock, so the last state is about one second younger than the
    // start.
    EXPECT_NEAR(copy->times.back() - start, 1, 0.1);
}

TEST_F(NetworkViewTest, StreamsStatesToAJoiningPlayer) {
    TestLine line(rooms.server.Port());
    User dan(rooms, "4", &line);
    ASSERT_TRUE(ann.Enter() && dan.Connect());
    Make(ann, 1001);
    for (const char* key : {"a", "b"})  // so that states overtake the parts of the answer
        ann.client.SetRoomProperties(Value::Table({{key, std::string(30'000, 'x')}}));
    ASSERT_TRUE(bob.Enter());
    // The line turns bad only now, so that connecting isn't affected and only the joining has to
    // cope with loss and changed order.
    line.delay = 0.05;
    line.jitter = 0.03;
    line.loss = 0.03;
    dan.client.JoinRoom("field");
    EXPECT_TRUE(rooms.RunUntil([&] { return dan.client.IsInRoom(); }));
}

TEST_F(NetworkViewTest, AStateThatCantBeSentHoldsUpNoOther) {
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    // Encoding refuses NaN, so this state fails. The failure must not keep bob's second object
    // from being sent.
    Make(bob, 2001)->place.x = NAN;
    Make(bob, 2002)->place = {5, 6, 7};
    const Handle<Tank> copy = Make(ann, 2002);
    rooms.Run(0.2);
    EXPECT_EQ(copy->place, (Vector3{5, 6, 7}));
}

TEST_F(NetworkViewTest, IsDestroyedAfterItsOwnersLeavingWasReported) {
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    struct Witness : RoomListener {
        void OnPlayerLeft(const RoomPlayerRef& player) override {
            // Looks for the first object of the player who left, 2001 for bob. It must still be
            // there, so that listeners can use it one last time.
            seen.push_back(client->FindView(player->number * 1000 + 1) != nullptr);
        }
        void OnDisconnected(DisconnectCause) override { seen.push_back(client->FindView(1001) != nullptr); }
        RoomClient* client = nullptr;
        std::vector<bool> seen;
    } witness;
    witness.client = &ann.client;
    ann.client.AddListener(witness);

    const Handle<Tank> copy = Make(ann, 2001), own = Make(ann, 1001), bot = Make(ann, 100);
    bob.client.Disconnect();
    rooms.Run(0.2);
    EXPECT_FALSE(copy);
    EXPECT_TRUE(own && bot);
    // An object made for a player who has already left is marked as destroyed at once, though the
    // handle can still be followed until time passes.
    EXPECT_TRUE(Make(ann, 2002)->GetObject().IsDestroyed()) << "its owner is no longer here";

    ann.client.Disconnect();
    rooms.Run(0.2);
    // When the client itself leaves, its own objects and those of the room go as well.
    EXPECT_FALSE(own || bot);
    EXPECT_THAT(witness.seen, ElementsAre(true, true));
}

TEST_F(NetworkViewTest, ThatWasReadyAfterTheEndOfItsRoomIsNotPartOfTheNext) {
    ASSERT_TRUE(ann.Enter() && bob.Enter() && cid.Enter());
    cid.client.Disconnect();
    rooms.Run(0.1);
    // Made while cid is in no room, as when loading finishes too late. Entering again must not
    // take it over.
    const Handle<Tank> late = Make(cid, 2001);
    bob.client.Disconnect();
    rooms.Run(0.1);
    ASSERT_TRUE(cid.Enter());
    rooms.Run(0.02);
    EXPECT_FALSE(late);
}

TEST_F(NetworkViewTest, OfTheRoomIsDestroyedByAMasterDuringAHandOver) {
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    const Handle<Tank> bonus = Make(ann, 100), copy = Make(bob, 100);
    ann.client.SetMaster(2);
    // No time passes after SetMaster, so ann destroys the object while the role is still on its
    // way to bob.
    View(bonus).DestroyForAll();
    rooms.Run(0.2);
    EXPECT_TRUE(bob.client.IsMaster());
    EXPECT_FALSE(bonus || copy);
}

TEST_F(NetworkViewTest, OfTheRoomObeysAReplacedMasterUntilHeHearsOfIt) {
    TestLine slow(rooms.server.Port());
    User dan(rooms, "4", &slow);
    ASSERT_TRUE(dan.Enter() && ann.Enter() && bob.Enter());
    struct Ear {
        void Hear(const RoomEvent& event) { fromMaster.push_back(event.isFromMaster); }
        std::vector<bool> fromMaster;
    } ear;
    bob.client.EventReceived.Add(&ear, &Ear::Hear);
    const Handle<Tank> bonus = Make(dan, 100), copy = Make(bob, 100);
    slow.delay = 0.5;
    // Dan's answer can't arrive soon enough over the slow line, so the role goes to ann without
    // his doing.
    ann.client.RaiseEvent(1, "my team?", {.receivers = Receivers::Master});
    ASSERT_TRUE(rooms.RunUntil([&] { return ann.client.IsMaster(); })) << "he takes no part";
    ASSERT_TRUE(dan.client.IsMaster()) << "he has not heard of it";
    // Sent in good faith by the replaced master, and bob's copy is expected to obey.
    View(bonus).DestroyForAll();
    dan.client.RaiseEvent(2, "a new one");
    ASSERT_TRUE(rooms.RunUntil([&] { return !dan.client.IsMaster(); }));
    // By now dan knows that he was replaced, so the same kind of event no longer counts as the
    // master's: first true, then false.
    dan.client.RaiseEvent(2, "another one");
    rooms.Run(1);
    EXPECT_FALSE(copy);
    EXPECT_THAT(ear.fromMaster, ElementsAre(true, false));
}

TEST_F(NetworkViewTest, IsNotCreatedWhenItsDestructionArrivedFirst) {
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    const Handle<Tank> mine = Make(bob, 2001);
    // Announces that the object is loading. Because of this, ann's client remembers a destruction
    // that arrives before the object does.
    ann.client.ExpectView(2001);
    View(mine).DestroyForAll();
    rooms.Run(0.2);
    const Handle<Tank> late = Make(ann, 2001);  // its template took so long to load
    EXPECT_TRUE(late->GetObject().IsDestroyed());
    rooms.Run(0.02);
    EXPECT_FALSE(late);
    // The remembered destruction is used up by the first object and doesn't strike the next.
    EXPECT_FALSE(Make(ann, 2001)->GetObject().IsDestroyed()) << "a new one with the same number";

    // One whose beginning was never told here doesn't stand in the way of a later one.
    const Handle<Tank> other = Make(bob, 2002);
    // Ann never called ExpectView for 2002, so nothing is remembered and the number stays usable
    // for her.
    View(other).DestroyForAll();
    rooms.Run(0.2);
    EXPECT_FALSE(Make(ann, 2002)->GetObject().IsDestroyed());
}

TEST_F(NetworkViewTest, OfTheRoomGoesToAPlayerWhoTakesPartAndMovesIt) {
    ASSERT_TRUE(ann.Enter() && bob.Enter() && cid.Enter());
    // The buffered call shows that cid takes part. That is why he is preferred as master to bob,
    // who entered earlier.
    View(Make(cid, 3001)).CallAllBuffered("Respawn", {"cid", Vector3(), true});
    rooms.Run(0.2);
    ann.client.Disconnect();
    rooms.Run(0.2);
    ASSERT_TRUE(cid.client.IsMaster()) << "bob is only waiting";

    const Handle<Tank> bot = Make(cid, 100);
    // Moves the object once a second for 20 seconds, which is enough to keep the role.
    for (; bot->place.x < 20; ++bot->place.x)
        rooms.Run(1);
    EXPECT_TRUE(cid.client.IsMaster());
    // Now it stands still for 17 seconds, and the role passes on although cid is still connected.
    rooms.Run(17);
    EXPECT_TRUE(bob.client.IsMaster()) << "the bot stands still";
}

TEST_F(NetworkViewTest, OfTheRoomStaysWithAMasterWhoWasAlone) {
    TestLine slow(rooms.server.Port());
    User dan(rooms, "4", &slow);
    ASSERT_TRUE(dan.Enter() && bob.Enter());
    slow.delay = 0.3;
    const Handle<Tank> bot = Make(dan, 100);
    const auto play = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.1) {
            ++bot->place.x;
            rooms.Run(0.1);
        }
    };
    play(2);
    bob.client.Disconnect();
    // Twenty seconds alone are more than the 17 after which an idle master is replaced elsewhere
    // in these tests. This silence must not count against dan once cid has entered.
    play(20);  // nobody is told how it moves
    ASSERT_TRUE(cid.Enter());
    play(2);
    EXPECT_TRUE(dan.client.IsMaster());
}

TEST_F(NetworkViewTest, OfAPlayerNeedsAMasterWhoTakesPartToo) {
    ASSERT_TRUE(ann.Enter() && bob.Enter() && cid.Enter());
    // Ann does nothing, but nobody has asked the master for anything, so she may stay.
    rooms.Run(10);
    EXPECT_TRUE(ann.client.IsMaster()) << "nobody needs one yet";
    // An unanswered request to the master creates the need, and within four seconds the role moves
    // on.
    bob.client.RaiseEvent(1, "my team?", {.receivers = Receivers::Master});
    rooms.Run(4);
    EXPECT_TRUE(bob.client.IsMaster()) << "she hasn't let him in";
    // Cid now takes part, which bob as master doesn't, so the role goes to cid and stays with him.
    View(Make(cid, 3001)).CallAllBuffered("Respawn", {"cid", Vector3(), true});
    rooms.Run(4);
    EXPECT_TRUE(cid.client.IsMaster());
    rooms.Run(10);
    EXPECT_TRUE(cid.client.IsMaster());
}

TEST_F(NetworkViewTest, OfTheSceneIsDestroyedByNobody) {
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    // Ids below 100 belong to the scene. Even ann, who is master, can't destroy such an object for
    // the others.
    const Handle<Tank> battle = Make(ann, 1), copy = Make(bob, 1);
    View(battle).DestroyForAll();
    rooms.Run(0.2);
    EXPECT_TRUE(copy);
}

}  // namespace
}  // namespace engine
