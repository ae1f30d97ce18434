/*
 * Plays in rooms over lines with delay, jitter and loss, and checks that the clients agree once
 * the trouble is over. Two tests run a minute of random departures, cut lines and changes of
 * master, then a calm phase, and compare what the clients hold; a third measures how long lost
 * packets delay later ones. In the first two a keeper on an undisturbed line keeps the room alive.
 * The players of a test draw from one generator with a fixed seed, so an added or moved draw
 * changes all that follows.
 */
#include <gmock/gmock.h>

#include "engine/base/Random.h"
#include "engine/rooms/NetworkView.h"
#include "engine/rooms/tests/User.h"
#include "engine/scene/World.h"

namespace engine {

class Driver;

/// The battle as one client has it: each player brings a vehicle, and whoever is master lays bonuses out.
class Battle : public Component {
    ENGINE_CLASS(Battle)
public:
    void Spawn(int id, const MessageInfo&);
    // Must be set before the first Spawn arrives, which uses it unchecked.
    Driver* driver = nullptr;
};

/// A player who comes and goes, and for whom objects take up to two seconds to load.
class Driver : public RoomListener {
public:
    Driver(TestRooms& rooms, const std::string& id, Random& random)
        : line(rooms.server.Port()), user(rooms, id, &line), random(random) {
        ResetLine();
        client.AddListener(*this);
        client.EventReceived.Add(this, &Driver::OnBonus);
    }

    // Also mends a line that Act has cut by setting its loss to 1.
    void ResetLine() {
        line.delay = 0.3;
        line.jitter = 0.2;
        line.loss = 0.05;
    }
    // The client hears of the view at once, while the object follows 0 to 19 ticks later. An entry
    // with 0 is created at the next Stay, one with 19 at the twentieth, which is two seconds at
    // 0.1 s a tick.
    void Load(int id) {
        client.ExpectView(id);
        loading.push_back({id, random.Int(0, 20)});
    }
    // One tick of coming and loading. The way back into the room takes several calls: a
    // disconnected driver connects, and in later ticks he asks to join until he is in.
    void Stay() {
        // The countdown goes on outside the room as well. If it ends there, no vehicle comes from
        // it, and the next join draws a new one. In the room, view 1 is the battle that
        // OnRoomJoined has set up.
        if (arrival > 0 && --arrival == 0 && client.IsInRoom())
            client.FindView(1)->CallAllBuffered("Spawn", {client.AllocateViewId()});
        std::erase_if(loading, [&](std::pair<int, int>& object) {
            if (object.second-- > 0) return false;
            SceneObject::Create("thing").Add<NetworkView>().SetUp(object.first, {}, client);
            return true;
        });
        if (client.State() == RoomState::Disconnected) {
            ResetLine();
            client.Connect();
        } else if (!client.IsInRoom()) {
            client.JoinRoom("field");
        }
    }
    void Act() {
        if (!client.IsInRoom()) return;
        // About every sixty ticks he either leaves properly or falls silent, which the server can
        // only find out by waiting.
        if (random.Int(0, 60) == 0) random.Int(0, 2) ? client.Disconnect() : void(line.loss = 1);
        if (!client.IsMaster()) return;
        // Numbers 100 to 999 are for views of the room itself; those of players start at 1000.
        const std::vector<int> bonuses = Objects(100, 999);
        if (bonuses.size() < 12 && random.Int(0, 6) == 0)
            client.RaiseEvent(3, Value::Table({{"id", client.AllocateRoomViewId()}}),
                              {Receivers::All, {}, EventCache::Keep});
        // The kept event is removed along with the object. Otherwise someone who joins later would
        // still be told to load a bonus that is gone.
        if (!bonuses.empty() && random.Int(0, 12) == 0) {
            const int taken = bonuses[random.Int(0, static_cast<int>(bonuses.size()))];
            client.RaiseEvent(3, Value::Table({{"id", taken}}), {.cache = EventCache::RemoveMatching});
            client.FindView(taken)->DestroyForAll();
        }
        const auto& players = client.CurrentRoom()->players;
        // Starts at 1, so the first in the list is not chosen. The range needs at least two
        // players, which the keeper's presence ensures.
        if (random.Int(0, 10) == 0)
            client.SetMaster(players[random.Int(1, static_cast<int>(players.size()))]->number);
    }
    // The numbers come out in ascending order, so the lists of two clients can be compared
    // directly.
    std::vector<int> Objects(int first, int last) const {
        std::vector<int> found;
        for (int id = first; id <= last; ++id) {
            if (client.FindView(id)) found.push_back(id);
        }
        return found;
    }

    // The order of these three matters: the user is given the line's address, and the reference
    // points into the user.
    TestLine line;
    User user;
    RoomClient& client = user.client;

private:
    // The battle has the fixed number 1 on each client, so that a call on view 1 finds it
    // everywhere.
    void OnRoomJoined() override {
        SceneObject& object = SceneObject::Create("battle");
        object.Add<Battle>().driver = this;
        NetworkView& battle = object.Add<NetworkView>();
        battle.SetUp(1, {}, client);
        // From 1 to 59, since 0 means that no vehicle is due.
        arrival = random.Int(1, 60);
    }
    // What was still loading belongs to the room just left; created later, it would be an object
    // that the others don't have.
    void OnRoomLeft() override { loading.clear(); }
    void OnBonus(const RoomEvent& event) {
        if (event.isFromMaster) Load(event.content["id"].ToInt());
    }

    Random& random;
    int arrival = 0;                           // ticks until his vehicle comes
    std::vector<std::pair<int, int>> loading;  // numbers, and ticks until they are there
};

void Battle::Spawn(int id, const MessageInfo&) {
    driver->Load(id);
}

}  // namespace engine

ENGINE_MEMBERS(engine::Battle, engine::Component) {
    members.Operation("Spawn", &Battle::Spawn);
}

namespace engine {
namespace {

/// A player on a bad line of his own, who checks that of each sender he hears everything once and in order.
struct Player {
    Player(TestRooms& rooms, const std::string& id) : line(rooms.server.Port()), user(rooms, id, &line) {
        line.delay = 0.2;
        line.jitter = 0.05;
        line.loss = 0.05;
        user.client.EventReceived.Add(this, &Player::Hear);
    }

    // The first number heard from a sender is taken as it is, because the listener may have come
    // in the middle. After a 7 only an 8 passes: a second 7 is a repetition and a 9 a gap.
    void Hear(const RoomEvent& event) {
        const int number = event.content["number"].ToInt();
        const auto before = heard.find(event.sender);
        if (before != heard.end()) EXPECT_EQ(number, before->second + 1);
        heard[event.sender] = number;
    }
    // Comes back whenever he is out, as the game does.
    void Play(Random& random) {
        RoomClient& client = user.client;
        if (client.State() == RoomState::Disconnected) {
            line.loss = 0.05;
            // Numbers are missed while he is away, so each sender's count has to be picked up
            // afresh.
            heard.clear();
            client.Connect();
        } else if (!client.IsInRoom()) {
            if (!client.JoinRoom("field")) return;
            // His events count from 1 again. Hear accepts that from the others' side because he
            // returns under a new player number.
            raised = 0;
        } else {
            // Five players overwrite the same three keys, so the clients agree only if they apply
            // the writes with the same outcome.
            const int key = random.Int(0, 3);
            client.RaiseEvent(1, Value::Table({{"number", ++raised}}));
            client.SetPlayerProperties(Value::Table({{"sc", raised}}));
            client.SetRoomProperties(Value::Table({{"key " + std::to_string(key), random.Int(0, 1000)}}));
            if (client.IsMaster()) {
                const int count = client.CurrentRoom()->properties["count"].ToInt();
                client.SetRoomProperties(Value::Table({{"count", count + 1}}));
            }
        }
    }

    TestLine line;
    User user;
    int raised = 0;
    std::map<int, int> heard;
};

// Puts what must be equal on the clients into one text. Room properties are sorted by key, but the
// players are left in the client's order, so a different order counts as a difference.
std::string RoomSummary(const RoomClient& client) {
    const Room* room = client.CurrentRoom();
    if (!room) return "not in the room";
    Value sorted = Value::Table();  // first writes of two keys may arrive here in the other order
    std::map<std::string_view, Value> properties;
    for (const auto& [key, value] : room->properties.Members())
        properties[key] = value;
    for (const auto& [key, value] : properties)
        sorted.Set(key, value);
    std::string text = Format("master {0}, {1}", room->master, WriteJson(sorted));
    for (const RoomPlayerRef& player : room->players)
        text += Format("; {0} is {1}: {2}", player->number, player->userId, WriteJson(player->properties));
    return text;
}

TEST(BadNetwork, LeavesFivePlayersConsistent) {
    World world;
    TestRooms rooms;
    User keeper(rooms, "0");  // so that the room lives on
    keeper.client.Connect();
    rooms.Run(0.2);
    keeper.client.CreateRoom({.name = "field"});
    std::vector<std::unique_ptr<Player>> players;
    for (const char* id : {"1", "2", "3", "4", "5"})
        players.push_back(std::make_unique<Player>(rooms, id));

    Random random(7);
    int killed = 0, left = 0;
    for (int tick = 0; tick < 600; ++tick) {  // a minute
        for (const auto& player : players) {
            player->Play(random);
            RoomClient& client = player->user.client;
            // Once in fifty ticks on average, a player in the room goes: the master by a dead
            // line, anyone else by a proper disconnect.
            if (!client.IsInRoom() || random.Int(0, 50) != 0) continue;
            if (client.IsMaster()) {
                player->line.loss = 1;
                ++killed;
            } else {
                client.Disconnect();
                ++left;
            }
        }
        const auto& present = keeper.client.CurrentRoom()->players;
        // Moves the role from the keeper to the newest player, so that masters with bad lines
        // occur and can be cut off.
        if (keeper.client.IsMaster() && present.size() > 3) keeper.client.SetMaster(present.back()->number);
        rooms.Run(0.1);
    }
    EXPECT_GE(killed, 3);
    EXPECT_GE(left, 5);
    for (const auto& player : players)
        player->line.loss = 0.05;
    // Only players outside the room act now, and all they do is connect and join. Thus no new
    // changes are made while the last ones spread, and twenty seconds leave time for timeouts and
    // returns.
    for (int tick = 0; tick < 200; ++tick) {  // who was cut off last only finds that out now
        for (const auto& player : players) {
            if (!player->user.client.IsInRoom()) player->Play(random);
        }
        rooms.Run(0.1);
    }
    const std::string expected = RoomSummary(keeper.client);
    EXPECT_EQ(keeper.client.CurrentRoom()->players.size(), 6u) << expected;
    for (const auto& player : players)
        EXPECT_EQ(RoomSummary(player->user.client), expected);
}

TEST(BadNetwork, LeavesFivePlayersWithTheSameObjects) {
    World world;
    TestRooms rooms;
    User keeper(rooms, "0");
    ASSERT_TRUE(keeper.Enter());
    Random random(57);
    std::vector<std::unique_ptr<Driver>> drivers;
    for (const char* id : {"1", "2", "3", "4", "5"})
        drivers.push_back(std::make_unique<Driver>(rooms, id, random));
    for (int tick = 0; tick < 600; ++tick) {  // a minute
        for (const auto& driver : drivers) {
            driver->Stay();
            driver->Act();
        }
        const auto& present = keeper.client.CurrentRoom()->players;
        if (keeper.client.IsMaster() && present.size() > 1) keeper.client.SetMaster(present.back()->number);
        rooms.Run(0.1);
    }
    // Without Act nothing is laid out or taken any more, but Stay must go on for objects that
    // still load and drivers who are still out. The loss is cleared after it, because a reconnect
    // inside puts 0.05 back.
    for (int tick = 0; tick < 200; ++tick) {
        for (const auto& driver : drivers) {
            driver->Stay();
            driver->line.loss = 0;
        }
        rooms.Run(0.1);
    }
    // A player's views end at his number times 1000 plus 999: if the newest is 12, the search goes
    // up to 12999.
    const int newest = keeper.client.CurrentRoom()->players.back()->number;
    const std::vector<int> all = drivers[0]->Objects(1, newest * 1000 + 999);
    // Also keeps the comparison below from passing with lists that are equal because they are
    // empty.
    EXPECT_GE(all.size(), 1u + 5u + 5u) << "the battle, vehicles and bonuses";
    for (const auto& driver : drivers)
        EXPECT_EQ(driver->Objects(1, newest * 1000 + 999), all);
}

TEST(BadNetwork, ARepeatedlyLostPacketHoldsUpLaterOnesOnlyBriefly) {
    World world;
    TestRooms rooms;
    User ann(rooms, "1");
    TestLine line(rooms.server.Port());
    User bob(rooms, "2", &line);
    ASSERT_TRUE(ann.Enter() && bob.Enter());
    struct {
        double longestDelay = 0;
        void Hear(const RoomEvent& event) {
            // The event carries the time at which it was raised. Both ends read the clock of the
            // same world, so the difference is the pure delay.
            longestDelay = std::max(longestDelay, World::Current().RealTime() - event.content.ToDouble());
        }
    } ear;
    bob.client.EventReceived.Add(&ear, &decltype(ear)::Hear);
    line.delay = 0.1;
    line.jitter = 0.03;
    line.loss = 0.15;
    for (int i = 0; i < 10'000; ++i) {  // 200 s
        ann.client.RaiseEvent(1, world.RealTime());
        rooms.Run(0.02);
    }
    // The longest delay says something only if he stayed in the room and heard events to the end.
    ASSERT_TRUE(bob.client.IsInRoom()) << bob.told.back();
    EXPECT_LT(ear.longestDelay, 4)
        << "retransmissions that back off hold up all later packets for eight seconds";
}

}  // namespace
}  // namespace engine
