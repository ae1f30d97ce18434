#include "servers/game/Owner.h"

#include "servers/game/Requests.h"

using engine::Value;

namespace {

/// Whether it looks as if he had begun anew on `device`: once that player was there, the first device was never used again and
/// its player earned nothing, but he has come further.
bool HasBegunAnew(Call& call, const Value& first, std::string_view device) {
    const auto experience = [&](const Value& player) {
        return call.PlayerById(player.ToLong())["Experience"].ToLong();
    };
    const Value own = call.database.First("SELECT player, firstPlayer FROM devices WHERE name = ?", {device});
    const Value isSince = call.database.First(
        "SELECT max((SELECT max(since) FROM sessions WHERE device = ?),"
        "           (SELECT ifnull(json_extract(revisions, '$.Experience'), 0) FROM players WHERE id = ?)) < "
        "(SELECT min(value) FROM players, json_each(revisions) WHERE players.id = ?) AS yes",
        {first["name"], first["player"], own["player"]});
    return isSince["yes"].ToLong() == 1 && own["player"].ToLong() == own["firstPlayer"].ToLong() &&
           experience(first["player"]) > experience(own["player"]);
}

}  // namespace

void RecognizeOwner(Call& call, std::string_view device) {
    Database& database = call.database;
    const Value known = database.First("SELECT owner FROM server")["owner"];
    if (known.ToText() == device) return;
    // Only older versions lost ids. Guests may have been on a newer server before its owner.
    const bool isOlder = known.IsNone();
    const Value first = database.First(
        "SELECT name, player, firstPlayer FROM devices WHERE ? OR name = ? ORDER BY firstPlayer LIMIT 1",
        {isOlder, known});
    bool isKnown = !database.First("SELECT 1 AS found FROM devices WHERE name = ?", {device}).IsNone();
    if (!isKnown && !first.IsNone()) {
        database.Run("INSERT INTO devices (name, player, firstPlayer) VALUES (?, ?, ?)",
                     {device, first["player"], first["firstPlayer"]});
        isKnown = true;
    } else if (isKnown && isOlder && HasBegunAnew(call, first, device)) {
        database.Run("UPDATE devices SET player = ? WHERE name = ?", {first["player"], device});
    }
    if (isKnown) database.Run("UPDATE server SET owner = ?", {device});
}
