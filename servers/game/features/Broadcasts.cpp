// Messages from one player to his country, friends or clan, such as calls for help. They are stored once, and each receiver
// picks them up with his next request.
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "servers/game/Requests.h"
#include "servers/game/features/Cards.h"

using engine::Value;

namespace {

// In the order of the client's enumerations.
constexpr std::string_view kAreas[] = {"battle", "hangar", "account"};
// A client names a channel by its position here. The same texts are keys of an area's options, are
// stored with the row and are compared in the query of Deliver, so a changed order or spelling has
// to match in all of them.
constexpr std::string_view kChannels[] = {"country", "friends", "clan"};

constexpr std::size_t kMaxPayloadBytes = 2048;
constexpr int kMaxDelivered = 50;  // at once
constexpr RateLimit kBroadcasts{6, 60};

constexpr const char* kTables = R"(
    CREATE TABLE broadcasts (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        sender INTEGER NOT NULL REFERENCES players,
        channel TEXT NOT NULL,
        country TEXT NOT NULL,  -- the sender's, at that time
        clan INTEGER NOT NULL,
        payload TEXT NOT NULL,
        expires INTEGER NOT NULL) STRICT;
    CREATE INDEX broadcastsByExpiry ON broadcasts (expires);
)";
// Rows from before this column get revision 0, which is never above a known revision of 0 or more.
constexpr const char* kRevisions = "ALTER TABLE broadcasts ADD COLUMN revision INTEGER NOT NULL DEFAULT 0";

/// {actionArea, channels, payload}
void Broadcast(Call& call) {
    const Player& sender = *call.player;
    const Value options = call.catalogue.Rule("BroadcastMessenger");
    // The cast turns a negative number into a huge one, so the single comparison with the size of
    // kAreas refuses both ends.
    const auto areaIndex = static_cast<std::size_t>(call.form.Number("actionArea"));
    Require(options["isEnabled"].ToBool() && areaIndex < std::size(kAreas) &&
            call.form["payload"].size() <= kMaxPayloadBytes);
    // Counted by sender, and only after the cheap checks, so a request refused above uses up no
    // attempt.
    Require(call.CountAttempt(engine::Format("broadcasts of {0}", sender.Id()), kBroadcasts));

    // The sender comes from the session; the payload could name anybody.
    Value payload = call.form.Json("payload");
    Require(payload["uid"].IsText());
    payload.Set("playerId", sender.Id());
    payload.Set("playerNickName", sender["NickName"]);
    payload.Set("score", sender["Experience"]);
    payload.Set("isVip", sender.IsVip());

    const Value& area = options[kAreas[areaIndex]];
    const Value wanted = Form::Parse(call.form["channels"]);
    // Walks the server's channels, not the client's list, so repeated or unknown numbers do no
    // harm: [2, 2, 7] stores one row, for the clan. A channel that the area's options don't enable
    // is skipped silently.
    for (std::int64_t index = 0; index < std::ssize(kChannels); ++index) {
        if (!area[kChannels[index]].ToBool() || std::ranges::count(wanted.Items(), Value(index)) == 0)
            continue;
        // One row for each channel. Country and clan are the sender's at this moment, while
        // friends are looked up on delivery. With a time of 1000.7 and a lifetime of 55, the row
        // expires at 1055.
        call.database.Run(
            "INSERT INTO broadcasts (sender, channel, country, clan, payload, expires, revision) "
            "VALUES (?, ?, ?, ?, ?, ?, ?)",
            {sender.Id(), kChannels[index], sender.State("country").ToText(), ClanOf(call, sender.Id()),
             engine::WriteJson(payload), static_cast<std::int64_t>(call.now) + area["lifetime"].ToLong(55),
             call.revision});
    }
}

void Deliver(Call& call, Value& changes) {
    const Player& player = *call.player;
    // SQLite refuses a query whose INDEXED BY names a missing index, so broadcastsByExpiry can't
    // be dropped or renamed alone. The revision keeps out what came no later than the client's
    // known state, and ELSE takes any channel but the first two as the clan's.
    const Value rows = call.database.Run(
        "SELECT channel, payload, expires FROM broadcasts INDEXED BY broadcastsByExpiry "
        "WHERE expires > ?1 AND revision > ?2 AND sender <> ?3 "
        "AND sender NOT IN (SELECT blocked FROM blacklist WHERE player = ?3) AND CASE channel "
        "WHEN 'country' THEN country = ?4 "
        "WHEN 'friends' THEN sender IN (SELECT friend FROM friends WHERE player = ?3) "
        "ELSE clan IN (SELECT clan FROM clanMembers WHERE player = ?3) END ORDER BY id LIMIT ?5",
        {call.now, call.knownRevision, player.Id(), player.State("country").ToText(), kMaxDelivered});
    if (rows.Size() == 0) return;
    Value byChannel = Value::Table();
    for (const Value& row : rows.Items()) {
        const std::string_view channel = row["channel"].ToText();
        if (!byChannel.Has(channel)) byChannel.Set(channel, Value::List());
        // The temporary Value shares its list with the table, so what is added to it shows up in
        // byChannel. "lifetime" carries the time of expiry here, not a duration.
        Value(byChannel[channel])
            .Add(Value::Table({{"payload", row["payload"]}, {"lifetime", row["expires"]}}));
    }
    changes.Set("BroadcastMessages", byChannel);
}

// Deliver skips expired rows by itself, so this only frees space and may run late.
void Prune(Call& call) {
    call.database.Run("DELETE FROM broadcasts WHERE expires < ?", {call.now});
}

const RegisterFeature broadcasts({.name = "broadcasts",
                                  .requests = {{"/messenger/broadcast", Access::Player, Broadcast}},
                                  .migrations = {kTables, kRevisions},
                                  .jobs = {{"pruneBroadcasts", kDay, Prune}},
                                  .onChangesSent = Deliver});

}  // namespace
