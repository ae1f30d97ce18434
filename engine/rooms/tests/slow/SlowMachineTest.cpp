#include <gtest/gtest.h>
#include <thread>
#include <vector>

#include "engine/rooms/Transport.h"

using namespace engine;
using namespace std::chrono_literals;

namespace {

// By the real clock, since only then a client keeps its connection between two frames. The clients'
// frames are spread over the second, because only at some phases one would seem silent.
TEST(SlowMachine, KeepsItsConnectionAtOneFrameASecond) {
    constexpr int kClients = 20, kTicks = 16 * kClients;
    SetTransportTime(-1);
    const std::unique_ptr<Transport> server = ListenUdp("127.0.0.1", 0);
    std::vector<std::unique_ptr<Transport>> clients;
    for (int i = 0; i < kClients; ++i)
        clients.push_back(ConnectUdp("127.0.0.1", server->Port(), 60));
    int opened = 0, closed = 0;
    const auto poll = [&](Transport& end) {
        for (Transport::Event event; end.Poll(event);)
            ++(event.kind == Transport::Event::Opened ? opened : closed);
    };
    for (int tick = 0; tick < kTicks; ++tick) {
        poll(*server);
        poll(*clients[tick % kClients]);
        std::this_thread::sleep_for(52ms);
    }
    EXPECT_EQ(opened, 2 * kClients);
    EXPECT_EQ(closed, 0);
}

}  // namespace
