/*
 * Runs the two server programs as child processes of the game when no setting names a game server.
 * The constructor starts the home server first, since the room server is told its address, and
 * stores key and addresses as environment variables, which later children inherit. Each start
 * forks, then waits for the file in which the program writes its address. The process list is what
 * the destructor works through to end them.
 */
#include "game/main/LocalServers.h"

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/system/Files.h"
#include "engine/system/Settings.h"

using namespace engine;

namespace {

constexpr std::chrono::seconds kLongestStart(5);

void SetForThisRun(const char* variable, const std::string& value) {
    setenv(variable, value.c_str(), 1);
}

std::string NewKey() {
    std::random_device random;  // the system's own, which nobody can foresee
    std::string key;
    for (int i = 0; i < 8; ++i)
        key += Format("{0:X8}", random());
    return key;
}

}  // namespace

LocalServers::LocalServers() {
    if (!Setting("game_server").empty()) return;
    try {
        // Must come before the first start, because a child gets a copy of the environment as it
        // is at the fork.
        if (Setting("authentication_key").empty()) SetForThisRun("VELLOA_AUTHENTICATION_KEY", NewKey());
        const std::string players = JoinPath(DataFolder(), "server/players.db");
        const std::string game = Start("home_server", {"--port=0", "--players=" + players});
        SetForThisRun("VELLOA_GAME_SERVER", game);
        const std::string rooms = Start("room_server", {"--port=0", "--game-server=" + game});
        SetForThisRun("VELLOA_ROOM_SERVERS", "local=" + rooms);
    } catch (...) {
        // Caught here so that the constructor completes and the destructor still ends a server
        // that did start.
        LogCurrentException("starting the servers of this machine");
    }
}

LocalServers::~LocalServers() {
    // All are signalled before the first wait, so they shut down side by side.
    for (const pid_t process : processes)
        kill(process, SIGTERM);
    for (const pid_t process : processes)
        waitpid(process, nullptr, 0);
}

std::string LocalServers::Start(const std::string& program, std::vector<std::string> options) {
    const TemporaryFolder folder;
    const std::string addressFile = folder.Path() + "/address";
    const std::string path = std::filesystem::read_symlink("/proc/self/exe").parent_path() / program;
    options.insert(options.begin(), path);
    options.push_back("--quiet");
    options.push_back("--address-file=" + addressFile);
    std::vector<char*> arguments;
    // The pointers lead into the strings of options, which must not change from here on.
    for (std::string& option : options)
        arguments.push_back(option.data());
    arguments.push_back(nullptr);

    const pid_t game = getpid();
    const pid_t process = fork();
    if (process == 0) {
        // Also when the game is killed.
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        // If the game died before prctl, no signal would come; the child then has another parent
        // and gives up.
        if (getppid() == game) execv(arguments[0], arguments.data());
        _exit(127);
    }
    if (process < 0) throw Error("there can be no more processes");
    processes.push_back(process);

    const auto begin = std::chrono::steady_clock::now();
    while (!FileExists(addressFile)) {
        if (waitpid(process, nullptr, WNOHANG) == process) {
            // Already reaped, so the destructor must not signal this number, which the system may
            // give to another process.
            processes.pop_back();
            throw Error(program + " has ended");
        }
        if (std::chrono::steady_clock::now() - begin > kLongestStart)
            throw Error(program + " takes too long");
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return ReadFile(addressFile);
}
