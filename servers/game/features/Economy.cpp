// Fuel for gold, the daily bonus, the fortune wheel, and the promotions that come with the profile. The rules that only
// the server knows are in economy.json.
#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "game/model/SharedRules.h"
#include "servers/game/features/Consumables.h"
#include "servers/game/features/Quests.h"
#include "servers/game/features/Shop.h"

using engine::Value;

namespace {

constexpr int kFullFuelGold = 3;

/// Until this migration, days were those of UTC. Each one becomes the local date on which the player fought or spun then, and
/// the calendar keeps its length.
constexpr const char* kLocalDays = R"(
    CREATE TEMP TABLE fought AS
        SELECT player, CAST(heard / 86400 AS INTEGER) AS utc, unixepoch(min(heard), 'unixepoch', 'localtime') / 86400 AS first,
            unixepoch(max(heard), 'unixepoch', 'localtime') / 86400 AS last
        FROM (SELECT player, json_extract(tally, '$.heard') AS heard FROM battles
              WHERE json_extract(tally, '$.end.isProperBattleEnd'))
        GROUP BY player, utc;
    UPDATE players SET state = json_set(state, '$.dailyBonusEarned', last)
        FROM fought WHERE player = id AND utc = json_extract(state, '$.dailyBonusEarned');
    UPDATE players SET state = json_set(state, '$.dailyBonus.lastDay', first,
            '$.dailyBonus.firstDay', json_extract(state, '$.dailyBonus.firstDay') + first - utc)
        FROM fought WHERE player = id AND utc = json_extract(state, '$.dailyBonus.lastDay');
    UPDATE players SET state = json_set(state, '$.wheelDay', unixepoch(
            json_extract(data, '$.WheelOfFortune.timeout') - 900 + 31536000, 'unixepoch', 'localtime') / 86400)
        WHERE json_extract(state, '$.wheelDay') IS NOT NULL;
    DROP TABLE fought;
)";

const Value& Rules(const Call& call, std::string_view section) {
    return call.catalogue.File("economy")[section];
}

void SetIfChanged(Player& player, std::string_view key, const Value& value) {
    if (player[key] != value) player.Set(key, value);
}

/// A prize as the options describe it. Paint goes to the installed vehicle.
void GrantPrize(Call& call, const Value& prize, bool forVip) {
    const auto amount = [forVip](const Value& table, std::string_view ordinary, std::string_view vip) {
        return table[forVip && table.Has(vip) ? vip : ordinary];
    };
    const std::string_view type = prize["type"].ToText();
    if (type == "money") return call.player->Earn(amount(prize, "money", "vipMoney"));
    if (type == "consumable") {
        const Value& content = prize["consumable"];
        return GrantConsumable(call, content["id"].ToLong(),
                               amount(content, "amount", "vipAmount").ToDouble());
    }
    Require(type == "cam" || type == "decal");
    const Value& paint = prize[type == "cam" ? "camouflage" : "decal"];
    GrantKit(call, (*call.player)["CurrentTank"].ToLong(), type == "cam" ? kCamouflage : kDecal,
             paint["id"].ToLong(), amount(paint, "lifetime", "vipLifeTime").ToDouble());
}

// --- Fuel

/// {price}
void BuyFullFuel(Call& call) {
    Player& player = *call.player;
    Require(player["Fuel"].ToDouble() < player["MaxFuel"].ToDouble());
    Pay(call, Price("Gold", kFullFuelGold * PriceMultiplier(call)));
    player.AddFuel(player["MaxFuel"].ToDouble());
    CountQuestAction(player, "BuyFuel");
}

// --- The daily bonus

/// The first battle of a day earns the next prize. A calendar runs for as many days as it has prizes, from the first one
/// that is taken, so each missed day costs the last prize.
struct Calendar {
    Calendar(const Call& call, const Player& player) : today(DayOf(call.now)) {
        const Value& state = player.State("dailyBonus");
        const auto length = static_cast<std::int64_t>(call.catalogue.Rule("DailyBattleBonus/days").Size());
        isTaken = state["lastDay"].ToLong(-1) == today;
        isAvailable = length > 0 && !isTaken && player.State("dailyBonusEarned").ToLong(-1) == today;
        const std::int64_t begun = state["firstDay"].ToLong();  // after today, if the clock was ahead then
        if (state.IsTable() && begun <= today && today - begun < length) {
            firstDay = begun;
            taken = state["taken"].ToLong();
        }
    }
    std::int64_t Day() const { return isTaken ? taken : taken + 1; }
    Value ForClient() const {
        const std::int64_t missed = std::max<std::int64_t>(today - firstDay + 1 - Day(), 0);
        return Value::Table(
            {{"day", Day()}, {"missed", missed}, {"isAvailable", isAvailable}, {"isTaken", isTaken}});
    }

    std::int64_t today, firstDay = today, taken = 0;
    bool isTaken = false, isAvailable = false;  // today's prize
};

void UpdateCalendar(Call& call, Player& player) {
    SetIfChanged(player, "DailyBattleBonus", Calendar(call, player).ForClient());
}

/// By the level before the battle: a newcomer's first return has enough windows already.
void EarnDailyBonus(Call& call, const BattleOutcome& battle) {
    Player& player = *call.player;
    const Value& rules = Rules(call, "dailyBonus");
    const int level =
        std::max(SharedRules::LevelForExperience(player["Experience"].ToLong() - battle.experience), 1);
    if (!rules["isEnabled"].ToBool() || level < rules["fromLevel"].ToInt()) return;
    player.SetState("dailyBonusEarned", DayOf(call.now));
    UpdateCalendar(call, player);
}

void TakeDailyBonus(Call& call) {
    Player& player = *call.player;
    const Calendar calendar(call, player);
    const Value prize = FindRecord(call.catalogue.Rule("DailyBattleBonus/days"), calendar.Day(), "day");
    Require(calendar.isAvailable && prize.IsTable());
    GrantPrize(call, prize, player.IsVip());
    player.SetState("dailyBonus", Value::Table({{"firstDay", calendar.firstDay},
                                                {"lastDay", calendar.today},
                                                {"taken", calendar.Day()}}));
    UpdateCalendar(call, player);
}

// --- The fortune wheel

void SetWheel(Player& player, std::string_view key, const Value& value) {
    Value(player["WheelOfFortune"]).Set(key, value);
    player.Touch("WheelOfFortune");
}

/// The attempts are those of a day.
void RenewAttempts(Call& call, Player& player) {
    const std::int64_t attempts = call.catalogue.Rule("WheelOfFortune/attempts").ToLong();
    if (player.State("wheelDay").ToLong(-1) != DayOf(call.now) &&
        player["WheelOfFortune"]["attempts"].ToLong() != attempts)
        SetWheel(player, "attempts", attempts);
}

/// Each sector has the chance that its "weight" gives it.
std::int64_t DrawSector(const Call& call) {
    const Value sectors = call.catalogue.Rule("WheelOfFortune/sectors");
    const auto weightOf = [&](const Value& sector) {
        return Rules(call, "wheel")["weights"][std::to_string(sector["sector"].ToLong())].ToInt();
    };
    int total = 0;
    for (const Value& sector : sectors.Items())
        total += weightOf(sector);
    Require(total > 0);
    int drawn = engine::Random::Shared().Int(0, total);
    for (const Value& sector : sectors.Items()) {
        if ((drawn -= weightOf(sector)) < 0) return sector["sector"].ToLong();
    }
    throw Refusal{};
}

void RollWheel(Call& call) {
    Player& player = *call.player;
    const Value wheel = player["WheelOfFortune"];
    const double clientTime = ClientTime(call);
    Require(wheel["attempts"].ToLong() > 0 && wheel["sector"].ToLong() == 0);
    const std::int64_t wait = Rules(call, "wheel")["waitSeconds"].ToLong();
    Require(IsOver(wheel["timeout"].ToDouble(), clientTime + kClockDrift, static_cast<double>(wait)));
    SetWheel(player, "sector", DrawSector(call));
    SetWheel(player, "attempts", wheel["attempts"].ToLong() - 1);
    SetWheel(player, "timeout", static_cast<std::int64_t>(clientTime) + wait);
    player.SetState("wheelDay", DayOf(call.now));
}

void TakeWheelPrize(Call& call) {
    const std::int64_t sector = (*call.player)["WheelOfFortune"]["sector"].ToLong();
    Require(sector != 0);
    // A sector that has been removed since must not block the wheel.
    const Value prize = FindRecord(call.catalogue.Rule("WheelOfFortune/sectors"), sector, "sector");
    if (prize.IsTable()) GrantPrize(call, prize, false);
    SetWheel(*call.player, "sector", 0);
}

// --- Promotions. They begin when the player is there to see them: at log-in, or after a battle.

/// Once a day.
void BeginFlashSale(Call& call, Player& player) {
    const Value& rules = Rules(call, "flashSale");
    if (!rules["isEnabled"].ToBool() || player.Level() < rules["fromLevel"].ToInt()) return;
    if (player.State("flashSaleDay").ToLong(-1) == DayOf(call.now)) return;
    player.SetState("flashSaleDay", DayOf(call.now));
    const std::int64_t end = static_cast<std::int64_t>(call.now) + rules["minutes"].ToLong() * 60;
    player.Set("FlashSale", Value::Table({{"id", rules["id"]}, {"lifetimeEnd", end}}));
}

/// Once for each of the two levels of kits.
void OfferKits(Call& call, Player& player) {
    const Value& rules = Rules(call, "kits");
    const std::string_view level = player.Level() >= rules["proFromLevel"].ToInt() ? "Pro" : "Newbie";
    if (!rules["isEnabled"].ToBool() || player["Kits"].Has(level)) return;
    const auto from = static_cast<std::int64_t>(call.now);
    Value kits = Value::Table();
    for (const auto& [key, description] : rules[level].Members()) {
        Value kit = Value::Table({{"needToShow", true},
                                  {"availableFrom", from},
                                  {"availableTo", from + rules["hours"].ToLong() * 3600}});
        for (const auto& [name, value] : description.Members())
            kit.Set(name, value);
        kits.Set(key, kit);
    }
    player.Set("Kits", Value::Table({{std::string(level), kits}}));
}

void EndPromotions(Call& call, Player& player) {
    const Value sale = player["FlashSale"];
    if (sale.Has("id") && sale["lifetimeEnd"].ToDouble() <= call.now) player.Set("FlashSale", Value::Table());
    bool hasEnded = false;
    for (const auto& [level, kits] : player["Kits"].Members()) {
        for (const auto& [key, kit] : kits.Members()) {
            if (!kit["needToShow"].ToBool() || kit["availableTo"].ToDouble() > call.now) continue;
            Value(kit).Set("needToShow", false);
            hasEnded = true;
        }
    }
    if (hasEnded) player.Touch("Kits");
}

/// Takes all out of the options that would cost real money.
void CloseStore(const Player& player, Value& options) {
    options.Set("DonateCatalog", Value::List());
    if (player.IsVip()) return;
    for (Value consumable : options["TanksData"]["consumables"].Items()) {
        if (consumable["isVip"].ToBool()) consumable.Set("isHidden", true);
    }
}

// --- Hooks

void OnOptions(Call& call, Player& player, Value& options) {
    if (!Rules(call, "store")["isOpen"].ToBool()) CloseStore(player, options);
    BeginFlashSale(call, player);
    OfferKits(call, player);
}

void OnPlayerLoaded(Call& call, Player& player) {
    UpdateCalendar(call, player);
    RenewAttempts(call, player);
    EndPromotions(call, player);
}

void OnBattleEnd(Call& call, const BattleOutcome& battle) {
    if (battle.isProperEnd) EarnDailyBonus(call, battle);
    BeginFlashSale(call, *call.player);
    OfferKits(call, *call.player);
}

const RegisterFeature economy({.name = "economy",
                               .requests = {{"/shop/buyFullFuel", Access::Player, BuyFullFuel},
                                            {"/player/getDailyBattleBonus", Access::Player, TakeDailyBonus},
                                            {"/gamble/wheel/roll", Access::Player, RollWheel},
                                            {"/gamble/wheel/reward", Access::Player, TakeWheelPrize}},
                               .migrations = {kLocalDays},
                               .alwaysSent = {"FlashSale"},  // a client takes its absence for the sale's end
                               .onOptions = OnOptions,
                               .onPlayerLoaded = OnPlayerLoaded,
                               .onBattleEnd = OnBattleEnd});

}  // namespace
