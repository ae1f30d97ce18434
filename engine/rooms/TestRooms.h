// A room service in the test's own program and on the test's own clock.
//
//     World world;
//     TestRooms rooms;
//     RoomClient client;
//     rooms.Prepare(client, "1001");
//     client.Connect();
//     rooms.RunUntil([&] { return client.IsConnectedAndReady(); });
#pragma once

#include <functional>
#include <string>

#include "engine/rooms/RoomServer.h"
#include "engine/rooms/TestLine.h"

namespace engine {

class RoomClient;

/// Needs a World, which it steps. Everybody's token is "token of " and the user's id.
class TestRooms {
public:
    TestRooms();

    RoomServer server;
    /// Between the clients and the server; good at first.
    TestLine line;

    /// Lets a client log in as that user over `line`, or over a line of his own.
    void Prepare(RoomClient& client, const std::string& user, TestLine* own = nullptr);

    /// 50 frames a second.
    void Run(double seconds);
    /// False when it didn't become true within so many seconds.
    bool RunUntil(const std::function<bool()>& isTrue, double seconds = 10);

private:
    void Step();

    std::vector<TestLine*> ownLines;
    double time = 0;
};

}  // namespace engine
