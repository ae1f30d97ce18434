/*
 * Sends broken, oversized and excessive messages to server and client, and checks that they
 * survive, stay within bounds of memory and drop only the sender. For the random tests, valid
 * messages are written one after another into a packet and then a few bytes are changed, so that
 * many get past the first checks to the code behind. The server is tested over a link in memory,
 * and for the client the test itself plays the server. The generator has a fixed seed, so each run
 * draws the same numbers.
 */
#include <gmock/gmock.h>
#include <sys/resource.h>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/rooms/Encoding.h"
#include "engine/rooms/tests/User.h"
#include "engine/scene/World.h"

// Malformed and abusive messages.

namespace engine {
namespace {

using protocol::Bytes;
using protocol::ToClient;
using protocol::ToServer;

const std::vector<std::byte> kTable =
    EncodeValue(Value::Table({{"id", 101}, {"data", Value::List({1, "x", 2.5f})}}));
const std::vector<std::byte> kList = EncodeValue(Value::List({1, "x", Vector3{1, 2, 3}}));

/// Changes some bytes, or where it ends.
void Damage(std::vector<std::byte>& packet, Random& random) {
    // The draw is -3 to 3, so four packets in seven get no changed bytes and the rest one to
    // three. Such a byte is either random or one of the values at which lengths and signs tend to
    // break.
    for (int i = random.Int(-3, 4); i > 0 && !packet.empty(); --i) {
        std::byte& hit = packet[static_cast<std::size_t>(random.Int(0, static_cast<int>(packet.size())))];
        constexpr int kBoundaryValues[] = {0, 1, 2, 127, 128, 255};
        hit =
            static_cast<std::byte>(random.Int(0, 2) ? random.Int(0, 256) : kBoundaryValues[random.Int(0, 6)]);
    }
    // One packet in ten is also cut to a random length, from nothing to its full size; it is never
    // made longer.
    if (random.Int(0, 10) == 0)
        packet.resize(static_cast<std::size_t>(random.Int(0, static_cast<int>(packet.size()) + 1)));
}

// Writes one to four messages, each picked at random from those given, into one packet and damages
// it.
template <class Language, class... Messages>
std::vector<std::byte> SomeOf(Random& random, const Messages&... messages) {
    ByteWriter out;
    for (int count = random.Int(1, 5); count > 0; --count) {
        int place = random.Int(0, sizeof...(Messages));
        // The place counts down along the messages, and the one that meets 0 is written and ends
        // the chain. With 2, the first two fail the test, the third is written and the rest are
        // skipped.
        static_cast<void>(((place-- == 0 && (Language::Write(out, messages), true)) || ...));
    }
    Damage(out.bytes, random);
    return std::move(out.bytes);
}

// Linux gives this in kilobytes. It is the peak of the whole process and doesn't fall again, so
// the fixture compares it with the value from before the test.
long PeakMegabytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
}

struct Damaged : testing::Test {
    Damaged() { SetLogToConsole(false); }
    // The limit of 100 megabytes holds for each test here. The console log, which is off during
    // the test, is restored for those that follow.
    ~Damaged() override {
        SetLogToConsole(true);
        EXPECT_LT(PeakMegabytes() - before, 100);
    }
    Random random{11};
    const long before = PeakMegabytes();
};

TEST_F(Damaged, MessagesDontHarmTheServer) {
    int survived = 0;
    for (int visit = 0; visit < 3000; ++visit) {
        auto [end, client] = ConnectInMemory();
        RoomServer server(std::move(end), [](auto&, auto&, auto answer) { answer(true); });
        ByteWriter login;
        // Login and room go out undamaged, so that the four packets after them meet a player who
        // is in a room, where most messages have an effect.
        ToServer::Write(login, protocol::Login{protocol::kVersion, "a", "1", "Ann", "t"});
        ToServer::Write(login, protocol::CreateRoom{"field", 10, true, true, 0, kTable, {"id"}});
        client->Send(0, login.bytes, Transport::Channel::Reliable);
        for (int step = 1; step < 5; ++step) {
            client->Send(
                0,
                SomeOf<ToServer>(
                    random, protocol::TimeRequest{1}, protocol::EnterLobby(),
                    protocol::CreateRoom{"field", 10, true, true, 0, kTable, {"id"}},
                    protocol::JoinRoom{"field"}, protocol::ChangeTable{protocol::Table::Room, kTable},
                    protocol::ChangeTable{protocol::Table::Options, kTable},
                    protocol::RaiseEvent{2, Receivers::All, EventCache::Keep, {1, 2}, kTable},
                    protocol::RaiseEvent{2, Receivers::All, EventCache::RemoveMatching, {}, kTable},
                    protocol::CallView{100, true, 1, "Respawn", kList}, protocol::ViewState{100, 1, kList},
                    protocol::DestroyView{100}, protocol::SetMaster{1}, protocol::CloseConnection{1}),
                Transport::Channel::Reliable);
            server.Step(step);
        }
        // Adds 1 if the connection outlived its damaged packets and 0 if it was dropped.
        survived += server.PlayerCount();
    }
    // The two bounds check the test itself: with too few survivors the deeper code is hardly
    // reached, with too many the damage hardly matters.
    EXPECT_GT(survived, 300) << "most damage was found at the first byte";
    EXPECT_LT(survived, 2700);
}

TEST_F(Damaged, ShortMessagesCauseNoAmplification) {
    auto [end, client] = ConnectInMemory();
    RoomServer server(std::move(end), [](auto&, auto&, auto answer) { answer(true); });
    ByteWriter out;
    ToServer::Write(out, protocol::Login{protocol::kVersion, "a", "1", "Ann", "t"});
    // A hundred tiny requests, each of which could be answered with a whole list of rooms; only
    // one list may come back.
    for (int i = 0; i < 100; ++i)
        ToServer::Write(out, protocol::EnterLobby());
    const auto properties = EncodeValue(Value::Table({{"id", std::string(30'000, 'x')}}));
    // The last field names one key 20'000 times. Copying its 30'000 letters for each would take
    // 600 megabytes, well over the fixture's limit.
    ToServer::Write(out, protocol::CreateRoom{"field", 10, true, true, 0, properties,
                                              std::vector<protocol::Text>(20'000, "id")});
    client->Send(0, out.bytes, Transport::Channel::Reliable);
    server.Step(1);
    server.Step(2);

    int lists = 0;
    for (Transport::Event event; client->Poll(event);) {
        ToClient::Read(event.packet,
                       [&]<class M>(const M&) { lists += std::is_same_v<M, protocol::RoomList>; });
    }
    EXPECT_EQ(server.PlayerCount(), 1);
    EXPECT_EQ(lists, 1);
}

TEST_F(Damaged, MessagesDontHarmTheClient) {
    World world;
    SetTransportTime(0);
    const std::unique_ptr<Transport> server = ListenUdp("127.0.0.1", 0);
    TestRooms rooms;
    User ann(rooms, "1");
    // The client is pointed at a bare transport, which knows no protocol; the answers come from
    // the loop below.
    ann.client.Regions().enabled[0]->port = server->Port();
    const protocol::Player players[] = {{1, "1", "Ann", kTable}, {2, "2", "Bob", kTable}};

    int connected = 0, peer = 0;
    for (int tick = 0; tick < 4000; ++tick) {
        // Damage may end the connection at any tick, so the client must be able to start again
        // from there.
        if (ann.client.State() == RoomState::Disconnected) ann.client.Connect();
        rooms.Run(0.02);
        Transport::Event event;
        while (server->Poll(event)) {
            // What the client sends is not read. Welcome and room follow the opening at once,
            // whatever the login said.
            if (event.kind != Transport::Event::Opened) continue;
            ++connected;
            peer = event.peer;
            ByteWriter welcome;
            ToClient::Write(welcome, protocol::Welcome{1});
            // Bob is in the room so that messages about player 2 have someone to concern.
            ToClient::Write(welcome, protocol::JoinedRoom{
                                         true, "field", 10, 1, 1, kTable, kTable, {players[0], players[1]}});
            server->Send(peer, welcome.bytes, Transport::Channel::Reliable);
        }
        // Damaged packets start only once the undamaged welcome has brought the client into the
        // room.
        if (ann.client.IsInRoom()) {
            server->Send(peer,
                         SomeOf<ToClient>(
                             random, protocol::TimeResponse{1, 2},
                             protocol::RoomList{{{"field", false, true, 1, 10, kTable}}},
                             protocol::JoinRefused{JoinError::RoomFull}, protocol::PlayerEntered{players[1]},
                             protocol::PlayerLeft{2, 1}, protocol::MasterChanged{2},
                             protocol::TableChanged{protocol::Table::Room, 1, kTable},
                             protocol::TableChanged{protocol::Table::Player, 2, kTable},
                             protocol::Event{2, 1, kTable}, protocol::ViewCalled{100, 1, 1, "Respawn", kList},
                             protocol::ViewState{100, 1, kList}, protocol::DestroyView{100}),
                         Transport::Channel::Reliable);
        }
        server->Flush();
        // Thrown away, so that the collected texts don't grow over 4000 ticks.
        ann.Take();
    }
    // So many connections mean that damage was often noticed and that the client came back each
    // time.
    EXPECT_GT(connected, 50);
}

TEST_F(Damaged, MessagesOrTooManyEndOnlyTheirSendersConnection) {
    World world;
    TestRooms rooms;
    User ann(rooms, "1");
    ASSERT_TRUE(ann.Enter());
    // The letters alone reach the limit, so what the encoding adds takes the content beyond it.
    const std::vector<std::byte> longText = EncodeValue(std::string(protocol::kMaxContent, 'x'));
    const std::vector<std::byte> fullText = EncodeValue(std::string(30'000, 'x'));
    const std::string longName(protocol::kMaxText + 1, 'x');
    // Each case is tried on a new connection. The last two send messages that are allowed singly,
    // but sixteen seconds' worth of them at once.
    const struct {
        const char* what;
        std::function<void(ByteWriter&)> write;
        int times = 1;
    } cases[] = {
        {"a long event",
         [&](ByteWriter& out) {
             ToServer::Write(out, protocol::RaiseEvent{1, {}, {}, {}, longText});
         }},
        {"a long name",
         [&](ByteWriter& out) {
             ToServer::Write(out, protocol::CreateRoom{longName, 1, true, true, 0, kTable, {}});
         }},
        {"an unknown message", [](ByteWriter& out) { out.Add(std::uint8_t{200}); }},
        {"a second login",
         [](ByteWriter& out) {
             ToServer::Write(out, protocol::Login{protocol::kVersion, "test/", "2", "", ""});
         }},
        {"too many messages", [](ByteWriter& out) { ToServer::Write(out, protocol::TimeRequest{1}); },
         protocol::kMessagesPerSecond * 16},
        {"too many bytes",
         [&](ByteWriter& out) {
             ToServer::Write(out, protocol::RaiseEvent{1, {}, {}, {}, fullText});
         },
         protocol::kBytesPerSecond * 16 / 30'000},
    };
    for (const auto& [what, write, times] : cases) {
        const std::unique_ptr<Transport> client = ConnectUdp("127.0.0.1", rooms.server.Port(), 0);
        ByteWriter out;
        ToServer::Write(out, protocol::Login{protocol::kVersion, "test/", "2", "Bob", "token of 2"});
        bool isDropped = false;
        for (int step = 0; step < 100 && !isDropped; ++step) {
            Transport::Event event;
            while (client->Poll(event)) {
                // Only this cause counts, so a connection that ends for another reason, such as a
                // timeout, doesn't pass for a drop.
                isDropped |= event.kind == Transport::Event::Closed &&
                             event.reason == static_cast<int>(DisconnectCause::BadMessages);
                if (event.kind != Transport::Event::Opened) continue;
                // At first the buffer still holds the login, which must arrive before the
                // offending messages; after that it is reused for them.
                client->Send(0, out.bytes, Transport::Channel::Reliable);
                for (int sent = 0; sent < times;) {
                    out.bytes.clear();
                    // Bundles messages until a packet has 50'000 bytes. Of the events with 30'000
                    // letters two fit, as the first leaves it below that mark and the second takes
                    // it past.
                    for (; sent < times && out.bytes.size() < 50'000; ++sent)
                        write(out);
                    client->Send(0, out.bytes, Transport::Channel::Reliable);
                }
            }
            rooms.Run(0.02);
        }
        EXPECT_TRUE(isDropped) << what;
    }
    // She is on the same server throughout and must not suffer from what the others sent.
    EXPECT_TRUE(ann.client.IsInRoom());
}

}  // namespace
}  // namespace engine
