// One sender must not slow down the rooms of others.
#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include "engine/base/Log.h"
#include "engine/rooms/Encoding.h"
#include "engine/rooms/RoomServer.h"

namespace engine {
namespace {

using protocol::ToServer;

TEST(Flood, InvalidDatagramsDontDelayValidOnes) {
    SetTransportTime(1);
    const auto server = ListenUdp("127.0.0.1", 0);
    const auto client = ConnectUdp("127.0.0.1", server->Port(), 0);
    Transport::Event event;
    for (int i = 0; i < 2000 && !server->Poll(event); ++i) {
        client->Poll(event);
        usleep(1000);
    }
    ASSERT_EQ(event.kind, Transport::Event::Opened);

    const int attacker = socket(AF_INET, SOCK_DGRAM, 0);
    const sockaddr_in address{
        AF_INET, htons(static_cast<std::uint16_t>(server->Port())), {htonl(INADDR_LOOPBACK)}, {}};
    const std::string junk(5000, 'x');
    for (int i = 0; i < 30; ++i) {
        for (const std::size_t size : {0, 0, 20, 5000})
            sendto(attacker, junk.data(), size, 0, reinterpret_cast<const sockaddr*>(&address),
                   sizeof(address));
    }
    close(attacker);
    client->Send(0, EncodeValue("hello"), Transport::Channel::Reliable);
    client->Flush();

    int steps = 1;
    for (; steps < 200 && !server->Poll(event); ++steps)
        usleep(20'000);
    EXPECT_EQ(event.kind, Transport::Event::Received);
    EXPECT_LT(steps, 10) << "each invalid datagram took a step of its own";
}

TEST(Flood, RemovalsFromALargeCacheAreCheapAndLimited) {
    auto [end, client] = ConnectInMemory();
    RoomServer server(std::move(end), [](auto&, auto&, auto callback) { callback(true); });
    const auto send = [&, &client = client](int count, const auto& message) {
        ByteWriter out;
        for (int i = 0; i < count; ++i)
            ToServer::Write(out, message);
        client->Send(0, out.bytes, Transport::Channel::Reliable);
        server.Step(1);
    };
    const auto removal = [](const std::vector<std::byte>& filter) {
        return protocol::RaiseEvent{2, Receivers::Others, EventCache::RemoveMatching, {}, filter};
    };
    const auto empty = EncodeValue(Value::Table());
    send(1, protocol::Login{protocol::kVersion, "a", "1", "Ann", "t"});
    send(1, protocol::CreateRoom{"field", 10, true, true, 0, empty, {}});
    send(8000, protocol::RaiseEvent{2, Receivers::Others, EventCache::Keep, {}, empty});

    Value large = Value::Table();
    for (int i = 0; i < 3000; ++i)
        large.Set(std::to_string(i), true);
    const std::clock_t start = std::clock();
    send(8, removal(EncodeValue(large)));
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC / 2);
    ASSERT_EQ(server.PlayerCount(), 1);

    SetLogToConsole(false);
    send(5000, removal(EncodeValue(Value::Table({{"id", 1}}))));
    SetLogToConsole(true);
    EXPECT_EQ(server.PlayerCount(), 0);
}

}  // namespace
}  // namespace engine
