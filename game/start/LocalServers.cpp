/*
 * Starts two server programs as children, watches them on a thread of its own and tells the game
 * through environment variables where they listen. That supervisor thread does all the starting
 * and ending, and holds the mutex except while it waits for a change. Other threads steer it by
 * flags under the mutex: Restart clears isReady, the destructor sets isEnding. A child shows that
 * it listens by writing an address file, and why it failed by its exit code.
 */
#include "game/start/LocalServers.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/system/Files.h"
#include "engine/system/Settings.h"

using namespace engine;

namespace {

constexpr std::chrono::seconds kLongestStart(10), kRestartInterval(5);
constexpr std::chrono::milliseconds kPollInterval(100);
constexpr int kGamePort = 5080, kRoomPort = 5055;

void SetForThisRun(const char* variable, const std::string& value) {
    setenv(variable, value.c_str(), 1);
}

void RequireSharedKey() {
    if (Setting("authentication_key").empty())
        throw Error("to play together, all players set VELLOA_AUTHENTICATION_KEY to the same secret");
}

std::string NewKey() {
    std::random_device random;  // the system's unpredictable source
    std::string key;
    for (int i = 0; i < 8; ++i)
        key += Format("{0:X8}", random());
    return key;
}

}  // namespace

void LocalServers::Join(const std::string& host) {
    // The parameter is unsigned because isalnum is undefined for negative values. A colon isn't
    // allowed, so "den:5080" is refused: the ports are fixed.
    const auto isNameCharacter = [](unsigned char c) { return std::isalnum(c) || c == '.' || c == '-'; };
    if (host.empty() || !std::ranges::all_of(host, isNameCharacter))
        throw Error(host + " is not a host name or IPv4 address");
    RequireSharedKey();
    SetForThisRun("VELLOA_GAME_SERVER", Format("http://{0}:{1}", host, kGamePort));
    SetForThisRun("VELLOA_ROOM_SERVERS", Format("local={0}:{1}", host, kRoomPort));
}

LocalServers::LocalServers(Access access) {
    // No supervisor runs then, and the methods that would wait for it return at once.
    if (access == Access::ThisMachine && !Setting("game_server").empty()) return;
    isPrivate = access == Access::ThisMachine;
    if (!isPrivate) RequireSharedKey();
    // The children inherit the environment, and with it this key. Only a private run can get here
    // without one.
    if (Setting("authentication_key").empty()) SetForThisRun("VELLOA_AUTHENTICATION_KEY", NewKey());
    game = {"home_server", {"--players=" + JoinPath(DataFolder(), "server/players.db")}};
    rooms = {"room_server", {}};
    if (!isPrivate) {
        // An address set in advance fixes the port, as Launch passes on what follows its colon.
        // The game itself still connects over the loopback address.
        for (const auto& [program, port] : {std::pair(&game, kGamePort), {&rooms, kRoomPort}}) {
            program->options.push_back("--address=0.0.0.0");
            program->address = Format("127.0.0.1:{0}", port);
        }
    }
    supervisor = std::thread([this] { Supervise(); });
}

void LocalServers::WaitUntilReady() {
    if (!supervisor.joinable()) return;
    std::unique_lock lock(mutex);
    // Also returns after a failed start, because StartBoth sets isReady in either case.
    stateChanged.wait(lock, [this] { return isReady; });
    UseAddresses();
}

// Never blocks: when the supervisor holds the mutex, as while it starts a server again, the answer
// is just false for now.
bool LocalServers::IsReady() {
    // It is held while they start, and the game goes on meanwhile.
    const std::unique_lock lock(mutex, std::try_to_lock);
    if (!lock || !isReady) return false;
    UseAddresses();
    return true;
}

// The caller holds the mutex. A server that has no address yet leaves its setting unchanged.
void LocalServers::UseAddresses() const {
    if (!game.address.empty()) SetForThisRun("VELLOA_GAME_SERVER", "http://" + game.address);
    if (!rooms.address.empty()) SetForThisRun("VELLOA_ROOM_SERVERS", "local=" + rooms.address);
}

// Wakes the supervisor, which calls StartBoth again; that skips a server with both a process and
// an address. WaitUntilReady or IsReady tells when it is done.
void LocalServers::Restart() {
    {
        const std::scoped_lock lock(mutex);
        isReady = false;
    }
    stateChanged.notify_all();
}

std::string_view LocalServers::Failure() const {
    const std::scoped_lock lock(mutex);
    if (!failure) return "";
    switch (*failure) {
        case StartFailure::PortInUse:
            return "serverPortInUse";
        case StartFailure::DataDamaged:
            return "serverDataDamaged";
        case StartFailure::DataUnreadable:
            return "serverDataUnreadable";
        case StartFailure::DiskFull:
            return "serverDiskFull";
        default:
            return "serverCantStart";
    }
}

LocalServers::~LocalServers() {
    if (!supervisor.joinable()) return;
    {
        const std::scoped_lock lock(mutex);
        isEnding = true;
    }
    stateChanged.notify_all();
    supervisor.join();
}

std::vector<pid_t> LocalServers::Processes() const {
    const std::scoped_lock lock(mutex);
    std::vector<pid_t> running;
    for (const Program* program : {&game, &rooms}) {
        if (program->process > 0) running.push_back(program->process);
    }
    return running;
}

void LocalServers::Supervise() {
    std::unique_lock lock(mutex);
    while (!isEnding) {
        isReady ? RestartEnded() : StartBoth();
        // Gives up the mutex for up to 100 ms, so that other threads get in and ended children are
        // noticed soon; a restart or the end wakes it at once.
        stateChanged.wait_for(lock, kPollInterval, [this] { return isEnding || !isReady; });
    }
    Finish();
}

void LocalServers::StartBoth() {
    failure.reset();
    try {
        // The game server goes first, as the room service takes its address as an option. If it
        // fails, the exception skips the room service.
        if (game.process == 0 || game.address.empty()) Start(game);
        const std::string gameServer = "--game-server=http://" + game.address;
        // Added once: the port stays the same over restarts, so the option from an earlier try
        // still holds.
        if (std::ranges::count(rooms.options, gameServer) == 0) rooms.options.push_back(gameServer);
        if (rooms.process == 0 || rooms.address.empty()) Start(rooms);
    } catch (const StartError& error) {
        LogError("{0}", error.what());
        failure = error.failure;
    } catch (...) {
        LogCurrentException("starting the servers of this machine");
        failure = StartFailure::Other;
    }
    isReady = true;
    stateChanged.notify_all();
}

void LocalServers::RestartEnded() {
    for (Program* program : {&game, &rooms}) {
        // With WNOHANG waitpid returns 0 while the child runs and its id once it has ended; that
        // call also removes the zombie.
        if (program->process > 0 && waitpid(program->process, nullptr, WNOHANG) == program->process) {
            program->process = 0;
            LogWarning("{0} has ended, and is started again", program->name);
        }
        // After a failure at the game's start, the player decides.
        if (program->process > 0 || failure || std::chrono::steady_clock::now() < program->nextStart)
            continue;
        try {
            Start(*program);
        } catch (...) {
            LogCurrentException("starting a server again");
            program->nextStart = std::chrono::steady_clock::now() + kRestartInterval;
        }
    }
}

void LocalServers::Finish() {
    for (const Program* program : {&game, &rooms}) {
        // Both get the signal before either is waited for, so they shut down side by side.
        if (program->process > 0) kill(program->process, SIGTERM);
    }
    for (const Program* program : {&game, &rooms}) {
        if (program->process > 0) waitpid(program->process, nullptr, 0);
    }
}

void LocalServers::Start(Program& program) {
    if (program.process > 0) {  // it took too long the last time
        kill(program.process, SIGKILL);
        waitpid(program.process, nullptr, 0);
    }
    // Not among the system's temporary files, whose disk may be full.
    const std::string addressFile = JoinPath(DataFolder(), program.name + ".address");
    // A file left from an earlier run would end the loop below at once, with an old address.
    for (const char* ending : {"", ".error"})
        DeleteFile(addressFile + ending);
    Launch(program, addressFile);
    const auto begin = std::chrono::steady_clock::now();
    while (!FileExists(addressFile)) {
        int status = 0;
        if (waitpid(program.process, &status, WNOHANG) == program.process) {
            program.process = 0;
            const std::string reason =
                FileExists(addressFile + ".error") ? ReadFile(addressFile + ".error") : "";
            // The exit code is the StartFailure; a server killed by a signal has none and counts
            // as Other.
            throw StartError(
                WIFEXITED(status) ? static_cast<StartFailure>(WEXITSTATUS(status)) : StartFailure::Other,
                Format("{0} can't run: {1}", program.name, reason));
        }
        // The process goes on running and keeps its id, so that the next Start can kill it.
        if (std::chrono::steady_clock::now() - begin > kLongestStart)
            throw Error(program.name + " takes too long to start");
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    const std::string listening = ReadFile(addressFile);
    program.address = "127.0.0.1" + listening.substr(listening.rfind(':'));
    DeleteFile(addressFile);
}

void LocalServers::Launch(Program& program, const std::string& addressFile) {
    const std::size_t colon = program.address.rfind(':');
    std::vector<std::string> words = program.options;
    words.insert(words.begin(), std::filesystem::read_symlink("/proc/self/exe").parent_path() / program.name);
    words.push_back("--port=" + (colon == std::string::npos ? "0" : program.address.substr(colon + 1)));
    words.push_back("--log=" + JoinPath(DataFolder(), program.name + ".log"));
    words.push_back("--address-file=" + addressFile);
    // Pointers into words, which must not change from here on. All is built before the fork, as
    // the child of a program with several threads mustn't allocate memory.
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);

    const pid_t self = getpid(), process = fork();
    if (process == 0) {
        // The window opens meanwhile, and its library reads a pipe to the end: until all processes have closed it.
        closefrom(STDERR_FILENO + 1);
        // Terminates the server even when the game is killed.
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        // If the game died before prctl took effect, no signal would come; the changed parent id
        // shows it, and the child exits.
        if (getppid() == self) execv(arguments[0], arguments.data());
        _exit(127);
    }
    if (process < 0) throw Error("there can be no more processes");
    program.process = process;
}
