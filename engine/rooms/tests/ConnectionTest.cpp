/*
 * Follows connections through login, refusal, disconnects, timeouts, returns, choice of region and
 * offline play. Clients and server live in one process and move on as the test runs them; each
 * user notes what his client reports as short texts, which the tests take and compare in order.
 * Tests that need to hold back a login's answer or end the server make one of their own, point the
 * client at its port and step it themselves. The clock function at the top serves the single test
 * that sets the wall clock.
 */
#include <ctime>
#include <gmock/gmock.h>
#include <sys/time.h>

#include "engine/rooms/tests/User.h"
#include "engine/scene/World.h"

// The wall clock of this program, which a test can set.
static std::time_t wallClockShift = 0;
// Having the C library's name, it is called in place of that function throughout the program. It
// reads the system's clock by another call, since gettimeofday would lead back here. A shift of
// 3600 shows an hour too late.
extern "C" int gettimeofday(timeval* time, void*) noexcept {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    *time = {now.tv_sec + wallClockShift, now.tv_nsec / 1000};
    return 0;
}

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct ConnectionTest : testing::Test {
    World world;
    TestRooms rooms;
};

TEST_F(ConnectionTest, RefusesAUserWithoutHisSession) {
    User ann(rooms, "1");
    ann.client.settings.token = "token of 2";
    ann.client.Connect();
    rooms.Run(1);
    // The connection stands before the login is judged, so "connected" comes even for a user who
    // is refused.
    EXPECT_THAT(ann.Take(), ElementsAre("connected", "disconnected: LoginRefused"));
    EXPECT_EQ(ann.client.State(), RoomState::Disconnected);
}

TEST_F(ConnectionTest, KeepsApplicationsAndVersionsApart) {
    User ann(rooms, "1"), bob(rooms, "2");
    bob.client.settings.version = "1.1d";
    ASSERT_TRUE(ann.Enter() && bob.Connect());
    bob.client.JoinRoom("field");
    rooms.Run(0.2);
    // The login itself succeeds; the other version merely doesn't see the room that ann is in.
    EXPECT_EQ(bob.Take().back(), "refused: NoSuchRoom");
}

TEST_F(ConnectionTest, DisconnectsInEveryState) {
    User ann(rooms, "1");
    ann.client.Disconnect();
    rooms.Run(0.1);
    EXPECT_THAT(ann.Take(), IsEmpty());

    // After that many frames: while connecting, logging in, entering the lobby, joining, in a room.
    for (int frames = 0; frames < 20; ++frames) {
        ann.client.Connect();
        for (int i = 0; i < frames; ++i) {
            ann.client.JoinLobby();
            if (i > 10) ann.client.CreateRoom({});
            rooms.Run(0.02);
        }
        ann.client.Disconnect();
        // A second call while the first is under way must leave the state as it is.
        ann.client.Disconnect();
        EXPECT_EQ(ann.client.State(), RoomState::Disconnecting);
        EXPECT_FALSE(ann.client.RaiseEvent(1, 1));
        rooms.Run(0.02);
        EXPECT_EQ(ann.client.State(), RoomState::Disconnected);
        EXPECT_EQ(ann.Take().back(), "disconnected: ByRequest");
    }
    // Nothing begun in the twenty rounds may report late, and no room made in them may remain.
    rooms.Run(1);
    EXPECT_THAT(ann.Take(), IsEmpty());
    EXPECT_EQ(rooms.server.RoomCount(), 0);
}

TEST_F(ConnectionTest, ConnectsAgainAfterADisconnectThatStillRuns) {
    User ann(rooms, "1"), bob(rooms, "2");
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    ann.Take();
    bob.client.SetRoomProperties(Value::Table({{"lm", 2}}));
    bob.client.Disconnect();
    // The new connection is accepted at once but starts only after the old one has ended, so its
    // "connected" follows the old "disconnected".
    EXPECT_TRUE(bob.client.Connect());
    rooms.Run(0.5);
    EXPECT_THAT(bob.Take(), ElementsAre("connected", "ready", "joined", "left", "disconnected: ByRequest",
                                        "connected", "ready"));
    EXPECT_THAT(ann.Take(), ElementsAre("room {\"lm\":2}", "2 left")) << "last words arrive";
}

TEST_F(ConnectionTest, TimesOutWithinSeconds) {
    TestLine bobsLine(rooms.server.Port());
    User ann(rooms, "1"), bob(rooms, "2", &bobsLine);
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    rooms.Run(2);
    ann.Take();
    bob.Take();

    // Three seconds of silence must be borne, and the end must come within five more, so the limit
    // lies between 3 and 8 seconds.
    bobsLine.loss = 1;
    rooms.Run(3);
    EXPECT_THAT(ann.Take(), IsEmpty()) << "a short gap is no end";
    EXPECT_TRUE(rooms.RunUntil([&] { return !ann.told.empty() && !bob.told.empty(); }, 5));
    EXPECT_THAT(ann.Take(), ElementsAre("2 left"));
    EXPECT_THAT(bob.Take(), ElementsAre("left", "disconnected: Timeout"));

    bob.client.Connect();
    // With no answer at all there is no "connected" before the timeout.
    rooms.Run(7);
    EXPECT_THAT(bob.Take(), ElementsAre("disconnected: Timeout")) << "nobody is there";
}

TEST_F(ConnectionTest, ReplacesTheOldConnectionOfAReturningUser) {
    TestLine lost(rooms.server.Port());
    User ann(rooms, "1"), before(rooms, "2", &lost), again(rooms, "2");
    ASSERT_TRUE(ann.Enter() && before.Enter());
    ann.Take();
    lost.loss = 1;
    // The same user logs in over a working line while his old connection still counts as present.
    // He comes in as player 3 and doesn't take number 2 over.
    ASSERT_TRUE(again.Enter()) << "long before the server would notice the silence";
    EXPECT_THAT(ann.Take(), ElementsAre("2 left", "3 came"));
}

TEST_F(ConnectionTest, ARoomWaitsForPlayersWhoHaveAllDropped) {
    TestLine shared(rooms.server.Port());
    User ann(rooms, "1", &shared), bob(rooms, "2", &shared);
    ASSERT_TRUE(ann.Enter({.name = "field", .emptyLifetime = 20}) && bob.Enter());
    ann.client.SetRoomProperties(Value::Table({{"ts", 30}}));
    rooms.Run(1);
    shared.loss = 1;
    // Long enough for both to time out, yet less than the 20 seconds for which the empty room is
    // kept.
    rooms.Run(15);
    EXPECT_EQ(rooms.server.PlayerCount(), 0);
    ASSERT_EQ(rooms.server.RoomCount(), 1);

    shared.loss = 0;
    ASSERT_TRUE(bob.Enter());
    EXPECT_TRUE(bob.client.IsMaster());
    EXPECT_EQ(bob.RoomProperties()["ts"].ToInt(), 30);
    // A deliberate exit of the last player ends the room without waiting for its lifetime.
    bob.client.Disconnect();
    rooms.Run(1);
    EXPECT_EQ(rooms.server.RoomCount(), 0) << "the last one has left on purpose";

    ASSERT_TRUE(ann.Enter({.name = "left", .emptyLifetime = 20}));
    shared.loss = 1;
    rooms.Run(15);
    shared.loss = 0;
    // By entering another room he gives up his place in "left", so only "new" remains.
    ASSERT_TRUE(ann.Connect() && ann.client.CreateRoom({.name = "new"}));
    rooms.Run(1);
    EXPECT_EQ(rooms.server.RoomCount(), 1) << "he plays elsewhere";
    shared.loss = 1;
    rooms.Run(30);
    EXPECT_EQ(rooms.server.RoomCount(), 0);
}

TEST_F(ConnectionTest, LetsTheLastLoginOfAUserStayWhateverIsAnsweredFirst) {
    // Holds the answers to logins back, so that the test decides when and in which order the
    // server gets them.
    std::vector<std::function<void(bool)>> answers;
    RoomServer server(ListenUdp("127.0.0.1", 0),
                      [&](auto&, auto&, auto answer) { answers.push_back(std::move(answer)); });
    // The fixture doesn't know this server, so it must be stepped beside the others.
    const auto run = [&] {
        for (int i = 0; i < 10; ++i) {
            rooms.Run(0.02);
            server.Step(world.RealTime());
        }
    };
    User before(rooms, "1"), again(rooms, "1");
    for (User* user : {&before, &again}) {
        user->client.Regions().enabled[0]->port = server.Port();
        user->client.Connect();
        run();
    }
    ASSERT_EQ(answers.size(), 2u);
    // The later login is approved first. When the answer for the earlier one comes, it must not
    // push out the newer connection; the earlier one ends instead.
    answers[1](true);
    run();
    answers[0](true);
    run();
    EXPECT_THAT(before.Take(), ElementsAre("connected", "disconnected: SameUser"));
    EXPECT_THAT(again.Take(), ElementsAre("connected", "ready"));
}

TEST_F(ConnectionTest, NoticesTheServersShutdown) {
    auto server = std::make_unique<RoomServer>(ListenUdp("127.0.0.1", 0),
                                               [](auto&, auto&, auto answer) { answer(true); });
    User ann(rooms, "1");
    ann.client.Regions().enabled[0]->port = server->Port();
    ann.client.Connect();
    for (int i = 0; i < 50; ++i) {
        rooms.Run(0.02);
        server->Step(world.RealTime());
    }
    ASSERT_TRUE(ann.client.IsConnectedAndReady());
    // The server tells its clients when it is destroyed. A tenth of a second is far too short for
    // a timeout, so the cause must have come from it.
    server.reset();
    rooms.Run(0.1);
    EXPECT_EQ(ann.Take().back(), "disconnected: ServerEnded");
}

TEST_F(ConnectionTest, SurvivesAChangeOfTheWallClock) {
    SetTransportTime(-1);  // as in the game
    const std::unique_ptr<Transport> server = ListenUdp("127.0.0.1", 0);
    const std::unique_ptr<Transport> client = ConnectUdp("127.0.0.1", server->Port(), 0);
    // Lists what opens or closes at either end during twenty polls. No messages are sent, so
    // anything but an opening is taken for a close.
    const auto happens = [&] {
        std::string all;
        for (int i = 0; i < 20; ++i) {
            for (Transport* end : {server.get(), client.get()}) {
                for (Transport::Event event; end->Poll(event);)
                    all += event.kind == Transport::Event::Opened ? "opened " : "closed ";
            }
        }
        return all;
    };
    EXPECT_EQ(happens(), "opened opened ");
    // An hour ahead, then from there two hours back. A connection that measured silence by this
    // clock would take the jump for a timeout and close.
    for (const std::time_t shift : {3600, -3600}) {
        wallClockShift = shift;
        EXPECT_EQ(happens(), "");
    }
    // The shift is global and would otherwise reach into later tests.
    wallClockShift = 0;
}

TEST_F(ConnectionTest, ConnectsToTheNearestRegion) {
    TestLine far(rooms.server.Port()), near(rooms.server.Port()), dead(rooms.server.Port());
    far.delay = 0.15;
    near.delay = 0.05;
    dead.loss = 1;
    User ann(rooms, "1", &far);
    RegionList& regions = ann.client.Regions();
    rooms.Prepare(ann.client, "1", &near);
    rooms.Prepare(ann.client, "1", &dead);
    regions.enabled = {std::make_shared<Region>(Region{"far", "127.0.0.1", far.Port()}),
                       std::make_shared<Region>(Region{"near", "127.0.0.1", near.Port()}),
                       std::make_shared<Region>(Region{"dead", "127.0.0.1", dead.Port()})};
    ann.client.ConnectToBestRegion();
    EXPECT_TRUE(regions.IsPinging());
    ASSERT_TRUE(rooms.RunUntil([&] { return ann.client.IsConnectedAndReady(); }));
    EXPECT_THAT(ann.Take(), ElementsAre("3 regions", "connected", "ready"));
    // The ping covers both ways: twice 150 ms plus some 20 for handling make 320, and twice 50
    // make 120 in the same way.
    EXPECT_NEAR(regions.Find("far")->ping, 320, 40);
    EXPECT_NEAR(regions.Find("near")->ping, 120, 40);
    EXPECT_EQ(regions.Find("dead")->ping, Region::kNoPing);
    rooms.Run(2);
    // Shows which line is really in use, since only the near one has such a ping.
    EXPECT_NEAR(ann.client.Ping(), 120, 40);

    ann.client.Disconnect();
    // A fixed region wins over the nearest, as the longer ping below confirms.
    ann.client.settings.fixedRegion = "far";
    ann.client.Connect();
    rooms.Run(3);
    EXPECT_NEAR(ann.client.Ping(), 320, 40);
}

TEST_F(ConnectionTest, PlaysAloneInOfflineMode) {
    User ann(rooms, "1");
    ann.client.SetOffline(true);
    EXPECT_TRUE(ann.client.IsConnectedAndReady() && ann.client.IsMaster());
    EXPECT_FALSE(ann.client.Connect());
    // Outside a room this changes nothing, whereas the same call from within the room further down
    // ends offline mode.
    ann.client.Disconnect();  // of the hangar's window, which closes late
    EXPECT_TRUE(ann.client.IsOffline());
    EXPECT_TRUE(ann.client.CreateRoom({.properties = Value::Table({{"lv", 1}})}));
    rooms.Run(0.04);
    EXPECT_THAT(ann.Take(), ElementsAre("connected", "created", "joined"));
    EXPECT_EQ(ann.client.LocalPlayer()->number, 1);
    EXPECT_GT(ann.client.NetworkTime(), 0);

    ann.client.SetRoomProperties(Value::Table({{"bcn", 3}}));
    ann.client.RaiseEvent(2, "bot", {Receivers::All, {}, EventCache::Keep});
    // Without named receivers it goes to the others, of whom there are none, so only the event for
    // all comes back.
    ann.client.RaiseEvent(2, "others", {});
    EXPECT_THAT(ann.Take(), ElementsAre("event 2 of 1: \"bot\""));
    EXPECT_GE(ann.client.AllocateRoomViewId(), 100);
    rooms.Run(0.04);
    // Events come back during the call, but changes of properties only with the next step, though
    // this one was made first.
    EXPECT_THAT(ann.Take(), ElementsAre("room {\"bcn\":3}"));

    ann.client.Disconnect();
    rooms.Run(0.02);
    EXPECT_THAT(ann.Take(), ElementsAre("left", "disconnected: ByRequest"));
    EXPECT_FALSE(ann.client.IsOffline());
    EXPECT_TRUE(ann.Enter()) << "and online again";
}

}  // namespace
}  // namespace engine
