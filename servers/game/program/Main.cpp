// The game server for play on this machine and at home.
#include <atomic>
#include <csignal>
#include <cstdio>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Log.h"
#include "engine/base/LogLine.h"
#include "engine/base/Object.h"
#include "engine/base/Random.h"
#include "engine/system/Files.h"
#include "engine/system/LogFile.h"
#include "engine/system/Options.h"
#include "engine/system/RemoteControl.h"
#include "engine/system/Settings.h"
#include "game/server/StartFailure.h"
#include "servers/game/GameServer.h"

namespace {

/// Serves on the clock of the test that started it.
void RunUnderRemoteControl(GameServer::Settings settings) {
    // The server reads this clock through settings.clock while a clock command may be writing it,
    // hence the atomic. It is declared before the server, so it outlives the lambda's last use.
    std::atomic<double> now = 0;
    settings.clock = [&] { return now.load(); };
    GameServer server(settings);
    // Time stands at 0 until a clock command moves it, so a test decides how many seconds pass
    // between two requests.
    engine::ServeCommands([&](const engine::MessageChannel::Message& command) {
        if (command.verb == "clock") now = std::stod(command.text);
        if (command.verb == "seed") engine::Random::Shared().Seed(std::stoull(command.text));
        if (command.verb == "fault") server.Inject(engine::ParseEnum<Fault>(command.text).value());
        // Only port has an answer; other verbs, unknown ones included, get an empty text.
        return command.verb == "port" ? std::to_string(server.Port()) : "";
    });
}

// Turns the options into settings and serves until SIGINT or SIGTERM arrives. It doesn't catch
// what goes wrong: main turns the exception into a logged reason and an exit code.
int Run(const engine::Options& options) {
    const int port = options.GetPort("port", 5080);
    GameServer::Settings settings;
    settings.address = options.Get("address", settings.address);
    settings.port = port;
    settings.file = options.Has("players") ? options.Get("players")
                                           : engine::JoinPath(engine::DataFolder(), "server/players.db");
    settings.catalogue = options.Get("catalogue", CATALOGUE);
    settings.key = engine::Setting("authentication_key");
    // The address is compared as text, so localhost needs a key as well. The check comes before
    // the branch for remote control and holds there too.
    if (settings.key.empty() && settings.address != "127.0.0.1")
        throw engine::Error(
            "the setting authentication_key is missing: without it others could pose as the game");
    // This path returns before the signals are blocked: here ServeCommands keeps the server alive,
    // not sigwait.
    if (options.Has("remote-control")) {
        RunUnderRemoteControl(settings);
        return 0;
    }

    // The server's threads inherit this mask, so only sigwait below gets the signals.
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);

    GameServer server(settings);
    if (!options.Has("quiet")) engine::LogInfo("Game server: open at {0}", server.Url());
    // Written after the constructor has returned, so whoever waits for the file finds a server
    // that is open. With port 0 the number isn't known any earlier.
    if (options.Has("address-file")) engine::WriteFile(options.Get("address-file"), server.Url());
    int signal = 0;
    // A signal that came during the start is still pending and ends this wait at once. Returning
    // normally lets the server's destructor run, which the default action of the signal would
    // skip.
    sigwait(&ends, &signal);
    return 0;
}

bool IsDiskFull() {
    try {
        // Less than 65536 bytes count as full, since a little space can remain where a write has
        // already failed.
        return engine::FreeSpace(engine::DataFolder()) < (1 << 16);
    } catch (const engine::Error&) {  // the user of a service may have no data folder
        // Not knowing counts as not full, so main keeps the failure that it had.
        return false;
    }
}

/// The game that started this program logs the reason, and tells the player.
int Fail(const engine::Options& options, bool hasLog, const char* reason, StartFailure failure) {
    // Without an open log, as when the options can't be read, the reason goes to stderr. The cast
    // gives both branches the type void.
    hasLog ? engine::LogError("{0}", reason)
           : static_cast<void>(std::fprintf(stderr, "home_server: %s\n", reason));
    // For the address file "a" this is "a.error". A stream that can't be opened doesn't throw by
    // default, so the exit code is still returned.
    if (options.Has("address-file")) std::ofstream(options.Get("address-file") + ".error") << reason;
    return static_cast<int>(failure);
}

}  // namespace

int main(int count, char** arguments) {
    engine::Options options;
    // Declared outside the try, so the log is still open when the handlers below call Fail.
    std::unique_ptr<engine::LogFile> log;
    options.Add("port", "NUMBER", "where clients connect; 5080, and 0 takes a free one");
    options.Add("address", "ADDRESS", "of this machine; 127.0.0.1, and 0.0.0.0 lets others in");
    options.Add("players", "FILE", "keeps the players; in the data folder without it");
    options.Add("catalogue", "FOLDER", "vehicles, prices and rules; content/server without it");
    options.Add("log", "FILE", "keeps the log, of which it drops the oldest part after 16 MB");
    options.Add("address-file", "FILE", "is written once clients can connect, with the address");
    options.Add("quiet", "", "logs only problems and the clients' reports");
    options.Add("remote-control", "", "(how the soak test starts it)");
    options.Add("help", "", "shows this");
    engine::SetLogTimesOnConsole(true);
    // Must come before the log, the database or the address file is created: a file asked for with
    // mode 0666 then gets 0600.
    umask(077);  // nobody else reads the players
    try {
        options.Read(count, arguments);
        if (options.Has("help")) {
            std::printf(
                "The game server. Clients sign with the setting authentication_key: the variable "
                "VELLOA_AUTHENTICATION_KEY,\nor a member of settings.json in the data folder. That is "
                "~/.local/share/velloa, or \"data\" in the folder that\nVELLOA_PROFILE names.\n%s",
                options.Help().c_str());
            return 0;
        }
        // Opened before Run, so that a failure to start is logged as well.
        if (options.Has("log"))
            log =
                std::make_unique<engine::LogFile>(options.Get("log"), engine::LogFile::FormerRun::Continues);
        return Run(options);
    } catch (const StartError& error) {
        // SQLite may only know that it couldn't write.
        const bool isFull = error.failure == StartFailure::DataUnreadable && IsDiskFull();
        // Only DataUnreadable is looked at again; other kinds of StartFailure stay as they are,
        // however little space is left.
        return Fail(options, log != nullptr, error.what(), isFull ? StartFailure::DiskFull : error.failure);
    } catch (const std::exception& error) {
        // These exceptions carry no StartFailure, so the free space decides between the two codes.
        return Fail(options, log != nullptr, error.what(),
                    IsDiskFull() ? StartFailure::DiskFull : StartFailure::Other);
    }
}
