#include <gmock/gmock.h>

#include "engine/base/Random.h"
#include "engine/rooms/tests/User.h"
#include "engine/scene/World.h"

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
            heard.clear();
            client.Connect();
        } else if (!client.IsInRoom()) {
            if (!client.JoinRoom("field")) return;
            raised = 0;
        } else {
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

std::string Truth(const RoomClient& client) {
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

TEST(BadNetwork, LeavesFivePlayersWithOneTruth) {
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
        if (keeper.client.IsMaster() && present.size() > 3) keeper.client.SetMaster(present.back()->number);
        rooms.Run(0.1);
    }
    EXPECT_GE(killed, 3);
    EXPECT_GE(left, 5);
    for (const auto& player : players)
        player->line.loss = 0.05;
    for (int tick = 0; tick < 200; ++tick) {  // who was cut off last only finds that out now
        for (const auto& player : players) {
            if (!player->user.client.IsInRoom()) player->Play(random);
        }
        rooms.Run(0.1);
    }
    const std::string truth = Truth(keeper.client);
    EXPECT_EQ(keeper.client.CurrentRoom()->players.size(), 6u) << truth;
    for (const auto& player : players)
        EXPECT_EQ(Truth(player->user.client), truth);
}

}  // namespace
}  // namespace engine
