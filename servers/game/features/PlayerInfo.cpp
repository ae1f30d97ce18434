// What players see of each other in the player information window.
#include <algorithm>

#include "servers/game/Locale.h"
#include "servers/game/Requests.h"
#include "servers/game/features/Cards.h"

using engine::Value;

namespace {

constexpr std::int64_t kMaxPerBattle = 1'000'000;  // of any counter

/// The totals that others see are the server's own count, by the rules of the player's own statistics: only the gun's shots
/// and hits make his accuracy, and the training doesn't count.
void CountBattle(Call& call, const BattleOutcome& battle) {
    if (battle.isTraining) return;
    Value totals = TableOrEmpty(call.player->State("battleStats"));
    const auto add = [&totals](std::string_view key, std::int64_t amount) {
        totals.Set(key, totals[key].ToLong() + std::clamp<std::int64_t>(amount, 0, kMaxPerBattle));
    };
    const std::int64_t shots = battle.byWeapon["shoots"].ToLong();
    add("battlesCount", battle.isProperEnd ? 1 : 0);
    add("totalShoots", shots);
    add("totalHits", std::min(battle.byWeapon["hits"].ToLong(), shots));
    add("totalFrags", battle.kills);
    add("totalMileage", battle.stats["mileage"].ToLong());
    add("totalDeaths", battle.stats["deaths"].ToLong());
    totals.Set("maxKillsInARow", std::max(totals["maxKillsInARow"].ToLong(),
                                          std::min(battle.stats["maxKillsInARow"].ToLong(), battle.kills)));
    totals.Set("overralAccuracy", engine::RoundToInt(100 * totals["totalHits"].ToDouble() /
                                                     std::max(totals["totalShoots"].ToDouble(), 1.0)));
    call.player->SetState("battleStats", totals);
}

/// {playerId}
void ShowPlayer(Call& call) {
    const Player& player = call.PlayerById(call.form.Number("playerId"));
    Value card = PlayerCard(call, player.Id()), tanks = Value::List();
    for (const auto& [key, tank] : player["Tanks"].Members())
        tanks.Add(tank["tankId"]);
    card.Set("experience", player["Experience"]);
    card.Set("tanks", tanks);
    card.Set("battleStats", TableOrEmpty(player.State("battleStats")));
    if (!card["countryCode"].ToText().empty())  // unknown, or he hides it
        card.Set("country", CountryName(player, *call.player));
    call.response.Set("player", card);
}

const RegisterFeature playerInfo({.name = "playerInfo",
                                  .requests = {{"/player/info", Access::Player, ShowPlayer}},
                                  .onBattleEnd = CountBattle});

}  // namespace
