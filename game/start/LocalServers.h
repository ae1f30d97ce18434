#pragma once

#include <condition_variable>
#include <mutex>
#include <string>
#include <sys/types.h>
#include <thread>
#include <vector>

/// The game server and the room service of this machine. They are started when no setting names a game server, and end
/// with the game, however it ends; one that dies before is started again at the same address. Their addresses and their
/// key are settings of this run.
class LocalServers {
public:
    /// With Network other machines can join: the servers listen on all addresses, at their usual ports. That needs the
    /// setting "authentication_key", since the other players must know it; an engine::Error without.
    enum class Access { ThisMachine, Network };

    /// Makes this run use the servers that the game on that machine hosts. The player there gets a profile folder of his
    /// own, so that he doesn't replace the local one. An engine::Error without the key.
    static void Join(const std::string& host);

    /// Starts them in the background.
    explicit LocalServers(Access access = Access::ThisMachine);
    /// They finish what they are doing.
    ~LocalServers();
    LocalServers(const LocalServers&) = delete;
    LocalServers& operator=(const LocalServers&) = delete;

    /// Returns when both listen, and puts their addresses into the settings. A server that can't be started is
    /// logged; the game then says that it has no connection.
    void WaitUntilReady();

    /// Of those that run, the game server first.
    std::vector<pid_t> Processes() const;

private:
    struct Program {
        std::string name;
        std::vector<std::string> options;
        std::string address = {};  // "127.0.0.1:5080", once it listens
        pid_t process = 0;
    };

    void Keep();
    /// Starts it, and waits until it listens. At its first start it takes a free port, unless it has an address.
    void Start(Program& program);
    void Launch(Program& program, const std::string& addressFile);
    void Finish();

    mutable std::mutex mutex;  // guards all below
    std::condition_variable news;
    Program game, rooms;
    bool isReady = false;  // both have started, or can't
    bool isEnding = false;
    std::thread keeper;  // the system ends the servers when this thread is gone
};
