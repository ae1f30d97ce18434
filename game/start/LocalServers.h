#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <sys/types.h>
#include <thread>
#include <vector>

#include "game/ports/ILocalServers.h"
#include "game/server/StartFailure.h"

/// Runs the game server and the room service as child processes when no setting names a game server. They exit with the
/// game, even if it crashes; one that dies earlier is restarted at the same address, as often as it takes. Their addresses and
/// key become settings of this run.
class LocalServers : public ILocalServers {
public:
    /// With Network the servers listen on all interfaces at their default ports, so that other machines can join. That
    /// requires the setting "authentication_key"; without it the constructor throws engine::Error.
    enum class Access { ThisMachine, Network };

    /// Makes this run use the servers hosted on that machine. Throws engine::Error without the key.
    static void Join(const std::string& host);

    /// Starts them in the background.
    explicit LocalServers(Access access = Access::ThisMachine);
    /// Shuts the servers down gracefully.
    ~LocalServers() override;
    LocalServers(const LocalServers&) = delete;
    LocalServers& operator=(const LocalServers&) = delete;

    /// Returns when both listen or one has failed, and puts their addresses into the settings. The game asks the player what
    /// to do about a failure.
    void WaitUntilReady();

    std::string_view Failure() const override;
    void Restart() override;
    bool IsReady() override;
    bool ArePrivate() const override { return isPrivate; }

    /// The ids of the running processes, the game server first.
    std::vector<pid_t> Processes() const;

private:
    struct Program {
        std::string name;
        std::vector<std::string> options;
        std::string address = {};  // "127.0.0.1:5080", once it listens
        pid_t process = 0;
        std::chrono::steady_clock::time_point nextStart = {};  // after a failed restart
    };

    void Supervise();
    void StartBoth();
    void RestartEnded();
    void UseAddresses() const;
    /// Starts the server and waits until it listens. Without an address it picks a free port.
    void Start(Program& program);
    void Launch(Program& program, const std::string& addressFile);
    void Finish();

    bool isPrivate = false;
    mutable std::mutex mutex;  // guards the members below
    std::condition_variable stateChanged;
    Program game, rooms;
    bool isReady = false;  // both have started or failed
    std::optional<StartFailure> failure;
    bool isEnding = false;
    std::thread supervisor;  // the kernel terminates the servers when this thread exits
};
