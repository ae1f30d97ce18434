#include "game/playtest/Servers.h"

#include <atomic>
#include <filesystem>

#include "engine/base/DateTime.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "engine/rooms/RoomServer.h"
#include "engine/rooms/TestLine.h"
#include "engine/system/Files.h"
#include "servers/game/GameServer.h"
#include "servers/rooms/GameServerSessions.h"

using namespace engine;

namespace playtest {

/// Read by the game server's threads.
struct Servers::Clock {
    const double begin = DateTime::UtcNow().ToUnix();
    std::atomic<double> played = 0, skipped = 0;
};

Servers::Servers(std::string folder) : folder(std::move(folder)), clock(std::make_shared<Clock>()) {
    MakeFolder(this->folder);
    ResetData();
    SetTransportTime(0);
}

Servers::~Servers() = default;

void Servers::ResetData() {
    using enum std::filesystem::copy_options;
    std::filesystem::copy(SERVER_DATA, folder + "/data", recursive | overwrite_existing);
}

void Servers::SetData(std::string_view file, std::string_view path, const Value& value) {
    const std::string name = JoinPath(folder, Format("data/{0}.json", file));
    const Value root = ParseJson(ReadFile(name), name);
    const std::vector<std::string_view> keys = Split(path, '/');
    const auto indexIn = [&](const Value& list, std::string_view key) {
        const auto index = ParseInteger(key);
        if (!index || *index < 0 || *index >= static_cast<std::int64_t>(list.Size()))
            throw Error(Format("{0} has no item {1} in {2}", file, key, path));
        return static_cast<std::size_t>(*index);
    };
    Value parent = root;
    for (const std::string_view key : std::span(keys).first(keys.size() - 1)) {
        if (parent.IsTable() && !parent.Has(key)) parent.Set(key, Value::Table());
        parent = parent.IsList() ? parent[indexIn(parent, key)] : parent[key];
    }
    if (parent.IsList())
        parent.SetAt(indexIn(parent, keys.back()), value);
    else
        parent.Set(keys.back(), value);
    WriteFile(name, WriteJson(root));
}

void Servers::StartGameServer() {
    if (game) return;
    game = std::make_unique<GameServer>(GameServer::Settings{
        .port = gamePort,
        .file = folder + "/players.db",
        .catalogue = folder + "/data",
        .key = kKey,
        .clock = [clock = clock] { return clock->begin + clock->played + clock->skipped; }});
    gamePort = game->Port();
}

void Servers::StopGameServer() {
    game.reset();
}

void Servers::StartRoomServer() {
    if (rooms) return;
    sessions = std::make_unique<GameServerSessions>(GameServerUrl());
    rooms = std::make_unique<RoomServer>(ListenUdp("127.0.0.1", roomPort),
                                         [this](const auto& user, const auto& token, auto callback) {
                                             sessions->Check(user, token, std::move(callback));
                                         });
    roomPort = rooms->Port();
}

void Servers::StopRoomServer() {
    sessions.reset();
    rooms.reset();
}

GameServer& Servers::Game() {
    if (!game) throw Error("the game server is stopped");
    return *game;
}

std::string Servers::GameServerUrl() const {
    return Format("http://127.0.0.1:{0}", gamePort);
}

TestLine& Servers::LineOf(const std::string& client) {
    if (roomPort == 0) throw Error("the servers have not started yet");
    std::unique_ptr<TestLine>& line = lines[client];
    if (!line) line = std::make_unique<TestLine>(roomPort);
    return *line;
}

void Servers::Step(double time) {
    clock->played = time;
    SetTransportTime(time);
    // Both ways in one frame, as on a real network, where a datagram is much faster than a frame.
    for (const auto& [client, line] : lines)
        line->Carry(time);
    if (rooms) {
        sessions->Poll();
        rooms->Step(time);
    }
    for (const auto& [client, line] : lines)
        line->Carry(time);
}

void Servers::Skip(double seconds) {
    clock->skipped += seconds;
}

}  // namespace playtest
