// The start of a client: which rooms it plays in, who it is, what it must know.
#include "engine/base/Text.h"
#include "engine/system/Device.h"
#include "servers/game/Requests.h"
#include "servers/game/Secret.h"

using engine::Value;

namespace {

constexpr int kSessionsKept = 5;  // of a player; an abandoned start leaves one behind

/// GET /options/realtime
void TellRegion(Call& call) {
    call.answer.Set("region", "local");
}

/// POST /rooms/session {playerId, token}: 200 for a session of that player, else 403.
void CheckSession(Call& call) {
    const Value session =
        call.database.First("SELECT player FROM sessions WHERE name = ?", {HashSecret(call.form["token"])});
    if (session.IsNone() || session["player"].ToLong() != call.form.Number("playerId")) call.httpStatus = 403;
}

std::int64_t FindPlayer(Call& call, std::string& device) {
    if (!device.empty()) {
        const Value known =
            call.database.First("SELECT player FROM devices WHERE name = ?", {HashSecret(device)});
        if (!known.IsNone()) return known["player"].ToLong();
    }
    // A device that nobody knows gets a name from here, so that nobody can choose somebody else's.
    device = NewSecret();
    const std::int64_t player = Player::Create(call.database, call.catalogue, call.now).Id();
    call.database.Run("INSERT INTO devices (name, player) VALUES (?, ?)", {HashSecret(device), player});
    return player;
}

/// POST /options/load {device, SystemInfo}
void Start(Call& call) {
    std::string device(call.form["device"]);
    const std::int64_t id = FindPlayer(call, device);

    const std::string token = NewSecret();
    call.database.Run("INSERT INTO sessions (name, player, device, begun) VALUES (?, ?, ?, ?)",
                      {HashSecret(token), id, HashSecret(device), call.now});
    call.database.Run(
        "DELETE FROM sessions WHERE player = ? AND name NOT IN "
        "(SELECT name FROM sessions WHERE player = ? ORDER BY begun DESC, rowid DESC LIMIT ?)",
        {id, id, kSessionsKept});

    call.answer =
        Value::Table({{"status", 1},
                      {"device", device},
                      {"version", Value::Table({{"version", "0"}, {"important", 0}, {"market", ""}})},
                      {"time", static_cast<std::int64_t>(call.now)},
                      {"location", Value::Table({{"country_code", engine::DeviceLocale().country}})},
                      {"playerId", id},
                      {"playerPrivilege", 0},
                      {"token", token},
                      {"options", call.catalogue.Options()}});
}

}  // namespace

const Requests start{{"/options/realtime", Access::Anybody, TellRegion},
                     {"/options/load", Access::Client, Start},
                     {"/rooms/session", Access::Anybody, CheckSession}};
