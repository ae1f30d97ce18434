// The chat: a room for each country, each clan and each pair of friends. A client never names a room: it follows from who
// he is, so nobody reads or writes where he does not belong.
#include "servers/game/features/Chat.h"

#include <algorithm>
#include <map>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "servers/game/Locale.h"
#include "servers/game/Requests.h"
#include "servers/game/features/Cards.h"
#include "servers/game/features/Clans.h"
#include "servers/game/features/Friends.h"

using engine::Value;

namespace {

constexpr std::size_t kMaxMessageBytes = 256;
constexpr int kMessagesPerResponse = 50;
constexpr int kModerator = 1;  // a privilege
constexpr RateLimit kMessages{10, 20};
constexpr double kMessagesKeptSeconds = 90 * kDay.seconds;

// AUTOINCREMENT keeps an id from being used again after Prune has deleted rows, so a client's
// lastMessageId stays a valid mark. The index on (room, id) lets NewestMessages read one room
// backwards by id. The key (target, reporter) allows one complaint per pair.
constexpr const char* kTables = R"(
    CREATE TABLE messages (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        room TEXT NOT NULL,
        sender INTEGER NOT NULL REFERENCES players,
        text TEXT NOT NULL,
        created INTEGER NOT NULL,
        isModerator INTEGER NOT NULL) STRICT;
    CREATE INDEX messagesOfRooms ON messages (room, id);
    CREATE TABLE blacklist (
        player INTEGER NOT NULL REFERENCES players,
        blocked INTEGER NOT NULL REFERENCES players,
        PRIMARY KEY (player, blocked)) STRICT, WITHOUT ROWID;
    CREATE TABLE complaints (
        target INTEGER NOT NULL REFERENCES players,
        reporter INTEGER NOT NULL REFERENCES players,
        created INTEGER NOT NULL,
        PRIMARY KEY (target, reporter)) STRICT, WITHOUT ROWID;
)";

std::string CountryRoom(const Player& player) {
    return engine::Format("country/{0}", player.State("country").ToText());
}
std::string ClanRoom(std::int64_t clan) {
    return engine::Format("clan/{0}", clan);
}
// The smaller id goes first, so both friends reach the same room: 7 writing to 3 and 3 writing to
// 7 both get "friends/3/7".
std::string FriendRoom(std::int64_t a, std::int64_t b) {
    return engine::Format("friends/{0}/{1}", std::min(a, b), std::max(a, b));
}

bool IsModerator(const Player& player) {
    return player.State("privilege").ToInt() == kModerator;
}
double BanSeconds(const Call& call) {
    return call.catalogue.Rule("Chat/moderatorAvailableBanTime").ToDouble();
}
/// Its end; 0 when he is not banned.
std::int64_t BanOf(const Call& call) {
    const double end = call.player->State("chatBanEnd").ToDouble();
    return IsOver(end, call.now, BanSeconds(call)) ? 0 : static_cast<std::int64_t>(end);
}

// --- Reading

/// The newest ones after that id, newest first, without those of players on the reader's blacklist.
Value NewestMessages(Call& call, const std::string& room, std::int64_t afterId, int count) {
    // An afterId of 0 takes the room from its beginning, as ids start at 1. The blacklist is
    // applied inside the query, before LIMIT, so hidden messages do not use up places. With 80
    // unread and a count of 50 the newest 50 come and the 30 older ones are left out.
    Value rows = call.database.Run(
        "SELECT id AS messageId, sender AS senderId, text AS message, created AS createTime, isModerator "
        "FROM messages WHERE room = ? AND id > ? "
        "AND sender NOT IN (SELECT blocked FROM blacklist WHERE player = ?) ORDER BY id DESC LIMIT ?",
        {room, afterId, call.player->Id(), count});
    for (Value row : rows.Items())
        row.Set("isModerator", row["isModerator"].ToInt() != 0);
    return rows;
}

/// Oldest first, each with the keys of its sender's card.
Value MessagesWithSenders(Call& call, const std::string& room, std::int64_t afterId) {
    const Value rows = NewestMessages(call, room, afterId, kMessagesPerResponse);
    std::map<std::int64_t, Value> cards;
    Value messages = Value::List();
    // Walks the rows backwards, which turns newest first into oldest first. The test sees the
    // index before it is decremented, so three rows give 2, 1, 0 and an empty result gives no
    // step, although the index is unsigned.
    for (std::size_t i = rows.Size(); i-- > 0;) {
        Value message = rows[i];
        Value& card = cards[message["senderId"].ToLong()];
        if (card.IsNone()) card = PlayerCard(call, message["senderId"].ToLong());
        // The card brings its own "id", the sender's. The query therefore calls the message's id
        // messageId, or it would be overwritten here.
        for (const auto& [key, value] : card.Members())
            message.Set(key, value);
        messages.Add(message);
    }
    return messages;
}

Value ReadCountry(Call& call, std::int64_t afterId) {
    const Player& player = *call.player;
    const Value room = Value::Table({{"name", CountryName(player, player)},
                                     {"code", player.State("country").ToText()},
                                     {"messages", MessagesWithSenders(call, CountryRoom(player), afterId)}});
    return Value::Table({{"ban", BanOf(call)}, {"messages", Value::Table({{"country", room}})}});
}

/// An empty room for a player without a clan: he may not have heard yet that he was dismissed.
Value ReadClan(Call& call, std::int64_t afterId) {
    // "ClanInfo" is the player's copy of his clan, kept by UpdateClanInfo; an empty table stands
    // for no clan.
    const Value& clan = (*call.player)["ClanInfo"];
    if (clan.Size() == 0) return Value::Table();
    return Value::Table({{"name", clan["name"]},
                         {"code", clan["image"]},
                         {"messages", MessagesWithSenders(call, ClanRoom(clan["id"].ToLong()), afterId)},
                         {"requests", ClanRequestsTo(call, call.player->Id())}});
}

/// The open conversation, if there is one, comes first; of every other friend only the newest message. It never comes without
/// any: the newest message is also the friend's line in the client's overview.
Value ReadFriends(Call& call, std::int64_t openFriend, std::int64_t afterId) {
    const std::int64_t me = call.player->Id();
    Value conversations = Value::Table();
    if (AreFriends(call, me, openFriend)) {
        Value card = PlayerCard(call, openFriend);
        const std::string room = FriendRoom(me, openFriend);
        // These stay newest first and carry just the senderId, unlike the country and clan rooms,
        // which go through MessagesWithSenders.
        const Value unread = NewestMessages(call, room, afterId, kMessagesPerResponse);
        // When lastMessageId is already the newest message, unread is empty, and a second query
        // from id 0 with a limit of 1 fetches that message again.
        card.Set("messages", unread.Size() > 0 ? unread : NewestMessages(call, room, 0, 1));
        conversations.Set(std::to_string(openFriend), card);
    }
    const Value others = call.database.Run(
        "SELECT friend AS id FROM friends WHERE player = ? AND friend <> ?", {me, openFriend});
    for (Value other : others.Items()) {
        other.Set("messages", NewestMessages(call, FriendRoom(me, other["id"].ToLong()), 0, 1));
        conversations.Set(std::to_string(other["id"].ToLong()), other);
    }
    return Value::Table({{"name", "friends"},
                         {"code", "friends"},
                         {"messages", conversations},
                         {"requests", FriendRequestsTo(call, me)}});
}

/// {payload: {room: {lastMessageId, playerId}}}
void LoadMessages(Call& call) {
    const Value rooms = call.form.Json("payload");
    for (const auto& [room, query] : rooms.Members()) {
        const std::int64_t afterId = query["lastMessageId"].ToLong();
        if (room == "country") call.response.Set(room, ReadCountry(call, afterId));
        if (room == "clan") call.response.Set(room, ReadClan(call, afterId));
        if (room == "friends")
            call.response.Set(room, ReadFriends(call, query["playerId"].ToLong(), afterId));
    }
}

// --- Writing: {message, lastMessageId}. The response is the room.

void Write(Call& call, const std::string& room) {
    // Does not check that the player belongs in the room: each caller has to do that first.
    const Player& player = *call.player;
    const std::string text = CleanText(call.form["message"], kMaxMessageBytes);
    Require(player.Level() >= call.catalogue.Rule("Chat/minAccessLevel").ToInt());
    // The order matters: an empty text, which CleanText also returns for one that is too long,
    // stops before CountAttempt and costs no attempt. The key holds the player and not the room,
    // so his country, clan and friends' messages draw on one allowance.
    Require(!text.empty() && call.CountAttempt(engine::Format("messages of {0}", player.Id()), kMessages),
            Http::Error::InternalInvalidChatMessage);
    // The table is STRICT and created is an INTEGER, so a time with a fraction would be refused;
    // hence the cast. isModerator is stored with the message and keeps its value when the
    // privilege changes later.
    call.database.Run(
        "INSERT INTO messages (room, sender, text, created, isModerator) VALUES (?, ?, ?, ?, ?)",
        {room, player.Id(), text, static_cast<std::int64_t>(call.now), IsModerator(player)});
}

/// A ban covers this room only. The banned player's message is dropped, and the room tells him why.
void WriteToCountry(Call& call) {
    if (BanOf(call) == 0) Write(call, CountryRoom(*call.player));
    call.response = ReadCountry(call, call.form.Number("lastMessageId"));
}

void WriteToClan(Call& call) {
    const std::int64_t clan = ClanOf(call, call.player->Id());
    // Without this check players without a clan would share a room "clan/0".
    Require(clan != 0, Http::Error::PlayerNotInClan);
    Write(call, ClanRoom(clan));
    call.response = ReadClan(call, call.form.Number("lastMessageId"));
}

void WriteToFriend(Call& call) {
    const std::int64_t other = call.form.Number("playerId");
    // A room can be made from any two ids, so this is what keeps strangers from writing to each
    // other.
    Require(AreFriends(call, call.player->Id(), other));
    Write(call, FriendRoom(call.player->Id(), other));
    call.response = ReadFriends(call, other, call.form.Number("lastMessageId"));
}

// --- Moderation: {playerId}

Player& Target(Call& call) {
    Player& target = call.PlayerById(call.form.Number("playerId"));
    // Compares addresses, which relies on PlayerById giving the object behind call.player for his
    // own id. It keeps a player from banning, reporting or blacklisting himself.
    Require(&target != call.player);
    return target;
}

void Ban(Call& call) {
    Require(IsModerator(*call.player));
    // Sets the end anew instead of adding to it: with bans of 600 seconds, one at 1000 ends at
    // 1600, and another at 1300 moves that to 1900.
    Target(call).SetState("chatBanEnd", call.now + BanSeconds(call));
}

/// Whoever runs the server finds the complaints in its log.
void Complain(Call& call) {
    Require(call.catalogue.Rule("Chat/isComplaintsEnabled").ToBool() &&
            call.player->Level() >= call.catalogue.Rule("Chat/minComplainLevel").ToInt());
    const Player& target = Target(call);
    // RETURNING yields a row only for a real insert. A repeated complaint about the same player is
    // ignored and stays out of the log until Prune has removed the first.
    const Value added =
        call.database.Run("INSERT OR IGNORE INTO complaints VALUES (?, ?, ?) RETURNING 1",
                          {target.Id(), call.player->Id(), static_cast<std::int64_t>(call.now)});
    if (added.Size() > 0)
        engine::LogInfo("{0} (player {1}) complains about {2} (player {3}) in the chat",
                        (*call.player)["NickName"].ToText(), call.player->Id(), target["NickName"].ToText(),
                        target.Id());
}

// Deletes no messages: NewestMessages hides the blocked sender from this reader in each room,
// while others still see him.
void Blacklist(Call& call) {
    call.database.Run("INSERT OR IGNORE INTO blacklist VALUES (?, ?)",
                      {call.player->Id(), Target(call).Id()});
}

void AppointModerator(Call& call, Player& player, Value&) {
    const bool isListed =
        std::ranges::count(call.catalogue.File("social")["moderators"].Items(), Value(player.Id())) > 0;
    // Follows the list both ways: a player who was added gets 1, one who was taken off goes back
    // to 0. For somebody unlisted with another privilege, say 2, both sides are false and it stays
    // 2.
    if (isListed != IsModerator(player)) player.SetState("privilege", isListed ? kModerator : 0);
}

// Runs weekly, so a message can outlive the 90 days by some days. Removing a complaint also lets
// the same reporter complain about the same player again.
void Prune(Call& call) {
    call.database.Run("DELETE FROM messages WHERE created < ?", {call.now - kMessagesKeptSeconds});
    call.database.Run("DELETE FROM complaints WHERE created < ?", {call.now - kMessagesKeptSeconds});
}

// The handlers use call.player without a test for null, so their requests have to stay on
// Access::Player.
const RegisterFeature chat({.name = "chat",
                            .requests = {{"/chat/load/messages", Access::Player, LoadMessages},
                                         {"/chat/setMessage", Access::Player, WriteToCountry},
                                         {"/chat/setClanMessage", Access::Player, WriteToClan},
                                         {"/chat/setFriendMessage", Access::Player, WriteToFriend},
                                         {"/player/chatBan", Access::Player, Ban},
                                         {"/player/chatComplaint", Access::Player, Complain},
                                         {"/chat/blacklist/add", Access::Player, Blacklist}},
                            .migrations = {kTables},
                            .jobs = {{"pruneChat", kWeek, Prune}},
                            .onOptions = AppointModerator});

}  // namespace

std::string CleanText(std::string_view text, std::size_t maxBytes) {
    std::string clean(text);
    // Takes unsigned char because the bytes of UTF-8 letters beyond ASCII are negative where char
    // is signed; they would then count as less than a space and be wiped.
    std::ranges::replace_if(
        clean, [](unsigned char c) { return c < ' ' || c == 0x7F; }, ' ');
    // The size is tested before trimming, so surrounding spaces count: with a limit of 256, 250
    // letters and 10 spaces give an empty text.
    return clean.size() <= maxBytes ? std::string(engine::Trim(clean)) : "";
}
