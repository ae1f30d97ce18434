#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/base/Value.h"
#include "servers/game/Fault.h"

class Call;
namespace engine {
class DateTime;
class TestLine;
}  // namespace engine

namespace playtest {

class ServerHost;

/// The real game server and room server on the playtest's clock, by default inside this process.
class Servers {
public:
    static constexpr const char* kKey = "playtest";

    /// The database and a copy of the server's data files go into `folder`.
    explicit Servers(std::string folder);
    ~Servers();
    /// Before they start: runs them as the real programs, which stopping kills with SIGKILL.
    void UseChildProcesses();

    /// A data file of the copy: `GetData("maps")`.
    engine::Value GetData(std::string_view file) const;
    /// Changes a data file of the copy: `SetData("options", "GameData/maxPlayers", 4)`. The game server reads its data
    /// when it starts. List items are addressed by their index, or all by "*".
    void SetData(std::string_view file, std::string_view path, const engine::Value& value);
    /// Undoes all of those changes.
    void ResetData();

    /// Each does nothing when the server is in that state already. A server comes back at its earlier port.
    void StartGameServer();
    void StopGameServer();
    void StartRoomServer();
    void StopRoomServer();
    /// Stops both in order. Raises an engine::Error when a program reports a failure, such as a leak.
    void ShutDown();
    bool IsGameServerRunning() const;
    /// These two raise an engine::Error while the game server is stopped. See GameServer.
    void RunOnGameServer(const std::function<void(Call&)>& work);
    void Inject(Fault fault);
    std::string GameServerUrl() const;

    /// The connection of one client to the room server, which a test may delay or break.
    engine::TestLine& LineOf(const std::string& client);

    /// `time` is in seconds since the playtest began.
    void Step(double time);
    /// Moves the game server's clock ahead without any frames.
    void Skip(double seconds);
    void SetDate(const engine::DateTime& date);

private:
    struct Clock;
    std::string DataPath(std::string_view file) const;
    void RequireGameServer() const;

    std::string folder;
    std::shared_ptr<Clock> clock;
    int gamePort = 0, roomPort = 0;
    std::unique_ptr<ServerHost> host;
    std::map<std::string, std::unique_ptr<engine::TestLine>> lines;
};

}  // namespace playtest
