/*
 * Runs a room server and the lines to it on a simulated clock, so tests needn't wait in real time.
 * Prepare points a client at the shared line or its own, and each Step moves everything on by one
 * frame.
 */
#include "engine/rooms/TestRooms.h"

#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

std::unique_ptr<Transport> ListenOnTestClock() {
    SetTransportTime(0);
    return ListenUdp("127.0.0.1", 0);
}

void CheckToken(const std::string& user, const std::string& token, const std::function<void(bool)>& answer) {
    answer(token == "token of " + user);
}

}  // namespace

TestRooms::TestRooms() : server(ListenOnTestClock(), CheckToken), line(server.Port()) {}

void TestRooms::Prepare(RoomClient& client, const std::string& user, TestLine* own) {
    client.settings.applicationId = "test";
    client.settings.userId = user;
    client.settings.nickName = "Player " + user;
    client.settings.token = "token of " + user;
    client.Regions().enabled = {
        std::make_shared<Region>(Region{"test", "127.0.0.1", own ? own->Port() : line.Port()})};
    // The pointer is kept, so the line must outlive later steps.
    if (own) ownLines.push_back(own);
}

void TestRooms::Step() {
    constexpr double kFrame = 0.02;
    time += kFrame;
    SetTransportTime(time);
    line.Forward(time);
    for (TestLine* own : ownLines)
        own->Forward(time);
    server.Step(time);
    World::Current().Step(kFrame);
}

void TestRooms::Run(double seconds) {
    // The millisecond absorbs rounding: Run(0.1) makes five steps of 0.02, not six.
    for (const double end = time + seconds - 0.001; time < end;)
        Step();
}

bool TestRooms::RunUntil(const std::function<bool()>& isTrue, double seconds) {
    // The condition is tested before the time, so coming true in the last step still counts.
    for (const double end = time + seconds; !isTrue(); Step()) {
        if (time >= end) return false;
    }
    return true;
}

}  // namespace engine
