// Where the servers of a playtest run.
#pragma once

#include <memory>
#include <string>

#include "servers/game/Fault.h"
#include "servers/game/GameServer.h"

namespace playtest {

/// Servers see only the time that they are given. Servers.h is the interface for tests.
class ServerHost {
public:
    /// As objects in this process, which start fastest. Stopping one is an orderly shutdown.
    static std::unique_ptr<ServerHost> InProcess();
    /// As the real programs, in child processes. Stopping one kills it with SIGKILL; one that ends by itself raises an
    /// engine::Error, unless a Fault asked for it.
    static std::unique_ptr<ServerHost> ChildProcesses();
    virtual ~ServerHost() = default;

    /// These return the port; 0 takes a free one.
    virtual int StartGameServer(GameServer::Settings settings) = 0;
    virtual int StartRoomServer(int port, const std::string& gameServerUrl) = 0;
    virtual void StopGameServer() = 0;
    virtual void StopRoomServer() = 0;
    virtual bool IsGameServerRunning() const = 0;
    virtual bool IsRoomServerRunning() const = 0;
    /// Shuts both down in order. Raises an engine::Error when one reports a failure, such as a leak.
    virtual void ShutDown() = 0;

    // --- While the game server runs
    virtual void RunOnGameServer(const std::function<void(Call&)>& work) = 0;
    virtual void Inject(Fault fault) = 0;

    /// One frame of both. `time` is in seconds since the playtest began.
    virtual void Step(double time) = 0;
};

}  // namespace playtest
