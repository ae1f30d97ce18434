/*
 * Measures how many requests a running GameServer answers over real connections, and how long each
 * takes. A Fixture fills a temporary database with players, and AddClient gives some of them a
 * session and a connection. Its Run keeps one request of each client under way for a fixed time
 * and returns the latencies, which the benchmarks turn into counters beside their goals. All
 * clients share one thread, which waits for their sockets with poll.
 */
#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <deque>
#include <list>
#include <poll.h>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/system/Files.h"
#include "engine/system/Hash.h"
#include "servers/game/GameServer.h"
#include "servers/game/Requests.h"
#include "servers/game/Secret.h"
#include "servers/game/tests/RawConnection.h"
#include "servers/game/tests/RevisionOf.h"

namespace {

using Clock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

// Measure spreads the clients evenly: every 50th player, from 50 to 10,000, gets one.
constexpr int kPlayers = 10'000, kClients = 200;
constexpr Seconds kDuration(3);

/// Has one request on its way at any time.
struct Client {
    Client(int port, std::string token) : connection(port), token(std::move(token)) {}

    /// A save by a client that is up to date, or else a read of the whole profile.
    void Send(bool isSave) {
        // Revision "0" asks for everything; a save names the revision of the last response
        // instead. The signature below is a hash of the body, so the body must be finished first.
        const std::string body =
            engine::Format("data={0}&token={1}&revision={2}", data, token, isSave ? revision : "0");
        // Receive appends, so the end of the previous response would otherwise pass for the end of
        // this one.
        received.clear();
        sentAt = Clock::now();
        connection.Send(
            engine::Format("POST /player/save HTTP/1.1\r\nX-SIGNATURE: {0}\r\nContent-Length: {1}\r\n\r\n{2}",
                           engine::Sha512(body), static_cast<int>(body.size()), body));
    }
    /// Whether the response is complete; "status" is the last member of a successful one.
    bool Receive() {
        // A response may come in pieces, and false means only that this end hasn't been seen yet.
        // A refused request doesn't end this way, so Run sends nothing more for its client.
        received += connection.Receive();
        if (!received.ends_with("\"status\":1}")) return false;
        revision = RevisionOf(received);
        return true;
    }

    RawConnection connection;
    std::string token, data = "%7B%7D", received;
    std::string revision = "1";
    Clock::time_point sentAt;
};

struct Fixture {
    Fixture() {
        RawConnection::RaiseFileLimit();
        server.Run([](Call& call) {
            for (int i = 0; i < kPlayers; ++i)
                Player::Create(call);
        });
    }
    Client& AddClient(std::int64_t player) {
        const std::string token = NewSecret();
        server.Run([&](Call& call) {
            call.database.Run("INSERT INTO sessions (name, player, device, begun) VALUES (?, ?, '', ?)",
                              {HashSecret(token), player, call.now});
            // Overwritten with each client, so Measure copies it right after adding one.
            profile = engine::WriteJson(call.PlayerById(player).Profile()["data"]);
        });
        return clients.emplace_back(server.Port(), token);
    }

    /// Keeps all clients busy, and returns the sorted latencies in milliseconds.
    std::vector<double> Run(bool isSave) {
        // Both lists keep the same order: `sockets[i]` belongs to `clients[i]`.
        std::vector<pollfd> sockets;
        for (Client& client : clients) {
            sockets.push_back({client.connection.Socket(), POLLIN, 0});
            client.Send(isSave);
        }
        std::vector<double> latencies;
        for (const auto end = Clock::now() + kDuration; Clock::now() < end;) {
            // The timeout lets the loop notice the end of the measurement even when no response
            // arrives.
            poll(sockets.data(), sockets.size(), 100);
            for (std::size_t i = 0; i < clients.size(); ++i) {
                if (!sockets[i].revents || !clients[i].Receive()) continue;
                latencies.push_back(Seconds(Clock::now() - clients[i].sentAt).count() * 1000);
                // The next request leaves as soon as the last is answered, so the server's speed
                // sets the pace.
                clients[i].Send(isSave);
            }
        }
        std::ranges::sort(latencies);
        return latencies;
    }

    // Declared before the server, so that it exists before the database is opened and is removed
    // only after the server has gone.
    engine::TemporaryFolder folder;
    GameServer server{{.file = folder.Path() + "/players.db", .catalogue = CATALOGUE, .key = ""}};
    // A deque, since AddClient hands out references that must stay valid while more clients are
    // added.
    std::deque<Client> clients;
    std::string profile;
};

void Measure(benchmark::State& state, bool isSave, double requestsPerSecond) {
    Fixture fixture;
    for (int i = 1; i <= kClients; ++i) {
        Client& client = fixture.AddClient(i * (kPlayers / kClients));
        if (isSave) client.data = engine::UrlEncode(fixture.profile);
    }
    for (auto _ : state) {
        const std::vector<double> latencies = fixture.Run(isSave);
        // Without a latency, the division and the index below would fail.
        if (latencies.empty()) return state.SkipWithError("no request succeeded");
        // 15,000 responses in the 3 seconds make 5,000 a second, or 200 microseconds a request.
        state.counters["requests a second"] = static_cast<double>(latencies.size()) / kDuration.count();
        state.counters["microseconds a request"] =
            kDuration.count() * 1e6 / static_cast<double>(latencies.size());
        state.counters["microseconds a request goal"] = 1e6 / requestsPerSecond;
        // The latencies are sorted: of 200, the one at index 198 is taken. The index stays below
        // the size, even for a single latency.
        state.counters["p99 ms"] = latencies[latencies.size() * 99 / 100];
        if (!isSave) state.counters["p99 ms goal"] = 20;
    }
}

void SavesOf200Clients(benchmark::State& state) {
    Measure(state, true, 5000);
}
// One iteration already runs for the whole duration. Real time counts, because this thread spends
// much of it waiting in poll.
BENCHMARK(SavesOf200Clients)->Unit(benchmark::kSecond)->Iterations(1)->UseRealTime();

void ReadsOf200Clients(benchmark::State& state) {
    Measure(state, false, 20'000);
}
BENCHMARK(ReadsOf200Clients)->Unit(benchmark::kSecond)->Iterations(1)->UseRealTime();

void ReadsBeside500SilentConnections(benchmark::State& state) {
    Fixture fixture;
    std::list<RawConnection> silent;
    // The request line is never finished, so these connections stay open with nothing to answer.
    for (int i = 0; i < 500; ++i)
        silent.emplace_back(fixture.server.Port()).Send("POST /");
    Client& client = fixture.AddClient(1);
    client.Send(false);  // upon the first request the server makes its daily backup of all players
    while (!client.Receive()) {
    }
    for (auto _ : state) {
        const std::vector<double> latencies = fixture.Run(false);
        if (latencies.empty()) return state.SkipWithError("no request succeeded");
        // The slowest request counts here, since a single stall would hardly show in an average.
        state.counters["max ms"] = latencies.back();
        state.counters["max ms goal"] = 100;
    }
}
BENCHMARK(ReadsBeside500SilentConnections)->Unit(benchmark::kSecond)->Iterations(1)->UseRealTime();

}  // namespace
