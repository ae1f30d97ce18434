// Leagues, leaderboards and the weekly tournament. The score is experience: all of it, or that of this week.
//
// A board is named "players/TIME/LEAGUE/AREA" or "clans/TIME/LEAGUE/clans"; "scorers/CLAN" holds what each player has earned
// for that clan this week. The server knows only a player's country, so that is his region.
#include <algorithm>
#include <limits>
#include <map>

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "servers/game/Locale.h"
#include "servers/game/Ranking.h"
#include "servers/game/Requests.h"
#include "servers/game/features/Cards.h"
#include "servers/game/features/Clans.h"

using engine::Value;

namespace {

constexpr std::string_view kLeagues[] = {"none", "bronze", "silver", "gold"};
constexpr std::string_view kWeekly = "week", kTotal = "total", kWorld = "world", kClans = "clans";
constexpr int kTopOfOwnLeague = 10, kTopOfOtherLeagues = 3, kNeighbours = 3;  // rows
constexpr int kPlacesAwarded = 10;

/// For the week in which this comes, a clan's members count as those who have scored. Prizes that a player hasn't seen move
/// to his profile.
constexpr const char* kScorers = R"(
    INSERT INTO scores SELECT 'scorers/' || clan, player, 1 FROM clanMembers;
    UPDATE players SET state = json_set(state, '$.weeklyAwards', 1), data = json_set(data, '$.weeklyAwards',
        json(replace(json_extract(state, '$.messages.weeklyAwards'), '{"place"', '{"number":1,"place"')))
        WHERE json_extract(state, '$.messages.weeklyAwards') IS NOT NULL;
    UPDATE players SET state = json_remove(state, '$.messages');
)";

Ranking Board(Call& call, std::string_view time, int league, std::string_view area) {
    return {call.database,
            engine::Format("{0}/{1}/{2}/{3}", area == kClans ? "clans" : "players", time, league, area)};
}

/// The list under that key, which is added when it isn't there.
Value ListIn(Value& table, std::string_view key) {
    if (!table.Has(key)) table.Set(key, Value::List());
    return table[key];
}

Ranking ScorersOf(Call& call, std::int64_t clan) {
    return {call.database, engine::Format("scorers/{0}", clan)};
}

std::string RegionOf(const Player& player) {
    return engine::Format("in {0}", player.State("country").ToText());
}

/// The highest that the experience reaches; 0 while leagues are off.
int LeagueFor(const Call& call, std::string_view bands, std::int64_t experience) {
    const Value& leagues = call.catalogue.Options()["Leagues"];
    int league = 0;
    for (const Value& band : leagues[bands].Items()) {
        if (leagues["isEnabled"].ToBool() && experience >= band["minExperience"].ToLong())
            league = std::max(league, band["league"].ToInt());
    }
    return std::min(league, static_cast<int>(std::size(kLeagues)) - 1);
}

void UpdateLeague(Call& call, Player& player) {
    const int league = LeagueFor(call, "playerLeagues", player["Experience"].ToLong());
    if (league != player["League"].ToInt()) player.Set("League", league);
}

// --- Scores

/// Enters the player, and takes his week's score along when his league or region has changed.
void RankPlayer(Call& call, std::int64_t gained) {
    Player& player = *call.player;
    UpdateLeague(call, player);
    const int league = player["League"].ToInt();
    const std::string region = RegionOf(player);
    const Value was = player.State("ranked");
    const std::int64_t weekly =
        Board(call, kWeekly, was["league"].ToInt(), kWorld).Score(player.Id()) + gained;
    if (was["league"].ToInt(-1) != league || was["region"].ToText() != region) {
        for (const std::string_view time : {kWeekly, kTotal}) {
            for (const std::string_view area : {kWorld, was["region"].ToText()})
                Board(call, time, was["league"].ToInt(), area).Remove(player.Id());
        }
        player.SetState("ranked", Value::Table({{"league", league}, {"region", region}}));
    }
    for (const std::string_view area : {kWorld, std::string_view(region)}) {
        Board(call, kWeekly, league, area).Set(player.Id(), weekly);
        Board(call, kTotal, league, area).Set(player.Id(), player["Experience"].ToLong());
    }
}

/// A clan scores what its members earn while they belong to it.
void RankClan(Call& call, std::int64_t gained) {
    const Value clan = (*call.player)["ClanInfo"];
    if (clan.Size() == 0) return;
    const std::int64_t id = clan["id"].ToLong(), total = clan["score"].ToLong() + gained;
    if (gained > 0) ScorersOf(call, id).Add(call.player->Id(), gained);
    const int was = clan["league"].ToInt(), league = LeagueFor(call, "clanLeagues", total);
    const std::int64_t weekly = Board(call, kWeekly, was, kClans).Score(id) + gained;
    if (league != was) {
        Board(call, kWeekly, was, kClans).Remove(id);
        Board(call, kTotal, was, kClans).Remove(id);
        call.database.Run("UPDATE clans SET league = ? WHERE id = ?", {league, id});
    }
    Ranking(call.database, kClansBoard).Set(id, total);
    Board(call, kWeekly, league, kClans).Set(id, weekly);
    Board(call, kTotal, league, kClans).Set(id, total);
    UpdateClanInfo(call, *call.player);
}

void ScoreBattle(Call& call, const BattleOutcome& battle) {
    RankPlayer(call, battle.experience);
    RankClan(call, battle.experience);
}

// --- The boards

/// The top and, on a board that the owner is on, his neighbours.
std::vector<Ranking::Entry> Excerpt(const Ranking& board, std::int64_t owner) {
    const int place = board.Place(owner);
    std::vector<Ranking::Entry> entries = board.Range(1, place > 0 ? kTopOfOwnLeague : kTopOfOtherLeagues);
    const int first = std::max(place - kNeighbours, kTopOfOwnLeague + 1);
    if (place > 0)
        std::ranges::copy(board.Range(first, place + kNeighbours + 1 - first), std::back_inserter(entries));
    return entries;
}

std::int64_t TournamentEnd(const Call& call) {
    return static_cast<std::int64_t>(kWeek.EndAfter(call.now));
}

void SendTournamentEnd(Call& call) {
    call.response.Set("endTime", TournamentEnd(call));
}

/// {nickName, score}; both are ignored, since the server knows them. Empty boards are left out.
void SendBoards(Call& call) {
    SendTournamentEnd(call);
    const Player& player = *call.player;
    RankPlayer(call, 0);
    RankClan(call, 0);
    const bool hasLeagues = call.catalogue.Rule("Leagues/isEnabled").ToBool();
    const std::string region = RegionOf(player), regionName = CountryName(player, player);
    const std::pair<std::string_view, std::string_view> areas[] = {
        {kWorld, kWorld}, {"region", region}, {kClans, kClans}};
    std::map<std::pair<bool, std::int64_t>, Value> cards;

    Value stats = Value::Table();
    for (int league = 0; league < (hasLeagues ? std::ssize(kLeagues) : 1); ++league) {
        for (const std::string_view time : {kWeekly, kTotal}) {
            for (const auto& [key, area] : areas) {
                const bool isClan = area == kClans;
                Value rows = Value::List();
                for (const Ranking::Entry& entry :
                     Excerpt(Board(call, time, league, area),
                             isClan ? player["ClanInfo"]["id"].ToLong() : player.Id())) {
                    Value& card = cards[{isClan, entry.owner}];
                    if (card.IsNone())
                        card = isClan ? ClanCard(call, entry.owner) : PlayerCard(call, entry.owner);
                    Value row = card.Copy();
                    row.Set("place", entry.place);
                    row.Set("score", entry.score);
                    rows.Add(row);
                }
                if (rows.Size() == 0) continue;
                Section(hasLeagues ? Section(stats, kLeagues[league]) : stats, time)
                    .Set(key,
                         Value::Table({{"name", area == region ? regionName : ""}, {"leaderBoard", rows}}));
            }
        }
    }
    call.response.Set("stats", stats);
}

// --- The weekly tournament

/// Each entry of the table covers the places up to its own. None when the place wins nothing.
Value PrizeFor(const Call& call, std::string_view area, int league, int place) {
    for (const Value& award : call.catalogue.Options()["TournamentAwards"][area].Items()) {
        if (place > award["place"].ToInt()) continue;
        for (const Value& entry : award["prices"].Items()) {
            if (entry["league"].ToInt() == league) return entry["price"];
        }
        return award["price"];
    }
    return {};
}

/// The player's profile keeps each prize until he has seen it: his client then saves its number.
Value UnseenPrizes(const Player& player) {
    Value unseen = Value::Table();
    for (const auto& [area, prizes] : player["weeklyAwards"].Members()) {
        for (const Value& prize : prizes.Items()) {
            if (prize["number"].ToLong() > player["WeeklyAwardsSeen"].ToLong())
                ListIn(unseen, area).Add(prize);
        }
    }
    return unseen;
}

void PayPrize(Call& call, std::int64_t playerId, std::string_view area, int place, const Value& prize) {
    Player& winner = call.PlayerById(playerId);
    winner.Earn(prize);
    // The client picks the price by the league that he is in when he sees it, which may be another by then.
    Value prices = Value::List();
    for (int league = 0; league < std::ssize(kLeagues); ++league)
        prices.Add(Value::Table({{"league", league}, {"price", prize}}));
    const std::int64_t number = winner.State("weeklyAwards").ToLong() + 1;
    winner.SetState("weeklyAwards", number);
    Value won = UnseenPrizes(winner);
    ListIn(won, area).Add(Value::Table({{"number", number},
                                        {"place", place},
                                        {"name", CountryName(winner, winner)},
                                        {"price", prize},
                                        {"prices", prices}}));
    winner.Set("weeklyAwards", won);
}

/// Who gets the prize of an entry: a clan's goes to those who scored for it this week, also if they have left since.
std::vector<std::int64_t> Winners(Call& call, std::string_view area, std::int64_t owner) {
    if (area != kClans) return {owner};
    std::vector<std::int64_t> players;
    for (const Ranking::Entry& scorer : ScorersOf(call, owner).Range(1, std::numeric_limits<int>::max()))
        players.push_back(scorer.owner);
    return players;
}

void EndWeek(Call& call) {
    // Each player's prizes in the order in which he will see them: of the world, his region and his clan.
    const Value boards = call.database.Run(
        "SELECT DISTINCT board FROM scores WHERE board GLOB '*/week/*' ORDER BY board DESC");
    for (const Value& row : boards.Items()) {
        const std::vector<std::string_view> name = engine::Split(row["board"].ToText(), '/');
        const auto league = static_cast<int>(engine::ParseInteger(name[2]).value_or(0));
        const std::string_view area = name[3] == kWorld || name[3] == kClans ? name[3] : "region";
        Ranking board(call.database, std::string(row["board"].ToText()));
        for (const Ranking::Entry& entry : board.Range(1, kPlacesAwarded)) {
            const Value prize = PrizeFor(call, area, league, entry.place);
            if (entry.score <= 0 || prize.IsNone()) continue;
            for (const std::int64_t winner : Winners(call, area, entry.owner))
                PayPrize(call, winner, area, entry.place, prize);
        }
        board.Clear();
    }
    call.database.Run("DELETE FROM scores WHERE board GLOB 'scorers/*'");
}

void AddTournamentEnd(Call& call, Player&, Value& options) {
    Section(options, "TournamentAwards").Set("endTime", TournamentEnd(call));
}

const RegisterFeature leaderboards({.name = "leaderboards",
                                    .requests = {{"/statistics/setScore", Access::Player, SendBoards},
                                                 {"/tournament/info", Access::Player, SendTournamentEnd}},
                                    .migrations = {kScorers},
                                    .jobs = {{"weeklyTournament", kWeek, EndWeek}},
                                    .savedByClient = {"WeeklyAwardsSeen"},
                                    .onOptions = AddTournamentEnd,
                                    .onPlayerLoaded = UpdateLeague,
                                    .onBattleEnd = ScoreBattle});

}  // namespace
