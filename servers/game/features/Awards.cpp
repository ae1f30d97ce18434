// Awards that wait until the player claims them: for levels, leagues and kits. Each is paid once.
#include <algorithm>
#include <cmath>

#include "servers/game/Requests.h"
#include "servers/game/features/Clans.h"

using engine::Value;

namespace {

/// "lastDay" was the end of a day of UTC, and becomes the local date of the last visit.
constexpr const char* kLocalDays = R"(
    UPDATE players SET state = json_set(state, '$.lastDay', unixepoch(
            min(json_extract(data, '$.LastVisit') + 31536000, json_extract(state, '$.lastDay') - 1), 'unixepoch', 'localtime')
            / 86400)
        WHERE json_extract(state, '$.lastDay') IS NOT NULL;
)";

/// One level at a time, by the formulas that the client shows.
void ClaimLevelUp(Call& call) {
    Player& player = *call.player;
    const int level = player["LastLevelUpAward"].ToInt() + 1;
    Require(level <= player.Level());
    player.Earn(Price("Silver", call.catalogue.Rule("GameData/levelUpAwardCoeffSilver").ToLong() * level));
    player.Earn(
        Price("Gold", std::lround(std::ceil(call.catalogue.Rule("GameData/levelUpAwardCoeffGold").ToFloat() *
                                            static_cast<float>(level)))));
    player.AddFuel(player["MaxFuel"].ToDouble());
    player.Set("LastLevelUpAward", level);
}

void ClaimGoldKit(Call& call) {
    Player& player = *call.player;
    Require(!player["GoldKitAwardIsObtained"].ToBool(true));
    player.Earn(Price("Gold", player["GoldKitAwardVal"].ToLong()));
    player.Set("GoldKitAwardIsObtained", true);
}

/// {itemId}
void ClaimProKit(Call& call) {
    Value awards = (*call.player)["KitsAwards"];
    const auto items = awards.Items();
    const auto award = std::ranges::find(items, call.form["itemId"],
                                         [](const Value& item) { return item["itemId"].ToText(); });
    Require(award != items.end());
    call.player->Earn((*award)["price"]);
    awards.RemoveAt(static_cast<std::size_t>(award - items.begin()));
    call.player->Touch("KitsAwards");
}

/// Pays for the league that was reached, not for those that were passed on the way.
void PayLeague(Call& call, std::string_view bands, int league, int lastLeague) {
    Require(league > lastLeague);
    for (const Value& band : call.catalogue.Options()["Leagues"][bands].Items()) {
        if (band["league"].ToInt() == league && band["award"].IsTable())
            return call.player->Earn(band["award"]);
    }
}

void ClaimPlayerLeague(Call& call) {
    Player& player = *call.player;
    PayLeague(call, "playerLeagues", player["League"].ToInt(), player["LastLeague"].ToInt());
    player.Set("LastLeague", player["League"]);
}

void ClaimClanLeague(Call& call) {
    Player& player = *call.player;
    const std::int64_t clan = CommandedClan(call, player.Id());
    Require(clan != 0, Http::Error::ClanMemberIsNotCommander);
    PayLeague(call, "clanLeagues", player["ClanInfo"]["league"].ToInt(),
              player["ClanInfo"]["lastLeague"].ToInt());
    call.database.Run("UPDATE clans SET lastLeague = league WHERE id = ?", {clan});
    UpdateClanInfo(call, player);
}

/// Days on which the player was seen, without a gap; some achievements depend on it.
void CountDay(Call& call, Player& player) {
    const std::int64_t today = DayOf(call.now), last = player.State("lastDay").ToLong();
    if (&player != call.player || today == last) return;
    player.Set("DaysInARow", today - last > 1 ? 1 : player["DaysInARow"].ToInt() + 1);
    player.SetState("lastDay", today);
}

const RegisterFeature awards({.name = "awards",
                              .requests = {{"/player/getLevelUpAward", Access::Player, ClaimLevelUp},
                                           {"/player/getNewbieGoldKitReward", Access::Player, ClaimGoldKit},
                                           {"/player/getProKitReward", Access::Player, ClaimProKit},
                                           {"/player/getLeagueUpAward", Access::Player, ClaimPlayerLeague},
                                           {"/clan/getLeagueUpAward", Access::Player, ClaimClanLeague}},
                              .migrations = {kLocalDays},
                              .onPlayerLoaded = CountDay});

}  // namespace
