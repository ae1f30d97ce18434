#include "servers/game/Owner.h"

#include "servers/game/Requests.h"

using engine::Value;

namespace {

/// Whether it looks as if he had begun anew on `device`: the first one was never used again once that player was there, and its
/// own has come further.
bool HasBegunAnew(Call& call, const Value& first, std::string_view device) {
    const auto experience = [&](const Value& player) {
        return call.PlayerById(player.ToLong())["Experience"].ToLong();
    };
    const Value own = call.database.First("SELECT player, firstPlayer FROM devices WHERE name = ?", {device});
    const Value isSince = call.database.First(
        "SELECT (SELECT max(since) FROM sessions WHERE device = ?) < "
        "(SELECT min(value) FROM players, json_each(revisions) WHERE players.id = ?) AS yes",
        {first["name"], own["player"]});
    return isSince["yes"].ToLong() == 1 && own["player"].ToLong() == own["firstPlayer"].ToLong() &&
           experience(first["player"]) > experience(own["player"]);
}

}  // namespace

void RecognizeOwner(Call& call, std::string_view device) {
    Database& database = call.database;
    const std::string known(database.First("SELECT owner FROM server")["owner"].ToText());
    if (known == device) return;
    const Value first = database.First(
        "SELECT name, player, firstPlayer FROM devices ORDER BY name = ? DESC, firstPlayer LIMIT 1", {known});
    if (first.IsNone()) return;
    if (database.First("SELECT 1 AS found FROM devices WHERE name = ?", {device}).IsNone()) {
        database.Run("INSERT INTO devices (name, player, firstPlayer) VALUES (?, ?, ?)",
                     {device, first["player"], first["firstPlayer"]});
    } else if (known.empty() && HasBegunAnew(call, first, device)) {
        database.Run("UPDATE devices SET player = ? WHERE name = ?", {first["player"], device});
    }
    database.Run("UPDATE server SET owner = ?", {device});
}
