/*
 * Measures the processor time and memory of a room server while 1000 simulated players talk to it
 * over UDP on the loopback. The server runs in a forked child whose use is read from /proc, and
 * this process plays the clients in ticks of 50 ms. In a tick each player takes his incoming
 * packets, a callback writes new messages into his two buffers, and these are sent. Connecting,
 * creating the rooms and joining them must come in that order before play is measured.
 */
#include <benchmark/benchmark.h>
#include <chrono>
#include <csignal>
#include <fstream>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "engine/base/Format.h"
#include "engine/rooms/Encoding.h"
#include "engine/rooms/RoomServer.h"

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;
double Now() {
    return std::chrono::duration<double>(Clock::now().time_since_epoch()).count();
}

/// A server in a process of its own, so that what it uses can be told from what its clients use.
class ServerProcess {
public:
    // The socket is opened before the fork, so the parent knows the port that was chosen for 0 and
    // the child inherits the socket. Only the parent returns from here; the child stays in the
    // loop below.
    ServerProcess() {
        auto transport = ListenUdp("127.0.0.1", 0);
        port = transport->Port();
        id = fork();
        if (id != 0) return;
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        RoomServer server(std::move(transport), [](auto&, auto&, auto answer) { answer(true); });
        // A step that overruns moves the schedule to the present, so missed steps are dropped.
        // After one of 70 ms a single step follows at once, not three.
        for (auto next = Clock::now();; next = std::max(next + std::chrono::milliseconds(20), Clock::now())) {
            std::this_thread::sleep_until(next);
            server.Step(Now());
        }
    }
    ~ServerProcess() {
        kill(id, SIGKILL);
        waitpid(id, nullptr, 0);
    }
    int Port() const { return port; }
    // Words 14 and 15 are user and system time in clock ticks: at 100 ticks a second, 150 and 50
    // give 2 seconds.
    double ProcessorSeconds() const {
        std::ifstream file(Format("/proc/{0}/stat", id));
        std::string word;
        double ticks = 0;
        for (int i = 1; i <= 15 && file >> word; ++i) {
            if (i >= 14) ticks += std::stod(word);
        }
        return ticks / static_cast<double>(sysconf(_SC_CLK_TCK));
    }
    // The peak of the process so far, not its present use. The file has it in kilobytes, so 20480
    // gives 20; without such a line the result is 0.
    double Megabytes() const {
        std::ifstream file(Format("/proc/{0}/status", id));
        for (std::string line; std::getline(file, line);) {
            if (line.starts_with("VmHWM:")) return std::stod(line.substr(6)) / 1024;
        }
        return 0;
    }

private:
    int port = 0;
    pid_t id = 0;
};

struct Player {
    std::unique_ptr<Transport> transport;
    std::string user, room;
    bool isCreator = false;
    int number = 0;
    ByteWriter ordered, states;

    // The login waits in the buffer until Send in the same tick. The player's number stays 0 until
    // he is in a room, which the benchmark uses to tell who got in.
    void TakeMessages(long& received) {
        Transport::Event event;
        while (transport->Poll(event)) {
            if (event.kind == Transport::Event::Closed) throw Error("the server dropped a player");
            if (event.kind == Transport::Event::Opened) {
                protocol::ToServer::Write(ordered, protocol::Login{protocol::kVersion, "a", user, user, "t"});
                continue;
            }
            protocol::ToClient::Read(event.packet, [&]<class M>(const M& message) {
                ++received;
                if constexpr (std::is_same_v<M, protocol::JoinedRoom>) number = message.number;
            });
        }
    }
    void Enter() {
        static const std::vector<std::byte> kNothing = EncodeValue(Value::Table());
        if (isCreator)
            protocol::ToServer::Write(ordered, protocol::CreateRoom{room, 10, true, true, 0, kNothing, {}});
        else
            protocol::ToServer::Write(ordered, protocol::JoinRoom{room});
    }
    void Send() {
        if (!ordered.bytes.empty()) transport->Send(0, ordered.bytes, Transport::Channel::Reliable);
        if (!states.bytes.empty()) transport->Send(0, states.bytes, Transport::Channel::Unreliable);
        ordered.bytes.clear();
        states.bytes.clear();
        transport->Flush();
    }
};

// Each of 1000 players in 100 rooms sends 20 states and 5 events a second to the nine others.
void ServerWith100RoomsOfTenPlayers(benchmark::State& state) {
    rlimit files;  // each player has a socket
    getrlimit(RLIMIT_NOFILE, &files);
    // A process may raise its soft limit up to the hard one without privileges.
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);

    const ServerProcess server;
    std::vector<Player> players(1000);
    long received = 0;
    // Returns the time it really took. Ends of ticks are reckoned from the start, so errors of
    // sleeping don't add up, and late ticks follow without a pause until they have caught up.
    const auto run = [&](double seconds, const std::function<void(Player&, int tick)>& act) {
        const double start = Now();
        for (int tick = 0; tick * 0.05 < seconds; ++tick) {
            for (Player& player : players) {
                player.TakeMessages(received);
                act(player, tick);
                player.Send();
            }
            const double wait = start + (tick + 1) * 0.05 - Now();
            if (wait > 0) std::this_thread::sleep_for(std::chrono::duration<double>(wait));
        }
        return Now() - start;
    };
    for (int i = 0; i < 1000; ++i) {
        players[i].transport = ConnectUdp("127.0.0.1", server.Port(), 0);
        players[i].user = Format("{0}", i);
        players[i].room = Format("room {0}", i / 10);
        players[i].isCreator = i % 10 == 0;
    }
    // The creators get half a second before the others ask, because joining a room that doesn't
    // exist yet would be refused.
    run(1.5, [](Player&, int) {});
    run(0.5, [](Player& player, int tick) { tick == 0 && player.isCreator ? player.Enter() : void(); });
    run(1.5, [](Player& player, int tick) { tick == 0 && !player.isCreator ? player.Enter() : void(); });
    if (std::ranges::count(players, 0, &Player::number) > 0) return state.SkipWithError("not all got in");

    const std::vector<std::byte> pose =
        EncodeValue(Value::List({Vector3{1, 2, 3}, Quaternion(), Vector3{4, 5, 6}, true, 90.0f}));
    const std::vector<std::byte> hit = EncodeValue(Value::List({1001, 250, 1002, 1, 3, Vector3{1, 2, 3}}));
    const auto play = [&](Player& player, int tick) {
        protocol::ToServer::Write(player.states, protocol::ViewState{player.number * 1000 + 1, 100, pose});
        // One tick in four makes 5 events a second out of 20 ticks; the player's number staggers
        // them within a room.
        if (tick % 4 == player.number % 4)
            protocol::ToServer::Write(player.ordered,
                                      protocol::RaiseEvent{1, Receivers::Others, EventCache::None, {}, hit});
    };
    run(1, play);
    for (auto _ : state) {
        const double before = server.ProcessorSeconds();
        received = 0;
        // Divided by the real time: 4 processor seconds in 10 are 0.4. If all messages reached
        // nine others, 1000 × 25 × 9 would make 225 thousand a second.
        const double seconds = run(10, play);
        state.counters["processors"] = (server.ProcessorSeconds() - before) / seconds;
        state.counters["processors goal"] = 0.4;
        state.counters["thousand messages a second"] = static_cast<double>(received) / 1000 / seconds;
        state.counters["megabytes"] = server.Megabytes();
        state.counters["megabytes goal"] = 20;
    }
}
BENCHMARK(ServerWith100RoomsOfTenPlayers)->Unit(benchmark::kSecond)->Iterations(1)->UseRealTime();

}  // namespace
}  // namespace engine
