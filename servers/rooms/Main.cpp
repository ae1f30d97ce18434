// The room service for play on this machine and at home.
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <fstream>
#include <thread>

#include "engine/base/Lockstep.h"
#include "engine/base/Log.h"
#include "engine/base/LogLine.h"
#include "engine/rooms/RoomServer.h"
#include "engine/system/Files.h"
#include "engine/system/LogFile.h"
#include "engine/system/Options.h"
#include "engine/system/RemoteControl.h"
#include "engine/system/Settings.h"
#include "servers/rooms/GameServerSessions.h"

namespace {

// Set by the signal handlers in main and read by the loop of RunInRealTime, which then returns, so
// that the program ends with 0.
std::atomic<bool> isStopped = false;

void RunInRealTime(engine::RoomServer& server, GameServerSessions& sessions) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds kStep(20);  // the longer, the less work for many players
    // Steps begin 20 ms apart while each takes less than that. After a longer one the next begins
    // at once and the lost steps aren't made up: if the step due at 100 ms ends at 150, the next
    // is due at max(120, 150) = 150 and the one after it at 170.
    for (auto next = Clock::now(); !isStopped; next = std::max(next + kStep, Clock::now())) {
        std::this_thread::sleep_until(next);
        try {
            // Polled before the step, so that the server already knows the answers that have come
            // when it steps.
            sessions.Poll();
            server.Step(std::chrono::duration<double>(Clock::now().time_since_epoch()).count());
        } catch (...) {  // a failed allocation, say
            // The loop goes on after an exception, so that one failed step doesn't close the rooms
            // of everybody.
            engine::LogCurrentException("serving the rooms");
        }
    }
}

/// Steps on the clock of the test that started it.
void RunUnderRemoteControl(engine::RoomServer& server, GameServerSessions& sessions) {
    const engine::Lockstep lockstep;
    engine::ServeCommands([&](const engine::MessageChannel::Message& command) -> std::string {
        // The test needs to ask, because with --port 0 the system chooses the port. Any other verb
        // is taken for a step, whose text is the time in seconds.
        if (command.verb == "port") return std::to_string(server.Port());
        const double time = std::stod(command.text);  // of "step"
        engine::SetTransportTime(time);
        // Waits before Poll, so that session answers that arrive meanwhile count in this step and
        // not in a later one.
        engine::WaitForWeb(30);
        sessions.Poll();
        server.Step(time);
        return "";
    });
}

int Run(const engine::Options& options) {
    const int port = options.GetPort("port", 5055);
    const std::string address = options.Get("address", "127.0.0.1");
    // The option wins over the setting. If both are empty, the exception ends up in main, which
    // reports it and returns 1.
    const std::string gameServer = options.Get("game-server", engine::Setting("game_server"));
    if (gameServer.empty()) throw engine::Error("--game-server is missing: it knows who may play");

    // Declared before the server, whose callback refers to it: locals are destroyed in reverse
    // order, so the sessions outlive the server.
    GameServerSessions sessions(gameServer);
    engine::RoomServer server(engine::ListenUdp(address, port),
                              [&](const auto& user, const auto& token, auto callback) {
                                  sessions.Check(user, token, std::move(callback));
                              });
    server.logsConnections = !options.Has("quiet");
    if (server.logsConnections) engine::LogInfo("Rooms: open at {0}:{1}", address, server.Port());
    // Written only after the socket is open, so whoever waits for the file can connect at once. It
    // holds server.Port() and not port, which may be 0.
    if (options.Has("address-file"))
        engine::WriteFile(options.Get("address-file"), engine::Format("{0}:{1}", address, server.Port()));

    options.Has("remote-control") ? RunUnderRemoteControl(server, sessions) : RunInRealTime(server, sessions);
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    engine::Options options;
    // Declared outside the try block, so that the catch block can still write to the log file.
    std::unique_ptr<engine::LogFile> log;
    options.Add("port", "NUMBER", "where clients connect; 5055, and 0 takes a free one");
    options.Add("address", "ADDRESS", "of this machine; 127.0.0.1, and 0.0.0.0 lets others in");
    options.Add("game-server", "URL", "which knows the players' sessions; else the setting game_server");
    options.Add("log", "FILE", "keeps the log, of which it drops the oldest part after 16 MB");
    options.Add("address-file", "FILE", "is written once clients can connect, with the address");
    options.Add("quiet", "", "logs only problems");
    options.Add("remote-control", "", "(how the soak test starts it)");
    options.Add("help", "", "shows this");
    engine::SetLogTimesOnConsole(true);
    // The handlers only set an atomic flag, since little else is allowed in a signal handler. The
    // loop sees it after its current sleep and step.
    std::signal(SIGINT, [](int) { isStopped = true; });
    std::signal(SIGTERM, [](int) { isStopped = true; });
    try {
        options.Read(count, arguments);
        if (options.Has("help")) {
            std::printf(
                "The room service. The setting game_server is the variable VELLOA_GAME_SERVER, or stands in "
                "settings.json\nin the data folder: ~/.local/share/velloa, or \"data\" in the folder that "
                "VELLOA_PROFILE names.\n%s",
                options.Help().c_str());
            return 0;
        }
        if (options.Has("log"))
            log =
                std::make_unique<engine::LogFile>(options.Get("log"), engine::LogFile::FormerRun::Continues);
        return Run(options);
    } catch (const std::exception& error) {
        // Errors from before the log file is open, such as a wrong option, go to stderr. The cast
        // to void gives both branches the same type.
        log ? engine::LogError("{0}", error.what())
            : static_cast<void>(std::fprintf(stderr, "room_server: %s\n", error.what()));
        // With --address-file rooms.txt the reason is in rooms.txt.error, so a starter that waits
        // for the address can also notice the failure.
        if (options.Has("address-file"))  // the game that started this program logs the reason
            std::ofstream(options.Get("address-file") + ".error") << error.what();
        return 1;
    }
}
