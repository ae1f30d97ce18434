#pragma once

#include <string>
#include <sys/types.h>
#include <vector>

/// The game server and the room service of this machine. They are started when no setting names a game server, and end
/// with the game, however it ends. Their addresses and their key are settings of this run.
class LocalServers {
public:
    /// Returns when both can be asked. One that can't be started is reported; the game then says that it has no connection.
    LocalServers();
    /// They finish what they are doing.
    ~LocalServers();
    LocalServers(const LocalServers&) = delete;
    LocalServers& operator=(const LocalServers&) = delete;

private:
    /// Starts a program that stands beside this one, and gives the address at which it listens.
    std::string Start(const std::string& program, std::vector<std::string> options);

    std::vector<pid_t> processes;
};
