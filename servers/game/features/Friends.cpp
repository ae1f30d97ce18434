// Friend lists and friend requests.
#include "servers/game/features/Friends.h"

#include "engine/base/Format.h"
#include "servers/game/Requests.h"
#include "servers/game/features/Cards.h"

using engine::Value;

namespace {

// Stores friendship as directed rows: a request is one row from the asker to the asked, and
// acceptance makes it two, one each way. Declining keeps the asker's row with another status,
// while removal deletes both directions. Each request handler ends by sending the caller's list
// afresh, so the client sees the result of its change at once.
constexpr int kPending = 0, kAccepted = 1, kDeclined = 2;  // the client's FriendStatus
// Never stored: StatusOf returns it when there is no row in that direction.
constexpr int kNotListed = -1;
constexpr int kMaxRequestsListed = 50;
constexpr RateLimit kFriendRequests{20, 600};

// The primary key allows one status per direction, which SetStatus relies on to replace a row
// instead of adding another. The index serves lookups from the asked player's side, as in
// FriendRequestsTo.
constexpr const char* kTables = R"(
    CREATE TABLE friendships (
        player INTEGER NOT NULL REFERENCES players,  -- whose list it is on; an accepted one is on both lists
        friend INTEGER NOT NULL REFERENCES players,
        status INTEGER NOT NULL,
        PRIMARY KEY (player, friend)) STRICT, WITHOUT ROWID;
    CREATE INDEX friendshipsByFriend ON friendships (friend, status);
)";

// For the queries of other features.
constexpr const char* kAcceptedView =
    "CREATE VIEW friends AS SELECT player, friend FROM friendships WHERE status = 1";

int StatusOf(Call& call, std::int64_t player, std::int64_t other) {
    return call.database
        .First("SELECT status FROM friendships WHERE player = ? AND friend = ?", {player, other})["status"]
        .ToInt(kNotListed);
}

void SetStatus(Call& call, std::int64_t player, std::int64_t other, int status) {
    call.database.Run("REPLACE INTO friendships VALUES (?, ?, ?)", {player, other, status});
}

// Counts the caller's rows of every status, so his unanswered and declined requests take up places
// too. With a limit of 50, 49 rows pass and 50 are refused.
void RequirePlaceOnList(Call& call) {
    const Value listed = call.database.First("SELECT count(*) AS count FROM friendships WHERE player = ?",
                                             {call.player->Id()});
    Require(listed["count"].ToInt() < call.catalogue.File("social")["maxFriends"].ToInt(),
            Http::Error::PlayerFriendsListIsFull);
}

/// The list as a leaderboard by experience. The player is on it himself, without a status.
void ListFriends(Call& call) {
    const Value rows = call.database.Run(
        "SELECT id, status "
        "FROM (SELECT friend AS other, status FROM friendships WHERE player = ?1 UNION SELECT ?1, NULL) "
        "JOIN players ON id = other ORDER BY data ->> 'Experience' DESC, id",
        {call.player->Id()});
    Value list = Value::List();
    for (const Value& row : rows.Items()) {
        Value card = PlayerCard(call, row["id"].ToLong());
        // The size is read before the card is added, so the first row gets place 1.
        card.Set("place", static_cast<int>(list.Size()) + 1);
        if (!row["status"].IsNone()) card.Set("status", row["status"]);
        list.Add(card);
    }
    call.response.Set("stats", list);
}

/// Whoever wants a friendship reads the other in the chat again. A block by the other stays.
void Unblock(Call& call, std::int64_t other) {
    call.database.Run("DELETE FROM blacklist WHERE player = ? AND blocked = ?", {call.player->Id(), other});
}

/// {playerId}
void AcceptFriend(Call& call) {
    const std::int64_t me = call.player->Id(), other = call.form.Number("playerId");
    const int status = StatusOf(call, other, me);
    // A declined request can still be accepted later. Without a request, or once it is accepted,
    // the call is refused.
    Require(status == kPending || status == kDeclined);
    // Only the caller's list is checked: the asker's row exists already and merely changes its
    // status.
    RequirePlaceOnList(call);
    SetStatus(call, other, me, kAccepted);
    SetStatus(call, me, other, kAccepted);
    Unblock(call, other);
    ListFriends(call);
}

/// {playerId}. Asking somebody who has asked first accepts him.
void AddFriend(Call& call) {
    const std::int64_t me = call.player->Id(), other = call.form.Number("playerId");
    Require(other != me && !PlayerCard(call, other).IsNone());
    const int theirs = StatusOf(call, other, me);
    if (theirs == kPending || theirs == kDeclined) return AcceptFriend(call);
    // Any earlier row of the caller's is left as it is, so asking again doesn't revive a declined
    // request. Once either player removes the other, the row is gone and a new request can be
    // made.
    if (StatusOf(call, me, other) == kNotListed) {
        // Checked before the attempt is counted, so a full list doesn't use up the rate limit.
        RequirePlaceOnList(call);
        Require(call.CountAttempt(engine::Format("friend requests of {0}", me), kFriendRequests));
        SetStatus(call, me, other, kPending);
        Unblock(call, other);
    }
    ListFriends(call);
}

/// {playerId}
void DeclineFriend(Call& call) {
    const std::int64_t other = call.form.Number("playerId");
    // Only a waiting request can be declined; an accepted friendship has to go through
    // RemoveFriend.
    Require(StatusOf(call, other, call.player->Id()) == kPending);
    SetStatus(call, other, call.player->Id(), kDeclined);
    ListFriends(call);
}

/// {playerId}
void RemoveFriend(Call& call) {
    // Works whatever the status, so it also withdraws a request that is still waiting. With no
    // matching row it deletes nothing and the list is still sent.
    call.database.Run(
        "DELETE FROM friendships WHERE player = ?1 AND friend = ?2 OR player = ?2 AND friend = ?1",
        {call.player->Id(), call.form.Number("playerId")});
    ListFriends(call);
}

const RegisterFeature friends({.name = "friends",
                               .requests = {{"/statistics/friends", Access::Player, ListFriends},
                                            {"/player/addFriend", Access::Player, AddFriend},
                                            {"/player/acceptFriend", Access::Player, AcceptFriend},
                                            {"/player/declineFriend", Access::Player, DeclineFriend},
                                            {"/player/removeFriend", Access::Player, RemoveFriend}},
                               .migrations = {kTables, kAcceptedView}});

}  // namespace

bool AreFriends(Call& call, std::int64_t a, std::int64_t b) {
    // One direction is enough, because acceptance writes both rows and removal deletes both.
    return StatusOf(call, a, b) == kAccepted;
}

Value FriendRequestsTo(Call& call, std::int64_t playerId) {
    // Requests from players whom this one has blocked are left out but stay in the table, so they
    // show again once the block is lifted.
    const Value rows = call.database.Run(
        "SELECT player FROM friendships WHERE friend = ?1 AND status = ?2 "
        "AND player NOT IN (SELECT blocked FROM blacklist WHERE player = ?1) LIMIT ?3",
        {playerId, kPending, kMaxRequestsListed});
    Value cards = Value::List();
    for (const Value& row : rows.Items())
        cards.Add(PlayerCard(call, row["player"].ToLong()));
    return cards;
}
