#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/base/Value.h"

class GameServer;
class GameServerSessions;
namespace engine {
class DateTime;
class RoomServer;
class TestLine;
}  // namespace engine

namespace playtest {

/// The real game server and room server, inside this process and on the playtest's clock.
class Servers {
public:
    static constexpr const char* kKey = "playtest";

    /// The database and a copy of the server's data files go into `folder`.
    explicit Servers(std::string folder);
    ~Servers();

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
    /// An engine::Error while it is stopped.
    GameServer& Game();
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

    std::string folder;
    std::shared_ptr<Clock> clock;
    int gamePort = 0, roomPort = 0;
    std::unique_ptr<GameServer> game;
    std::unique_ptr<GameServerSessions> sessions;
    std::unique_ptr<engine::RoomServer> rooms;
    std::map<std::string, std::unique_ptr<engine::TestLine>> lines;
};

}  // namespace playtest
