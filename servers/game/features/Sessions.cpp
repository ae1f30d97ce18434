// The start of a client: which rooms it plays in, who it is, what it must know.
#include "engine/system/Device.h"
#include "servers/game/Requests.h"
#include "servers/game/Secret.h"

using engine::Value;

namespace {

constexpr int kSessionsKept = 5;  // of a device; an abandoned start leaves one behind

/// GET /options/realtime
void SendRegion(Call& call) {
    call.response.Set("region", "local");
}

/// POST /options/server {device...}: "server" tells this server from others, wherever it runs. A guest may not remember which
/// of his device ids is from here: he sends their hashes, and "device" is the one whose player has come furthest.
void SendServerId(Call& call) {
    call.response.Set("server", call.database.First("SELECT id FROM server")["id"].ToText());
    std::int64_t most = -1;
    for (const std::string_view device : call.form.All("device")) {
        const Value known = call.database.First(
            "SELECT json_extract(data, '$.Experience') AS experience FROM devices "
            "JOIN players ON id = player WHERE name = ?",
            {device});
        if (known.IsNone() || known["experience"].ToLong() <= most) continue;
        most = known["experience"].ToLong();
        call.response.Set("device", device);
    }
}

/// {}: "token" opens one of the web pages.
void SendPageToken(Call& call) {
    call.response.Set("token", call.NewPageToken());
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
    // The server issues device ids, so that nobody can choose somebody else's.
    device = NewSecret();
    const std::int64_t player = Player::Create(call);
    call.database.Run("INSERT INTO devices (name, player, firstPlayer) VALUES (?, ?, ?)",
                      {HashSecret(device), player, player});
    return player;
}

/// The server runs on the players' local network, so its country is theirs. The first one stays, whatever language the shell
/// speaks that starts the server next: they share a chat.
std::string Country(const Call& call) {
    std::string country(call.database.First("SELECT country FROM server")["country"].ToText());
    if (country.empty()) {
        country = engine::DeviceLocale().country;
        call.database.Run("UPDATE server SET country = ?", {country});
    }
    return country;
}

/// POST /options/load {device, SystemInfo, language}
void Start(Call& call) {
    std::string device(call.form["device"]);
    const std::int64_t id = FindPlayer(call, device);

    const std::string token = NewSecret();
    call.database.Run("INSERT INTO sessions (name, player, device, begun, since) VALUES (?, ?, ?, ?, ?)",
                      {HashSecret(token), id, HashSecret(device), call.now, call.revision});
    call.database.Run(
        "DELETE FROM sessions WHERE device = ?1 AND name NOT IN "
        "(SELECT name FROM sessions WHERE device = ?1 ORDER BY since DESC LIMIT ?2)",
        {HashSecret(device), kSessionsKept});

    const std::string country = Country(call);
    Player& player = call.PlayerById(id);
    player.SetState("country", country);
    player.SetState("language", call.form.Number("language"));
    Value options = call.catalogue.Options().Copy();
    for (const Feature& feature : Features()) {
        if (feature.onOptions) feature.onOptions(call, player, options);
    }

    call.response =
        Value::Table({{"status", 1},
                      {"device", device},
                      {"version", Value::Table({{"version", "0"},
                                                {"important", 0},
                                                {"market", call.catalogue.Rule("storePage").ToText()}})},
                      {"time", static_cast<std::int64_t>(call.now)},
                      {"location", Value::Table({{"country_code", country}})},
                      {"playerId", id},
                      {"playerPrivilege", player.State("privilege").ToInt()},
                      {"token", token},
                      {"options", options}});
}

constexpr const char* kServerId = R"(
    CREATE TABLE server (id TEXT NOT NULL) STRICT;
    INSERT INTO server VALUES (hex(randomblob(16)));
)";

/// An older server is where most of its players have been.
constexpr const char* kCountry = R"(
    ALTER TABLE server ADD COLUMN country TEXT;
    UPDATE server SET country = (SELECT json_extract(state, '$.country') FROM players
                                 GROUP BY 1 ORDER BY count(*) DESC LIMIT 1);
)";
/// Unused
constexpr const char* kOwner = "ALTER TABLE server ADD COLUMN owner TEXT";
constexpr const char* kNoOwnerYet = "UPDATE server SET owner = '' WHERE NOT EXISTS (SELECT 1 FROM players)";

const RegisterFeature sessions({.name = "sessions",
                                .requests = {{"/options/realtime", Access::Anybody, SendRegion},
                                             {"/options/server", Access::Client, SendServerId},
                                             {"/options/load", Access::Client, Start},
                                             {"/player/pageToken", Access::Player, SendPageToken},
                                             {"/rooms/session", Access::Anybody, CheckSession}},
                                .migrations = {kServerId, kCountry, kOwner, kNoOwnerYet}});

}  // namespace
