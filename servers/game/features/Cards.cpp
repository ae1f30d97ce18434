/*
 * Builds the short descriptions of players and clans that other features send to clients, straight
 * from the database. A player's card contains the card of his clan, extended by his rank in it. An
 * unknown id gives an empty Value instead of an error, so callers have to check for it.
 */
#include "servers/game/features/Cards.h"

#include <algorithm>

#include "servers/game/Ranking.h"
#include "servers/game/Requests.h"

using engine::Value;

Value PlayerCard(Call& call, std::int64_t playerId) {
    // Lists show many players, so it reads the few fields without loading each.
    const Value row = call.database.First(
        "SELECT data ->> 'NickName' AS nick, data ->> 'LastVisit' AS visit, data ->> 'VipExpiration' AS vip, "
        "data ->> 'Experience' AS experience, clan, rank, "
        "iif(data ->> 'HideMyFlag', '', state ->> 'country') AS country, "
        "state ->> 'socialNetwork' AS network, state ->> 'socialUid' AS uid "
        "FROM players LEFT JOIN clanMembers ON player = id WHERE id = ?",
        {playerId});
    if (row.IsNone()) return {};
    // LastVisit counts from the client's epoch, so it is shifted before the later of the two times
    // is taken.
    const double active = std::max(row["visit"].ToDouble() + kClientEpoch, call.LastRequestTime(playerId));
    Value card = Value::Table({{"id", playerId},
                               {"nickName", row["nick"]},
                               {"score", row["experience"]},
                               {"lastActiveTime", static_cast<std::int64_t>(active)},
                               {"isVip", row["vip"].ToDouble() > call.now},
                               {"countryCode", row["country"].ToText()}});
    // The network's name is itself the key, with the player's id there as its value.
    if (row["network"].IsText()) card.Set(row["network"].ToText(), row["uid"]);
    // The LEFT JOIN keeps players without a clan; their clan is null and the card gets no such
    // entry.
    if (!row["clan"].IsNone()) {
        Value clan = ClanCard(call, row["clan"].ToLong());
        clan.Set("rank", row["rank"]);
        card.Set("clan", clan);
    }
    return card;
}

Value ClanCard(Call& call, std::int64_t clanId) {
    Value card = call.database.First(
        "SELECT id, name, slogan, image, league, lastLeague, "
        "(SELECT count(*) FROM clanMembers WHERE clan = clans.id) AS membersCount FROM clans WHERE id = ?",
        {clanId});
    if (card.IsNone()) return {};
    const Ranking ranking(call.database, kClansBoard);
    card.Set("place", ranking.Place(clanId));
    card.Set("score", ranking.Score(clanId));
    return card;
}

std::int64_t ClanOf(Call& call, std::int64_t playerId) {
    // Without a membership there is no row, and the result is 0, which stands for no clan.
    return call.database.First("SELECT clan FROM clanMembers WHERE player = ?", {playerId})["clan"].ToLong();
}
