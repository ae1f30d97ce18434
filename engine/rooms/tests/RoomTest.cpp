/*
 * Drives several room clients against one server in the same process and checks what each of them
 * gets told. A test asks something of a client, lets time pass with rooms.Run or RunUntil so that
 * messages can travel, and then compares the notes which the users have written down. What is
 * checked before such a run is what the client does by itself, without an answer. Player numbers
 * follow the order of entering, so most tests rely on ann being 1 and master, with bob as 2 and
 * cid as 3. Take empties a user's notes, so each check covers what came since the one before.
 */
#include <gmock/gmock.h>

#include "engine/rooms/Encoding.h"
#include "engine/rooms/NetworkView.h"
#include "engine/rooms/Protocol.h"
#include "engine/rooms/Transport.h"
#include "engine/rooms/tests/User.h"
#include "engine/scene/World.h"

namespace engine {

// Strings together the changes it hears of, so that one comparison shows both which ones arrived
// and in what order.
class Board : public Component, public RoomListener {
    ENGINE_CLASS(Board)
public:
    void OnRoomPropertiesChanged(const Value& changes) override { seen += WriteJson(changes); }
    std::string seen;
};

}  // namespace engine

ENGINE_MEMBERS(engine::Board, engine::Component) {}

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Lobby keys name the properties that the list of rooms shows: "mp" appears there, while a change
// of "ct" stays inside the room.
const RoomOptions kBattle = {
    .name = "field", .properties = Value::Table({{"mp", 1401}, {"ct", 0}}), .lobbyKeys = {"mp"}};

class RoomTest : public testing::Test {
protected:
    // All in one room, and nobody has told of it yet.
    void EnterAll() {
        // The order matters: ann finds no room and makes it, which gives her number 1 and the
        // master's part; bob and cid then join as 2 and 3.
        for (User* user : {&ann, &bob, &cid})
            ASSERT_TRUE(user->Enter(kBattle));
        Forget();
    }
    void Forget() {
        // Time has to pass first, or messages still on their way would turn up in the notes after
        // these were emptied.
        rooms.Run(0.3);
        for (User* user : {&ann, &bob, &cid})
            user->Take();
    }

    World world;
    // Declared before the users, because they hold a reference to it and have to be destroyed
    // first.
    TestRooms rooms;
    User ann{rooms, "1"}, bob{rooms, "2"}, cid{rooms, "3"};
};

TEST_F(RoomTest, OnlyTheMasterWritesWhereTheRoomAsksForThat) {
    RoomOptions guarded = kBattle;
    guarded.onlyMasterWrites = true;
    ASSERT_TRUE(ann.Enter(guarded) && bob.Enter(guarded));
    const Value bot = Value::Table({{"id", 1}});
    ann.client.RaiseEvent(2, bot, {.cache = EventCache::Keep});
    rooms.Run(0.3);
    // His client changes its own copy at once, so bob sees "mp" as 7 until the server's correction
    // arrives.
    bob.client.SetRoomProperties(Value::Table({{"mp", 7}, {"new", 1}}));
    bob.client.SetRoomOpen(false);
    bob.client.RaiseEvent(2, bot, {.cache = EventCache::RemoveMatching});
    bob.client.RaiseEvent(3, bot, {.cache = EventCache::Keep});
    rooms.Run(0.3);
    EXPECT_EQ(WriteJson(bob.RoomProperties()), R"({"ct":0,"mp":1401})") << "his own copy is put right again";

    // What the former master sent before he heard of the change still counts, but nothing later.
    ann.client.SetMaster(2);
    // Sent right behind the hand-over, so it is taken; the write of 2 follows 0.3 seconds later,
    // when the hand-over is known, and has no effect.
    ann.client.SetRoomProperties(Value::Table({{"ct", 1}}));
    rooms.Run(0.3);
    ann.client.SetRoomProperties(Value::Table({{"ct", 2}}));
    rooms.Run(0.3);
    EXPECT_EQ(bob.RoomProperties()["ct"], Value(1));

    // Keeps one flag per event in order of arrival, since the notes of a User don't show whether
    // the master sent it.
    struct Replay {
        void Hear(const RoomEvent& event) { fromMaster.push_back(event.isFromMaster); }
        std::vector<bool> fromMaster;
    } replay;
    // Has to be connected before he enters, because the kept events are delivered as part of
    // joining.
    cid.client.EventReceived.Add(&replay, &Replay::Hear);
    ASSERT_TRUE(cid.Enter(guarded));
    rooms.Run(0.3);
    // The first is ann's event 2, which bob's attempt at removal left in place. The second is
    // bob's event 3: anyone may keep events here, but it stays marked as not from the master
    // although bob is master by now.
    EXPECT_THAT(replay.fromMaster, ElementsAre(true, false)) << "as it was when they were raised";
}

// Plays dan by hand on a bare transport, since a RoomClient would react to the change of master by
// itself. He reads his messages but answers none of them.
TEST_F(RoomTest, DropsAFormerMasterWhoNeverHearsOfIt) {
    const std::unique_ptr<Transport> dan = ConnectUdp("127.0.0.1", rooms.server.Port(), 0);
    bool isDropped = false;
    const auto run = [&](double seconds) {
        // Polls in small steps, so that his end of the connection stays alive while the server's
        // time passes; run(0.2) makes about ten of them. Of what arrives, just the closing counts.
        for (Transport::Event event; seconds > 0; seconds -= 0.02) {
            while (dan->Poll(event))
                isDropped |= event.kind == Transport::Event::Closed;
            rooms.Run(0.02);
        }
    };
    const auto send = [&](const auto& message) {
        ByteWriter out;
        protocol::ToServer::Write(out, message);
        dan->Send(0, out.bytes, Transport::Channel::Reliable);
        run(0.2);
    };
    run(0.2);
    send(protocol::Login{protocol::kVersion, "test/", "4", "Dan", "token of 4"});
    // Makes dan number 1 and master. As a room exists now, ann.Enter joins it as number 2 instead
    // of making one.
    send(protocol::CreateRoom{"field", 10, true, true, 0, EncodeValue(Value::Table()), {}});
    ASSERT_TRUE(ann.Enter());
    send(protocol::SetMaster{2});
    // He sends nothing during these 20 seconds, and a silent player is not held to the new master.
    run(20);
    EXPECT_TRUE(ann.client.IsMaster());
    EXPECT_FALSE(isDropped) << "he is in the background";
    // Any message shows that he is awake again, and from here his time runs. With the 0.2 seconds
    // in send he is still connected after 5.2 seconds and gone after 11.2, so the limit lies
    // between these.
    send(protocol::TimeRequest{0});
    run(5);
    EXPECT_FALSE(isDropped) << "the message may still be on its way";
    run(6);
    EXPECT_TRUE(isDropped);
}

TEST_F(RoomTest, ListsRoomsInTheLobbyAndThenTheirChanges) {
    ASSERT_TRUE(ann.Enter(kBattle));
    EXPECT_THAT(ann.Take(), ElementsAre("connected", "ready", "created", "joined"));

    ASSERT_TRUE(bob.Connect());
    bob.client.JoinLobby();
    // No time has passed since the request, so the client can't have an answer yet.
    EXPECT_EQ(bob.client.State(), RoomState::JoiningLobby);
    rooms.Run(0.5);
    EXPECT_THAT(bob.Take(),
                ElementsAre("connected", "ready", "in the lobby", "rooms: field 1/10 {\"mp\":1401}"));

    // Joins the existing room, as Enter does when the server has one; the lobby then hears of the
    // new player count without a fresh full list.
    ASSERT_TRUE(cid.Enter());
    rooms.Run(0.5);
    EXPECT_THAT(bob.Take(), ElementsAre("rooms: field 2/10 {\"mp\":1401}"));
    cid.client.Disconnect();
    rooms.Run(0.5);
    EXPECT_THAT(bob.Take(), ElementsAre("rooms: field 1/10 {\"mp\":1401}"));

    // Both changes fall into the same run and reach the lobby as one entry. "secret" is no lobby
    // key and must not show up in it.
    ann.client.SetRoomProperties(Value::Table({{"mp", 1402}, {"secret", 1}}));
    ann.client.SetRoomOpen(false);
    rooms.Run(0.5);
    EXPECT_THAT(bob.Take(), ElementsAre("rooms: field 1/10 closed {\"mp\":1402}"));
    ann.client.SetRoomProperties(Value::Table({{"secret", 2}}));
    rooms.Run(0.5);
    EXPECT_THAT(bob.Take(), IsEmpty()) << "nothing that the lobby shows";
    ann.client.SetRoomVisible(false);
    rooms.Run(0.5);
    EXPECT_THAT(bob.Take(), ElementsAre("rooms: field gone"));
    // Showing the room again brings its full entry, still closed and with the current "mp". The
    // run before ann leaves keeps this apart from the news of its end, hence two notes.
    ann.client.SetRoomVisible(true);
    rooms.Run(0.5);
    ann.client.Disconnect();
    rooms.Run(0.5);
    EXPECT_THAT(bob.Take(), ElementsAre("rooms: field 1/10 closed {\"mp\":1402}", "rooms: field gone"));
    EXPECT_EQ(rooms.server.RoomCount(), 0);

    // Another one takes the name of a room that has just ended.
    ASSERT_TRUE(ann.Enter(kBattle) && cid.Connect());
    rooms.Run(0.5);
    bob.Take();
    ann.client.Disconnect();
    // Stops as soon as the server has dropped the room, so that the new one is made before the
    // lobby has been told of the end. A fixed run could split the news into two lists.
    ASSERT_TRUE(rooms.RunUntil([&] { return rooms.server.RoomCount() == 0; }));
    cid.client.CreateRoom(kBattle);
    rooms.Run(0.5);
    // Both entries have the same name, so their order counts: with the removal last, a reader
    // going through the list would lose the new room.
    EXPECT_THAT(bob.Take(), ElementsAre("rooms: field gone field 1/10 {\"mp\":1401}"));
}

TEST_F(RoomTest, NobodyMakesTheListOfRoomsTooLongForOthers) {
    RoomOptions boastful = kBattle;
    boastful.name = "boast";
    boastful.properties = Value::Table({{"mp", std::string(30'000, 'x')}});
    ASSERT_TRUE(ann.Enter(boastful) && bob.Connect());
    // Calls the client directly, since Enter would try to join now that there is a room.
    bob.client.CreateRoom(kBattle);
    ASSERT_TRUE(rooms.RunUntil([&] { return bob.client.IsInRoom(); }));
    ASSERT_TRUE(cid.Connect());
    cid.client.JoinLobby();
    rooms.Run(0.5);
    // The room with 30,000 characters in a lobby property is left out, and the ordinary one is
    // still listed.
    EXPECT_EQ(cid.told.back(), "rooms: field 1/10 {\"mp\":1401}");
}

TEST_F(RoomTest, AdmitsAsTheRoomAllows) {
    ASSERT_TRUE(ann.Connect());
    const Value unknown(std::make_shared<std::string>("of no registered class"));
    // What can't be encoded is refused by an exception in the call itself. The client stays
    // usable, as the next CreateRoom shows.
    EXPECT_THROW(ann.client.CreateRoom({.properties = Value::Table({{"cntr", unknown}})}), Error);
    ann.client.CreateRoom(kBattle);
    ASSERT_TRUE(rooms.RunUntil([&] { return ann.client.IsInRoom(); }));
    ASSERT_TRUE(bob.Connect());
    // Returns just the answer to this request: older notes are dropped first, and the second call
    // made while the first is pending returns false without leaving a note.
    const auto join = [&](User& user, const char* name) {
        user.Take();
        EXPECT_TRUE(user.client.JoinRoom(name));
        EXPECT_FALSE(user.client.JoinRoom(name)) << "one wish at a time";
        rooms.Run(0.2);
        return user.Take();
    };
    EXPECT_THAT(join(bob, "nowhere"), ElementsAre("refused: NoSuchRoom"));
    // True means that the request is under way; that the name is taken comes later as a refusal.
    EXPECT_TRUE(bob.client.CreateRoom(kBattle));
    rooms.Run(0.2);
    EXPECT_THAT(bob.Take(), ElementsAre("refused: NameTaken"));

    EXPECT_THAT(join(bob, "field"), ElementsAre("joined"));
    ann.client.SetRoomOpen(false);
    rooms.Run(0.2);
    ASSERT_TRUE(cid.Connect());
    EXPECT_THAT(join(cid, "field"), ElementsAre("refused: RoomClosed"));

    // Who was in it may come back, under a new number.
    bob.client.Disconnect();
    rooms.Run(0.2);
    ASSERT_TRUE(bob.Connect());
    EXPECT_THAT(join(bob, "field"), ElementsAre("joined"));
    // He was number 2 before. Numbers aren't used again, so whatever refers to 2 still means his
    // earlier visit; the player count is back at two, though.
    EXPECT_EQ(bob.client.LocalPlayer()->number, 3);
    EXPECT_EQ(bob.client.CurrentRoom()->players.size(), 2u);

    // Without a name the service has to choose one, and dan needs it below to ask for the full
    // room.
    cid.client.CreateRoom({.maxPlayers = 1});
    rooms.Run(0.2);
    EXPECT_FALSE(cid.client.CurrentRoom()->name.empty()) << "the service finds a name";
    User dan(rooms, "4");
    ASSERT_TRUE(dan.Connect());
    EXPECT_THAT(join(dan, cid.client.CurrentRoom()->name.c_str()), ElementsAre("refused: RoomFull"));
}

TEST_F(RoomTest, AppliesPropertiesLocallyAtOnceAndNotifiesWithTheEcho) {
    EnterAll();
    // An empty value removes the key, so "ct" is gone from ann's own copy at once.
    ann.client.SetRoomProperties(Value::Table({{"plc", 1}, {"ct", {}}}));
    const int before = ann.RoomProperties()["plc"].ToInt();
    // Counting up works without waiting, since the value just read is already the local 1. Had it
    // been the server's state, both writes would have been the same.
    ann.client.SetRoomProperties(Value::Table({{"plc", before + 1}}));
    EXPECT_EQ(ann.RoomProperties()["plc"].ToInt(), 2);
    EXPECT_FALSE(ann.RoomProperties().Has("ct"));
    EXPECT_THAT(ann.Take(), IsEmpty());

    // The first echo must not bring the older value back.
    while (ann.told.empty())
        rooms.Run(0.02);
    EXPECT_EQ(ann.RoomProperties()["plc"].ToInt(), 2);
    rooms.Run(0.2);
    for (User* user : {&ann, &bob, &cid}) {
        // The writer gets the same two notes as the others, in the order of writing, and the
        // removal appears as null.
        EXPECT_THAT(user->Take(), ElementsAre("room {\"plc\":1,\"ct\":null}", "room {\"plc\":2}"));
        EXPECT_EQ(user->RoomProperties(), Value::Table({{"mp", 1401}, {"plc", 2}}));
    }

    // Two writers: all end with the same.
    ann.client.SetRoomProperties(Value::Table({{"bc", 1}}));
    bob.client.SetRoomProperties(Value::Table({{"bc", 2}}));
    rooms.Run(0.2);
    // Which of the two writes wins is left open. The value is taken from cid, who wrote neither,
    // and both writers have to agree with him.
    const Value last = cid.RoomProperties()["bc"];
    EXPECT_EQ(ann.RoomProperties()["bc"], last);
    EXPECT_EQ(bob.RoomProperties()["bc"], last);

    Forget();
    bob.client.SetPlayerProperties(Value::Table({{"hl", 90}, {"sp", 1.5f}}));
    EXPECT_EQ(bob.client.LocalPlayer()->properties["hl"].ToInt(), 90);
    rooms.Run(0.2);
    EXPECT_THAT(ann.Take(), ElementsAre("player 2 {\"hl\":90,\"sp\":1.5}"));
    EXPECT_THAT(bob.Take(), ElementsAre("player 2 {\"hl\":90,\"sp\":1.5}"));
    // Read back as a float, so the type has to survive the way over the server and not just the
    // printed number.
    EXPECT_EQ(ann.client.CurrentRoom()->Player(2)->properties["sp"].As<float>(), 1.5f);
}

TEST_F(RoomTest, NotifiesComponentsOnlyWhileTheyRun) {
    ASSERT_TRUE(ann.Enter(kBattle));
    SceneObject& object = SceneObject::Create("board");
    Board& board = object.Add<Board>();
    ann.client.AddListener(board);
    // Runs after each change so that its echo arrives while the board is in the state under test.
    const auto change = [&](int value) {
        ann.client.SetRoomProperties(Value::Table({{"n", value}}));
        rooms.Run(0.2);
    };
    change(1);
    board.SetEnabled(false);
    change(2);
    board.SetEnabled(true);
    change(3);
    // The change to 2 is missed for good: enabling the board again doesn't bring it later.
    EXPECT_EQ(board.seen, "{\"n\":1}{\"n\":3}");
    object.Destroy();
    change(4);  // and it is forgotten
}

TEST_F(RoomTest, DeliversEventsToTheirReceivers) {
    EnterAll();
    // Lets bob raise an event and returns the ids of those who heard it, in the order ann, bob,
    // cid: "13" means ann and cid. The notes have to be empty beforehand, since more than one per
    // user counts as a failure.
    const auto hear = [&](const EventOptions& options) {
        bob.client.RaiseEvent(4, Value::List({1}), options);
        // Looked at before any time passes, to tell local delivery from an echo.
        const bool atOnce = !bob.told.empty();
        rooms.Run(0.2);
        std::string heard;
        for (User* user : {&ann, &bob, &cid}) {
            const std::vector<std::string> told = user->Take();
            EXPECT_LE(told.size(), 1u);
            if (told.empty()) continue;
            EXPECT_EQ(told[0], "event 4 of 2: [1]");
            heard += user->client.settings.userId;
        }
        // Bob hears his own event at once exactly when he is among the receivers.
        EXPECT_EQ(atOnce, heard.find('2') != heard.npos);
        return heard;
    };
    // By default an event goes to the others and not to its sender.
    EXPECT_EQ(hear({}), "13");
    EXPECT_EQ(hear({Receivers::All}), "123");
    EXPECT_EQ(hear({Receivers::Master}), "1");
    // A list of numbers may include the sender, and 77, which nobody has, is passed over.
    EXPECT_EQ(hear({.players = {3, 2, 77}}), "23");
    ann.client.SetMaster(2);
    // The notes about the new master would otherwise be counted as events.
    Forget();
    EXPECT_EQ(hear({Receivers::Master}), "2");
}

TEST_F(RoomTest, EventsForTheMasterAreDeliveredOnceDuringAHandOver) {
    rooms.line.delay = 0.1;
    EnterAll();
    ann.client.SetMaster(2);
    // Thirty rounds of 0.02 seconds last 0.6 seconds, so with the slow line some events are raised
    // before, some during and some after the change of master.
    for (int i = 0; i < 30; ++i) {
        for (User* user : {&ann, &bob, &cid}) {
            // Gives each event a content of its own: round 4 makes 41, 42 and 43. Without that, a
            // lost event and a doubled one could not be told apart.
            const int number = i * 10 + user->client.LocalPlayer()->number;
            EXPECT_TRUE(user->client.RaiseEvent(7, number, {Receivers::Master}));
        }
        rooms.Run(0.02);
    }
    rooms.Run(0.5);
    std::map<std::string, int> heard;
    for (User* user : {&ann, &bob, &cid}) {
        for (const std::string& told : user->Take()) {
            if (told.starts_with("event")) ++heard[told];
        }
    }
    // Three users times 30 rounds make 90 different notes, so none was lost; the loop below shows
    // that none came twice. Who received them doesn't matter here.
    EXPECT_EQ(heard.size(), 90u);
    for (const auto& [event, times] : heard)
        EXPECT_EQ(times, 1) << event;
}

TEST_F(RoomTest, CachesEventsForLateJoiners) {
    ASSERT_TRUE(ann.Enter(kBattle));
    ASSERT_TRUE(bob.Enter(kBattle));
    Forget();
    const auto raise = [&](int code, int id, EventCache cache) {
        bob.client.RaiseEvent(code, Value::Table({{"id", id}, {"data", Value::List({id, "x"})}}),
                              {Receivers::All, {}, cache});
    };
    raise(2, 101, EventCache::Keep);
    raise(3, 101, EventCache::Keep);
    raise(2, 102, EventCache::Keep);
    raise(2, 103, EventCache::None);
    rooms.Run(0.2);
    EXPECT_EQ(ann.Take().size(), 4u);
    // Needs the same code and the given fields, not the whole content: it takes out event 2 with
    // id 101 despite its "data", and leaves event 3 with the same id. Ann can remove what bob
    // raised.
    ann.client.RaiseEvent(2, Value::Table({{"id", 101}}), {.cache = EventCache::RemoveMatching});
    rooms.Run(0.2);
    EXPECT_EQ(bob.Take().size(), 4u) << "nobody hears the removal";
    bob.client.Disconnect();

    ASSERT_TRUE(cid.Enter(kBattle));
    rooms.Run(0.2);
    // Bob has left, but his events are still delivered, after the joining and in the order in
    // which they were raised. The one with id 103 was not kept.
    EXPECT_THAT(cid.Take(),
                ElementsAre("connected", "ready", "joined", "event 3 of 2: {\"id\":101,\"data\":[101,\"x\"]}",
                            "event 2 of 2: {\"id\":102,\"data\":[102,\"x\"]}"));
}

TEST_F(RoomTest, AFloodingPlayerLeavesCacheSpaceForOthersAndLateJoinersGetItAll) {
    EnterAll();
    const std::string text(30'000, 'x');
    // Together these are too much for one player: bob loses his connection, and "c" never becomes
    // part of the room, as dan sees at the end.
    for (const char* key : {"a", "b", "c"})
        bob.client.SetRoomProperties(Value::Table({{key, text}}));
    rooms.Run(0.5);
    EXPECT_FALSE(bob.client.IsInRoom());
    ann.client.SetRoomProperties(Value::Table({{"ct", 5}}));

    // Each has a share of his own in what is kept, and no new one when he comes back.
    const auto keep = [&](User& user, int events) {
        for (int i = 0; i < events; ++i)
            user.client.RaiseEvent(2, text, {.cache = EventCache::Keep});
        rooms.Run(0.5);
        return user.client.IsInRoom();
    };
    ASSERT_TRUE(bob.Enter());
    EXPECT_TRUE(keep(cid, 4));
    EXPECT_FALSE(keep(cid, 1));
    ASSERT_TRUE(cid.Enter());
    // His four events are still kept and still count as his, so a single further one puts him out
    // again.
    EXPECT_FALSE(keep(cid, 1));
    EXPECT_TRUE(keep(bob, 4));
    EXPECT_TRUE(keep(ann, 3));
    ann.client.RaiseEvent(3, 1, {.cache = EventCache::Keep});

    User dan(rooms, "4");
    ASSERT_TRUE(dan.Enter(kBattle)) << "more than fits into one packet";
    // This small event was raised last, so once it arrives the earlier ones must be there too.
    EXPECT_TRUE(rooms.RunUntil([&] { return dan.told.back() == "event 3 of 1: 1"; }));
    // Three notes for connecting and joining, then four events each of cid and bob, three large
    // ones of ann and her last: 4 + 4 + 3 + 1 = 12.
    EXPECT_EQ(dan.told.size(), 3u + 12u);
    EXPECT_EQ(dan.RoomProperties()["ct"].ToInt(), 5);
    EXPECT_FALSE(dan.RoomProperties().Has("c"));
}

TEST_F(RoomTest, TheMasterStaysWhenHisSuccessorHasJustLeft) {
    rooms.line.delay = 0.1;
    EnterAll();
    bob.client.Disconnect();
    // Stops when the server knows that bob is gone, while the news still needs 0.1 seconds to
    // reach ann.
    ASSERT_TRUE(rooms.RunUntil([&] { return rooms.server.PlayerCount() == 2; }));
    ASSERT_TRUE(ann.client.SetMaster(2)) << "she doesn't know yet";
    rooms.Run(0.5);
    EXPECT_TRUE(ann.client.IsMaster());
    // She gave up the part when she called SetMaster, so she has to be told that she has it again,
    // even though no one else held it in between.
    EXPECT_THAT(ann.Take(), ElementsAre("2 left", "1 is master")) << "she has stopped acting as master";
}

TEST_F(RoomTest, MakesTheLowestNumberMasterWhenTheMasterLeaves) {
    EnterAll();
    EXPECT_TRUE(ann.client.IsMaster());
    EXPECT_FALSE(bob.client.SetMaster(2)) << "only the master may";
    // Hands over to 3, so that the master who leaves next isn't the lowest number and the choice
    // between 1 and 2 becomes visible.
    ann.client.SetMaster(3);
    rooms.Run(0.2);
    EXPECT_THAT(ann.Take(), ElementsAre("3 is master"));
    EXPECT_TRUE(cid.client.IsMaster());

    Forget();
    cid.client.Disconnect();
    rooms.Run(0.2);
    EXPECT_THAT(cid.Take(), ElementsAre("left", "disconnected: ByRequest"));
    // The new master is announced before the departure, so there is a master by the time the
    // others hear that someone left.
    EXPECT_THAT(bob.Take(), ElementsAre("1 is master", "3 left"));

    EXPECT_FALSE(bob.client.CloseConnection(1));
    EXPECT_TRUE(ann.client.CloseConnection(2));
    rooms.Run(0.2);
    EXPECT_THAT(bob.Take(), ElementsAre("left", "disconnected: ClosedByMaster"));
    // Ann's notes were last emptied before cid left, so they hold both departures.
    EXPECT_THAT(ann.Take(), ElementsAre("1 is master", "3 left", "2 left"));
}

TEST_F(RoomTest, SendsAwayWhoOnlyHoldsAPlace) {
    RoomOptions battle = kBattle;
    battle.joinSeconds = 20;
    ASSERT_TRUE(ann.Enter(battle) && bob.Enter());
    // Gives ann a view to make a buffered call through. Bob makes none, and that is the difference
    // between the two when the time runs out.
    SceneObject::Create("battle").Add<NetworkView>().SetUp(1, {}, ann.client);
    ann.client.FindView(1)->CallAllBuffered("Spawn", {1001});
    // Just past the 20 seconds which the room grants.
    rooms.Run(22);
    EXPECT_EQ(bob.Take().back(), "disconnected: ClosedByMaster");
    EXPECT_TRUE(ann.client.IsInRoom());
    ASSERT_TRUE(bob.Connect());
    bob.client.JoinRoom("field");
    rooms.Run(0.2);
    // Having been in the room doesn't help him here, unlike in AdmitsAsTheRoomAllows, where a
    // player returns to a closed room.
    EXPECT_EQ(bob.Take().back(), "refused: RoomClosed");
}

TEST_F(RoomTest, NobodyKeepsOthersOut) {
    RoomOptions trap = kBattle;
    // Far too short for anyone to take part, and the service must not put bob out on the strength
    // of it.
    trap.joinSeconds = 0.01f;
    ASSERT_TRUE(ann.Enter(trap) && bob.Enter());
    SceneObject::Create("battle").Add<NetworkView>().SetUp(1, {}, ann.client);
    ann.client.FindView(1)->CallAllBuffered("Spawn", {1001});
    rooms.Run(10);
    EXPECT_TRUE(bob.client.IsInRoom()) << "he had no time to take part";

    ASSERT_TRUE(cid.Connect());
    int seconds = 0;
    // Asks for the taken name once a second, as a player who tries again would. The count of tries
    // is also the time waited: it has to exceed 5 and stay within 20.
    for (; seconds < 20 && !cid.client.IsInRoom(); ++seconds) {
        cid.client.CreateRoom(kBattle);
        rooms.Run(1);
    }
    ASSERT_TRUE(cid.client.IsInRoom()) << "the name is taken, and he gets no other";
    EXPECT_GT(seconds, 5) << "friends who start together need the time to meet";
    EXPECT_NE(cid.client.CurrentRoom()->name, "field");

    // Every visit that gets in takes a new player number, as numbers aren't reused, so there has
    // to be an end to it.
    for (int visit = 0; visit < 150; ++visit) {
        bob.client.Disconnect();
        ASSERT_TRUE(bob.Connect());
        bob.client.JoinRoom("field");
        rooms.Run(0.1);
    }
    EXPECT_EQ(bob.Take().back(), "refused: RoomClosed") << "he would use up all player numbers";
    // The refusal is meant for bob alone: a newcomer still gets into the same room.
    User dan(rooms, "4");
    EXPECT_TRUE(dan.Connect() && dan.client.JoinRoom("field"));
    EXPECT_TRUE(rooms.RunUntil([&] { return dan.client.IsInRoom(); }));
}

TEST_F(RoomTest, SynchronizesTheClockOfAllClients) {
    rooms.line.delay = 0.1;
    EXPECT_EQ(ann.client.NetworkTime(), 0);
    EnterAll();
    rooms.Run(3);
    EXPECT_NEAR(ann.client.NetworkTime(), bob.client.NetworkTime(), 0.03);
    EXPECT_LT(ann.client.NetworkTime(), 100) << "starts small";
    // 0.1 seconds each way make 200 ms; the accepted 210 to 270 leave room for what is added at
    // both ends.
    EXPECT_NEAR(ann.client.Ping(), 240, 30);
    const double before = ann.client.NetworkTime();
    rooms.Run(5);
    EXPECT_NEAR(ann.client.NetworkTime() - before, 5, 0.03);

    // A frame in which a scene is loaded says nothing about the line, whatever is on its way just then.
    const int ping = ann.client.Ping();
    // Puts the long frame at three moments of a measurement: right after the request, 0.1 seconds
    // later and 0.2 seconds later, about when the answer is due. Counting the frame would add up
    // to 3000 ms, far beyond the 50 allowed.
    for (const float passed : {0.0f, 0.1f, 0.2f}) {
        ann.client.RefreshNetworkTime();
        rooms.Run(passed);
        world.Step(3);
        rooms.Run(0.5);
        EXPECT_NEAR(ann.client.Ping(), ping, 50) << passed;
    }
}

TEST_F(RoomTest, TheClockIsRightSoonOnALossyLine) {
    ASSERT_TRUE(ann.Enter(kBattle));
    rooms.Run(1);
    rooms.line.delay = 0.1;
    for (int visit = 0; visit < 8; ++visit) {
        User late(rooms, std::to_string(4 + visit));
        // The pass before left the line lossy. Connecting without loss means that just the setting
        // of the clock is put to the test.
        rooms.line.loss = 0;
        ASSERT_TRUE(late.Connect());
        rooms.line.loss = 0.2;
        rooms.Run(0.9);
        // Less than a second has to be enough, although one packet in five is lost. Eight fresh
        // clients make a lucky result less likely.
        EXPECT_NEAR(late.client.NetworkTime(), ann.client.NetworkTime(), 0.05);
    }
}

TEST_F(RoomTest, MeasuresPingsAtTheServer) {
    // A line for dan alone, so that the two players differ. It is declared before him because he
    // uses it until he is destroyed.
    TestLine slow(rooms.server.Port());
    slow.delay = 0.1;
    User dan(rooms, "4", &slow);
    ASSERT_TRUE(ann.Enter(kBattle) && dan.Enter(kBattle));
    rooms.Run(8);
    // Ann reads dan's ping as well as her own, by player number, though she has no connection to
    // him.
    const std::map<int, int>& pings = ann.client.CurrentRoom()->pings;
    EXPECT_LT(pings.at(1), 50);
    EXPECT_NEAR(pings.at(2), 250, 40);
}

}  // namespace
}  // namespace engine
