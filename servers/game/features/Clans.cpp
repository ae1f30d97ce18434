/*
 * Keeps clans, their members and the requests to join in SQLite tables, and carries out each
 * change to them for the game's requests and the web pages alike. The tables are the truth; a
 * player's "ClanInfo" is a copy that UpdateClanInfo rebuilds, so it has to run after the tables
 * are written. A clan lives as long as it has a member: the founder enters as commander, and the
 * last one to leave takes the clan with him. AnswerClanRequest writes before its last check, so it
 * counts on a transaction around it.
 */
#include "servers/game/features/Clans.h"

#include "engine/base/Json.h"
#include "servers/game/Nick.h"
#include "servers/game/Ranking.h"
#include "servers/game/Requests.h"
#include "servers/game/features/Cards.h"
#include "servers/game/features/Chat.h"

using engine::Value;
using Http::Error;

namespace {

// Leaves room for the 60 characters of the web form: as UTF-8 they take at most 3 bytes per UTF-16
// unit, 180 in all.
constexpr std::size_t kMaxSloganBytes = 200;

// The primary key allows one clan per player. joined is REAL, so two who joined within the same
// second still have an order, which LeaveClan needs to choose a successor.
constexpr const char* kTables = R"(
    CREATE TABLE clans (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        name TEXT NOT NULL,
        nameKey TEXT NOT NULL UNIQUE,  -- see Nick::key
        slogan TEXT NOT NULL,
        image TEXT NOT NULL,
        league INTEGER NOT NULL DEFAULT 0,
        lastLeague INTEGER NOT NULL DEFAULT 0) STRICT;
    CREATE TABLE clanMembers (
        player INTEGER PRIMARY KEY REFERENCES players,
        clan INTEGER NOT NULL REFERENCES clans ON DELETE CASCADE,
        rank TEXT NOT NULL,            -- "Commander" or "Fighter"
        joined REAL NOT NULL) STRICT;
    CREATE INDEX membersOfClans ON clanMembers (clan);
)";

constexpr const char* kRequests = R"(
    CREATE TABLE clanRequests (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL UNIQUE REFERENCES players,
        clan INTEGER NOT NULL REFERENCES clans ON DELETE CASCADE,
        created INTEGER NOT NULL) STRICT;
    CREATE INDEX requestsOfClans ON clanRequests (clan);
)";

void RequireMayJoin(Call& call, const Player& player, Error tooLow) {
    Require(player.Level() >= call.catalogue.Rule("GameData/accountManagementMinLevel").ToInt(), tooLow);
    Require(ClanOf(call, player.Id()) == 0, Error::ClanMemberAlreadyInClan);
}

// Looks at the members before the new one is added, so it has to run ahead of AddMember: with a
// maximum of 20, a clan of 19 passes and one of 20 is refused.
void RequireFreePlace(Call& call, std::int64_t clanId) {
    const Value clan = ClanCard(call, clanId);
    Require(!clan.IsNone());
    Require(clan["membersCount"].ToInt() < call.catalogue.Rule("ClanSettings/maxMembers").ToInt(),
            Error::ClanIsFull);
}

void AddMember(Call& call, std::int64_t clanId, std::int64_t playerId, const char* rank) {
    // Drops his request to whichever clan, so that no other commander can still approve somebody
    // who is already a member.
    call.database.Run("DELETE FROM clanRequests WHERE player = ?", {playerId});
    call.database.Run("INSERT INTO clanMembers VALUES (?, ?, ?, ?)", {playerId, clanId, rank, call.now});
}

/// {clanId}
void Apply(Call& call) {
    ApplyToClan(call, *call.player, call.form.Number("clanId"));
}

/// {requestId}
template <bool isApproved>
void Answer(Call& call) {
    AnswerClanRequest(call, *call.player, call.form.Number("requestId"), isApproved);
}

// kTables has to stand first, since kRequests refers to clans. onPlayerLoaded renews the copy of a
// player whose clan changed while he was away.
const RegisterFeature clans({.name = "clans",
                             .requests = {{"/player/addClanRequest", Access::Player, Apply},
                                          {"/player/approveClanRequest", Access::Player, Answer<true>},
                                          {"/player/rejectClanRequest", Access::Player, Answer<false>}},
                             .migrations = {kTables, kRequests},
                             .onPlayerLoaded = UpdateClanInfo});

}  // namespace

void FoundClan(Call& call, Player& founder, std::string_view name, std::string_view slogan,
               std::int64_t emblem) {
    RequireMayJoin(call, founder, Error::ClanLowLevelForCreateClan);
    const std::optional<Nick> nick = ReadNick(name, call.catalogue.RudeWords());
    // It is part of a URL.
    Require(nick && nick->shown.find_first_not_of('.') != std::string::npos, Error::ClanInvalidName);
    // Tested on the raw text, since CleanText would turn too long a slogan into an empty one
    // without an error.
    Require(slogan.size() <= kMaxSloganBytes, Error::ClanInvalidSlogan);
    Require(emblem >= 1 && emblem <= std::ssize(call.catalogue.File("social")["emblems"].Items()));
    Require(call.database.First("SELECT id FROM clans WHERE nameKey = ?", {nick->key}).IsNone(),
            Error::ClanNameAlreadyExists);

    call.database.Run("INSERT INTO clans (name, nameKey, slogan, image) VALUES (?, ?, ?, ?)",
                      {nick->shown, nick->key, CleanText(slogan, kMaxSloganBytes), std::to_string(emblem)});
    // Has to be read before another insert, which could change the last id.
    const std::int64_t clanId = call.database.LastId();
    Ranking(call.database, kClansBoard).Set(clanId, 0);
    AddMember(call, clanId, founder.Id(), "Commander");
    UpdateClanInfo(call, founder);
}

void ApplyToClan(Call& call, const Player& applicant, std::int64_t clanId) {
    RequireMayJoin(call, applicant, Error::ClanLowLevelForJoinClan);
    RequireFreePlace(call, clanId);
    // Applying elsewhere replaces the old request: without this delete the UNIQUE player would
    // make the insert below be ignored, and the old request would stay. Applying again to the same
    // clan keeps the first request with its id and time.
    call.database.Run("DELETE FROM clanRequests WHERE player = ? AND clan <> ?", {applicant.Id(), clanId});
    call.database.Run("INSERT OR IGNORE INTO clanRequests (player, clan, created) VALUES (?, ?, ?)",
                      {applicant.Id(), clanId, static_cast<std::int64_t>(call.now)});
}

void AnswerClanRequest(Call& call, Player& commander, std::int64_t requestId, bool isApproved) {
    const std::int64_t clanId = CommandedClan(call, commander.Id());
    Require(clanId != 0, Error::ClanMemberIsNotCommander);
    // Matching the clan as well keeps a commander from answering another clan's requests.
    const Value request = call.database.First(
        "DELETE FROM clanRequests WHERE id = ? AND clan = ? RETURNING player", {requestId, clanId});
    if (!isApproved) return;  // also one that was withdrawn meanwhile
    Require(!request.IsNone());
    RequireFreePlace(call, clanId);
    AddMember(call, clanId, request["player"].ToLong(), "Fighter");
    // Renews the commander's copy, whose member count has changed; the new member's follows
    // through onPlayerLoaded.
    UpdateClanInfo(call, commander);
}

void LeaveClan(Call& call, Player& member) {
    // Deleting comes first, so that the search for a successor cannot find the one who leaves.
    const Value left =
        call.database.First("DELETE FROM clanMembers WHERE player = ? RETURNING clan, rank", {member.Id()});
    Require(!left.IsNone(), Error::PlayerNotInClan);
    // If the commander joined at 10 and others at 20 and 30, the one from 20 takes over. A leaving
    // fighter changes no rank.
    const Value successor = call.database.First(
        "SELECT player FROM clanMembers WHERE clan = ? ORDER BY joined LIMIT 1", {left["clan"]});
    if (successor.IsNone()) {
        call.database.Run("DELETE FROM clans WHERE id = ?", {left["clan"]});
        call.database.Run("DELETE FROM scores WHERE board GLOB 'clans*' AND owner = ?", {left["clan"]});
    } else if (left["rank"].ToText() == "Commander") {
        call.database.Run("UPDATE clanMembers SET rank = 'Commander' WHERE player = ?",
                          {successor["player"]});
    }
    UpdateClanInfo(call, member);
}

void DismissFromClan(Call& call, Player& commander, std::int64_t memberId) {
    const std::int64_t clanId = CommandedClan(call, commander.Id());
    Require(clanId != 0, Error::ClanMemberIsNotCommander);
    // A commander goes through LeaveClan instead, which hands on the command. So a dismissal
    // leaves the clan with at least its commander and cannot dissolve it.
    Require(memberId != commander.Id(), Error::ClanCanNotRemoveCommander);
    Require(ClanOf(call, memberId) == clanId, Error::ClanPlayerIsNotInClan);
    LeaveClan(call, call.PlayerById(memberId));
    UpdateClanInfo(call, commander);
}

// Gives 0 for somebody who commands nothing. Ids start at 1, so a query with that 0 matches no
// clan.
std::int64_t CommandedClan(Call& call, std::int64_t playerId) {
    return call.database
        .First("SELECT clan FROM clanMembers WHERE player = ? AND rank = 'Commander'", {playerId})["clan"]
        .ToLong();
}

void UpdateClanInfo(Call& call, Player& player) {
    const Value membership =
        call.database.First("SELECT clan, rank FROM clanMembers WHERE player = ?", {player.Id()});
    // Writes the empty table just when the copy still holds a clan, so loading a player without
    // one changes nothing.
    if (membership.IsNone()) {
        if (player["ClanInfo"].Size() > 0) player.Set("ClanInfo", Value::Table());
        return;
    }
    Value info = ClanCard(call, membership["clan"].ToLong());
    info.Set("rank", membership["rank"]);
    // As JSON, since integers change their width when they are stored.
    if (engine::WriteJson(info) != engine::WriteJson(player["ClanInfo"])) player.Set("ClanInfo", info);
}

Value ClanRequestsTo(Call& call, std::int64_t commanderId) {
    const Value rows =
        call.database.Run("SELECT id, player, created FROM clanRequests WHERE clan = ? ORDER BY id LIMIT 50",
                          {CommandedClan(call, commanderId)});
    Value cards = Value::List();
    for (const Value& row : rows.Items()) {
        Value card = PlayerCard(call, row["player"].ToLong());
        card.Set("requestId", row["id"]);
        card.Set("createTime", row["created"]);
        cards.Add(card);
    }
    return cards;
}
