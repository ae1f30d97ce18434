/*
 * Gives a playtest its own copy of the server data, two servers and a clock that moves only when
 * told to. Data changes go to the copied files and take effect at the next start of the game
 * server. Step sets the time, then passes datagrams between clients and room server around one
 * step of the host. The ports are kept while a server is stopped, so addresses handed out earlier
 * still hold after a restart.
 */
#include "game/playtest/Servers.h"

#include <atomic>
#include <filesystem>

#include "engine/base/DateTime.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "engine/rooms/TestLine.h"
#include "engine/rooms/Transport.h"
#include "engine/system/Files.h"
#include "game/playtest/ServerHost.h"

using namespace engine;

namespace playtest {
namespace {

// Follows `keys`, which must not be empty, and creates missing tables on the way. `parent` is a
// copy, yet its changes show in the root that SetData writes: copies of a Value share their
// contents.
void SetAtPath(Value parent, std::span<const std::string_view> keys, const Value& value) {
    const std::string_view key = keys.front();
    const bool isLast = keys.size() == 1;
    if (!parent.IsList()) {
        if (isLast || !parent.Has(key)) parent.Set(key, isLast ? value : Value::Table());
        if (!isLast) SetAtPath(parent[key], keys.subspan(1), value);
        return;
    }
    // Indices are compared as text, so "01" doesn't find item 1. "*" matches each item, but in an
    // empty list it raises the error too.
    bool isFound = false;
    for (std::size_t i = 0; i < parent.Size(); ++i) {
        if (key != "*" && key != std::to_string(i)) continue;
        isLast ? parent.SetAt(i, value) : SetAtPath(parent[i], keys.subspan(1), value);
        isFound = true;
    }
    if (!isFound) throw Error(Format("there is no item {0}", key));
}

}  // namespace

/// Read by the game server's threads.
struct Servers::Clock {
    // The date decides on quests and sales, the second on a room's name. The game accepts no date of a past year.
    std::atomic<double> begin =
        DateTime(2032, 3, 10, 12, 0, 0, DateTime::Kind::Utc).ToUnix();  // skipping moves it
    std::atomic<double> played = 0;
};

Servers::Servers(std::string folder)
    : folder(std::move(folder)), clock(std::make_shared<Clock>()), host(ServerHost::InProcess()) {
    MakeFolder(this->folder);
    ResetData();
    SetTransportTime(0);
}

// Defined here because the header only declares ServerHost and TestLine, and deleting them needs
// the full types.
Servers::~Servers() = default;

void Servers::UseChildProcesses() {
    host = ServerHost::ChildProcesses();
}

void Servers::ResetData() {
    using enum std::filesystem::copy_options;
    // Files that exist only in the copy stay, and so does the database, which lies beside the data
    // folder.
    std::filesystem::copy(SERVER_DATA, folder + "/data", recursive | overwrite_existing);
}

std::string Servers::DataPath(std::string_view file) const {
    return JoinPath(folder, Format("data/{0}.json", file));
}

Value Servers::GetData(std::string_view file) const {
    return ParseJson(ReadFile(DataPath(file)), DataPath(file));
}

void Servers::SetData(std::string_view file, std::string_view path, const Value& value) {
    const Value root = GetData(file);
    SetAtPath(root, Split(path, '/'), value);
    WriteFile(DataPath(file), WriteJson(root));
}

void Servers::StartGameServer() {
    if (host->IsGameServerRunning()) return;
    // The first start passes port 0 and keeps the port it gets for later ones. The lambda holds
    // its own share of the clock, which therefore lives as long as the server may read it.
    gamePort = host->StartGameServer({.port = gamePort,
                                      .file = folder + "/players.db",
                                      .catalogue = folder + "/data",
                                      .key = kKey,
                                      .clock = [clock = clock] { return clock->begin + clock->played; }});
}

void Servers::StopGameServer() {
    host->StopGameServer();
}

void Servers::StartRoomServer() {
    // The URL is fixed at this moment, so the game server must have had its first start; before
    // that the port in it is 0.
    if (!host->IsRoomServerRunning()) roomPort = host->StartRoomServer(roomPort, GameServerUrl());
}

void Servers::StopRoomServer() {
    host->StopRoomServer();
}

void Servers::ShutDown() {
    host->ShutDown();
}

bool Servers::IsGameServerRunning() const {
    return host->IsGameServerRunning();
}

void Servers::RequireGameServer() const {
    if (!IsGameServerRunning()) throw Error("the game server is stopped");
}

void Servers::RunOnGameServer(const std::function<void(Call&)>& work) {
    RequireGameServer();
    host->RunOnGameServer(work);
}

void Servers::Inject(Fault fault) {
    RequireGameServer();
    host->Inject(fault);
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
    // A total, not an increment. With `time` at 5 after Skip(60), the game server's clock is 65
    // seconds past its start, while the transport's is at 5.
    clock->played = time;
    SetTransportTime(time);
    // Both ways in one frame, as on a real network, where a datagram is much faster than a frame.
    for (const auto& [client, line] : lines)
        line->Forward(time);
    host->Step(time);
    for (const auto& [client, line] : lines)
        line->Forward(time);
}

void Servers::Skip(double seconds) {
    clock->begin += seconds;
}

void Servers::SetDate(const DateTime& date) {
    // Subtracting the time played makes the clock show `date` right now: after 30 seconds of play,
    // `begin` lies 30 seconds before it.
    clock->begin = date.ToUnix() - clock->played;
}

}  // namespace playtest
