// One sender must not slow down the rooms of others.
#include <arpa/inet.h>
#include <deque>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <unistd.h>

#include "engine/base/Log.h"
#include "engine/rooms/Encoding.h"
#include "engine/rooms/RoomServer.h"
#include "engine/rooms/TestLine.h"

namespace engine {
namespace {

using protocol::ToServer;

TEST(Flood, InvalidDatagramsDontDelayValidOnes) {
    SetTransportTime(1);
    const auto server = ListenUdp("127.0.0.1", 0);
    const auto client = ConnectUdp("127.0.0.1", server->Port(), 0);
    Transport::Event event;
    // Both ends need polling for the connection to come about. This gives up after about two
    // seconds.
    for (int i = 0; i < 2000 && !server->Poll(event); ++i) {
        client->Poll(event);
        usleep(1000);
    }
    ASSERT_EQ(event.kind, Transport::Event::Opened);

    const int attacker = socket(AF_INET, SOCK_DGRAM, 0);
    const sockaddr_in address{
        AF_INET, htons(static_cast<std::uint16_t>(server->Port())), {htonl(INADDR_LOOPBACK)}, {}};
    const std::string junk(5000, 'x');
    // 120 datagrams, half of them empty, are sent before the client's message, so they are ahead
    // of it when the server polls.
    for (int i = 0; i < 30; ++i) {
        for (const std::size_t size : {0, 0, 20, 5000})
            sendto(attacker, junk.data(), size, 0, reinterpret_cast<const sockaddr*>(&address),
                   sizeof(address));
    }
    close(attacker);
    client->Send(0, EncodeValue("hello"), Transport::Channel::Reliable);
    client->Flush();

    // Counts the polls up to the first event. If an invalid datagram ended a poll, the 120 of them
    // would cost about 120 steps of 20 ms; fewer than 10 are allowed.
    int steps = 1;
    for (; steps < 200 && !server->Poll(event); ++steps)
        usleep(20'000);
    EXPECT_EQ(event.kind, Transport::Event::Received);
    EXPECT_LT(steps, 10) << "each invalid datagram took a step of its own";
}

TEST(Flood, RemovalsFromALargeCacheAreCheapAndLimited) {
    auto [end, client] = ConnectInMemory();
    // Logins are approved at once within the callback, so the player is in after a single step.
    RoomServer server(std::move(end), [](auto&, auto&, auto callback) { callback(true); });
    // Packs all copies of a message into one packet and lets the server work through it in one
    // step. The message may refer to a temporary filter, as it is written out before this returns.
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
    // Fills the cache first, so that the removals have something to search through.
    send(8000, protocol::RaiseEvent{2, Receivers::Others, EventCache::Keep, {}, empty});

    Value large = Value::Table();
    // None of the 8000 cached events has these members. Comparing every member with every event
    // would take 8 * 8000 * 3000 = 192 million steps.
    for (int i = 0; i < 3000; ++i)
        large.Set(std::to_string(i), true);
    // Processor time rather than elapsed time, so that other programs on the machine hardly affect
    // the limit of half a second.
    const std::clock_t start = std::clock();
    send(8, removal(EncodeValue(large)));
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC / 2);
    // Eight removals are within what a player may do; the 5000 that follow in one packet cost him
    // his connection.
    ASSERT_EQ(server.PlayerCount(), 1);

    SetLogToConsole(false);
    send(5000, removal(EncodeValue(Value::Table({{"id", 1}}))));
    // The setting would otherwise stay in force for the tests after this one.
    SetLogToConsole(true);
    EXPECT_EQ(server.PlayerCount(), 0);
}

struct Server {
    Server() { SetTransportTime(1); }
    /// Everybody gets so many turns; returns what has happened at the server.
    std::vector<Transport::Event> Run(std::span<const std::unique_ptr<Transport>> clients, int turns = 3) {
        std::vector<Transport::Event> events;
        for (int i = 0; i < turns; ++i) {
            SetTransportTime(time += 0.02);
            Transport::Event event;
            // Clients come before the server, so that what they flush can be seen by the server
            // within the same turn.
            for (const auto& client : clients) {
                while (client->Poll(event))
                    closedAtClients += event.kind == Transport::Event::Closed;
                client->Flush();
            }
            while (end->Poll(event))
                events.push_back(event);
            end->Flush();
        }
        return events;
    }
    double time = 1;
    int closedAtClients = 0;
    const std::unique_ptr<Transport> end = ListenUdp("127.0.0.1", 0);
};

TEST(Flood, ConnectionsThatNeverLogInMakeRoomForOthers) {
    rlimit files;  // each has a socket
    getrlimit(RLIMIT_NOFILE, &files);
    // Raises the soft limit to the hard one, since more than 2500 sockets are open at once. It
    // stays raised for the rest of the process.
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
    Server server;
    std::vector<std::unique_ptr<Transport>> friends, strangers;
    friends.push_back(ConnectUdp("127.0.0.1", server.end->Port(), 0));
    // Admits the first friend, which is what sets him apart from the strangers, who are never
    // admitted.
    for (const Transport::Event& event : server.Run(friends))
        server.end->Admit(event.peer);
    for (int i = 0; i < 2500; ++i) {
        strangers.push_back(ConnectUdp("127.0.0.1", server.end->Port(), 0));
        // A batch of 100 gets three turns to connect and is not polled again. The 25 batches take
        // 1.5 seconds of the transport's clock, too.
        if (i % 100 == 99) server.Run(std::span(strangers).last(100));
    }
    friends.push_back(ConnectUdp("127.0.0.1", server.end->Port(), 0));
    bool hasOpened = false;
    for (const Transport::Event& event : server.Run(friends))
        hasOpened |= event.kind == Transport::Event::Opened;
    EXPECT_TRUE(hasOpened);
    // The count also includes the strangers during the turns of their own batch.
    EXPECT_EQ(server.closedAtClients, 0) << "who was admitted stays";
}

TEST(Flood, ManyLoginsHoldUpOnlyThoseOfTheirAddress) {
    /// Connections of several machines.
    struct Network : Transport {
        bool Poll(Event& event) override {
            if (arrived.empty()) return false;
            std::tie(event.kind, event.peer) = arrived.front();
            event.packet = packet;
            arrived.pop_front();
            return true;
        }
        void Send(int, std::span<const std::byte>, Channel) override {}
        void Flush() override {}
        void Close(int, int) override {}
        // Peers 0 to 999 share one address; peer 1000 comes from another.
        std::uint32_t Address(int peer) const override { return peer < 1000 ? 1 : 2; }
        void LogIn(int peer) {
            arrived.emplace_back(Event::Opened, peer);
            arrived.emplace_back(Event::Received, peer);
        }
        std::deque<std::pair<Event::Kind, int>> arrived;
        std::vector<std::byte> packet;
    };
    auto network = std::make_unique<Network>();
    // Stays valid after the move below, because only the pointer changes hands and not the object.
    Network& line = *network;
    ByteWriter out;
    ToServer::Write(out, protocol::Login{protocol::kVersion, "a", "1", "Ann", "t"});
    line.packet = out.bytes;
    std::vector<std::function<void(bool)>> checks;
    RoomServer server(std::move(network),
                      [&](auto&, auto&, auto callback) { checks.push_back(std::move(callback)); });
    for (int peer = 0; peer < 1000; ++peer)
        line.LogIn(peer);
    server.Step(1);
    const std::size_t running = checks.size();
    EXPECT_LT(running, 20u) << "the game server and its answers would be busy with them for long";
    line.LogIn(1000);
    server.Step(2);
    EXPECT_EQ(checks.size(), running + 1) << "a newcomer doesn't wait";
    // Refusing the running checks lets the next step start some of those that waited, which fill
    // the list again. The loop ends when a step starts none. The exchange empties the list first,
    // so that a callback may add to it during the iteration.
    while (!checks.empty()) {
        for (const auto& answer : std::exchange(checks, {}))
            answer(false);
        server.Step(3);
    }
    server.Step(4);
    EXPECT_EQ(server.PlayerCount(), 0);
}

TEST(Flood, WhoDoesntTakeWhatWaitsForHimIsDropped) {
    Server server;
    const std::unique_ptr<Transport> clients[] = {ConnectUdp("127.0.0.1", server.end->Port(), 0),
                                                  ConnectUdp("127.0.0.1", server.end->Port(), 0)};
    ASSERT_EQ(server.Run(clients).size(), 2u);
    const std::vector<std::byte> packet(100'000);
    std::vector<Transport::Event> events;
    // Both get the same 100,000 bytes a round, but only the first client is polled. What waits for
    // the second grows up to 3 MB, by which time he has to be dropped.
    for (int i = 0; i < 30 && events.empty(); ++i) {
        for (const int peer : {0, 1})
            server.end->Send(peer, packet, Transport::Channel::Reliable);
        events = server.Run(std::span(clients).first(1), 5);
    }
    // A single event means that the client who kept reading was left alone.
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].kind, Transport::Event::Closed);
    EXPECT_EQ(events[0].peer, 1);
}

TEST(Flood, AForgedDatagramEndsNoConnection) {
    Server server;
    TestLine line(server.end->Port());
    const std::unique_ptr<Transport> clients[] = {ConnectUdp("127.0.0.1", line.Port(), 0)};
    // Twenty turns in which the line passes on what it holds before client and server are polled.
    // Returns the number of events at the server.
    const auto run = [&] {
        std::size_t events = 0;
        for (int i = 0; i < 20; ++i) {
            line.Forward(server.time);
            events += server.Run(clients, 1).size();
        }
        return events;
    };
    ASSERT_EQ(run(), 1u);
    // The library's message that a peer leaves, to the first peer, in each of its sessions; with and without a checksum.
    for (const std::size_t checksumSize : {0, 4}) {
        for (int session = 0; session < 4; ++session) {
            // Two bytes of header, four for the checksum if there is one, then eight for the
            // message.
            std::vector<std::byte> datagram(2 + checksumSize + 8);
            // Gives 0x00, 0x10, 0x20 and 0x30, so one of the four matches the session that is
            // really in use.
            datagram[0] = static_cast<std::byte>(session << 4);
            datagram[2 + checksumSize] = std::byte{0x40 | 4};
            datagram[3 + checksumSize] = std::byte{0xFF};
            line.Forge(datagram);
        }
    }
    // The connection has to outlast these datagrams without the server reporting its end.
    EXPECT_EQ(run(), 0u);
}

}  // namespace
}  // namespace engine
