// Platoons: a battle that a player opens on one map. He and his friends belong to it; anybody else may join as an opponent.
#include <algorithm>

#include "game/ports/ISceneLauncher.h"
#include "servers/game/Requests.h"
#include "servers/game/features/Cards.h"

using engine::Value;

namespace {

constexpr int kMaxListed = 10;

// AUTOINCREMENT keeps the id of a deleted platoon from being given out again, which lets
// UpdateProfile compare platoons by id alone.
constexpr const char* kTables = R"(
    CREATE TABLE platoons (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        creator INTEGER NOT NULL REFERENCES players,
        mapName TEXT NOT NULL,
        roomLevel INTEGER NOT NULL,
        createTime INTEGER NOT NULL,
        expirationTime INTEGER NOT NULL) STRICT;
    CREATE INDEX platoonsByExpiry ON platoons (expirationTime);
)";

/// The live ones; those that he belongs to come first, and have "isMine".
Value LivePlatoons(Call& call, const Player& player) {
    // isMine comes out as 1 or 0 and sorts first, so the limit cuts off strangers' platoons before
    // his own or his friends'.
    return call.database.Run(
        "SELECT *, creator = ?1 OR creator IN (SELECT friend FROM friends WHERE player = ?1) AS isMine "
        "FROM platoons WHERE expirationTime > ?2 ORDER BY isMine DESC, id DESC LIMIT ?3",
        {player.Id(), call.now, kMaxListed});
}

Value WithCreators(Call& call, const Value& platoons) {
    // Each loop variable refers to the table inside the list, so the changes show in the list that
    // is returned. isMine goes here too, so whoever needs it must read it first, as UpdateProfile
    // does.
    for (Value platoon : platoons.Items()) {
        platoon.Set("player", PlayerCard(call, platoon["creator"].ToLong()));
        platoon.Remove("creator");
        platoon.Remove("isMine");
    }
    return platoons;
}

void UpdateProfile(Call& call, Player& player) {
    const Value live = LivePlatoons(call, player);
    Value mine = Value::List();
    for (const Value& platoon : live.Items()) {
        if (platoon["isMine"].ToInt() != 0) mine.Add(platoon);
    }
    const auto idOf = [](const Value& platoon) { return platoon["id"].ToLong(); };
    // Both lists run from the newest id to the oldest, so equal ids in equal order mean that
    // nothing began or ended. The profile is then left alone.
    if (!std::ranges::equal(mine.Items(), player["Platoons"].Items(), {}, idOf, idOf))
        player.Set("Platoons", WithCreators(call, mine));
}

void ListPlatoons(Call& call) {
    call.response.Set("platoons", WithCreators(call, LivePlatoons(call, *call.player)));
}

/// {mapName}
void CreatePlatoon(Call& call) {
    Player& player = *call.player;
    const Value options = call.catalogue.Rule("Platoons");
    // A missing or unknown name becomes random_map, which the check below refuses.
    const MapId mapId = engine::ParseEnum<MapId>(call.form["mapName"]).value_or(MapId::random_map);
    const Value& map = call.catalogue.Map(static_cast<int>(mapId));
    // The profile's list holds friends' platoons too, so one of theirs also keeps him from opening
    // his own. All these checks come before Pay, so that a refused request costs nothing.
    Require(options["isEnabled"].ToBool() && player["Platoons"].Size() == 0);
    Require(mapId != MapId::random_map && map["isEnabled"].ToBool() &&
            player.Level() >= map["mapLevel"].ToInt());
    Require(!call.database.First("SELECT 1 FROM friends WHERE player = ?", {player.Id()}).IsNone());
    player.Pay(options["price"]);

    // The bots of the room suit the creator's vehicle, unless the options name a level.
    const int level = options["roomLevel"].ToInt() > 0
                          ? options["roomLevel"].ToInt()
                          : call.catalogue.Tank(player["CurrentTank"].ToLong())["tankGroup"].ToInt(1);
    // The columns are INTEGER in a STRICT table, which refuses a time with a fraction. Created at
    // 1000 with a lifetime of 600, a platoon is listed until just before 1600.
    const auto now = static_cast<std::int64_t>(call.now);
    call.database.Run(
        "INSERT INTO platoons (creator, mapName, roomLevel, createTime, expirationTime) "
        "VALUES (?, ?, ?, ?, ?)",
        {player.Id(), engine::NameOf(mapId), level, now, now + options["lifetime"].ToLong()});
    UpdateProfile(call, player);
}

// Only clears the table: LivePlatoons filters by time itself, so rows that wait for the daily job
// stay out of sight.
void Prune(Call& call) {
    call.database.Run("DELETE FROM platoons WHERE expirationTime < ?", {call.now});
}

const RegisterFeature platoons({.name = "platoons",
                                .requests = {{"/platoons/get/list", Access::Player, ListPlatoons},
                                             {"/platoons/add/platoon", Access::Player, CreatePlatoon}},
                                .migrations = {kTables},
                                .jobs = {{"prunePlatoons", kDay, Prune}},
                                .onPlayerLoaded = UpdateProfile});

}  // namespace
