// Battles: the server notes what the client reports, and pays for it once, by its own rules and within their limits.
#include "servers/game/features/Battles.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "game/ports/ISceneLauncher.h"
#include "servers/game/Requests.h"
#include "servers/game/features/Consumables.h"

using engine::Value;

namespace {

constexpr std::int64_t kMaxCount = 1'000'000'000;
constexpr std::size_t kMaxItemKinds = 32, kMaxItemNameBytes = 32;
constexpr double kBattlesKeptSeconds = 30 * kDay.seconds;
constexpr std::int64_t kRandomMap = static_cast<std::int64_t>(MapId::random_map);
constexpr std::string_view kReturned = "{}";  // the result of a battle whose fuel was returned

// A battle's tally is a table of counters. Its section "items" counts pickups by name, and "paid" the rewards so far.

/// A counter that a client has influenced, clamped so that sums cannot overflow.
std::int64_t Count(const Value& table, std::string_view key) {
    return std::clamp<std::int64_t>(table[key].ToLong(), 0, kMaxCount);
}
void Add(Value tally, std::string_view key, std::int64_t amount = 1) {
    tally.Set(key, Count(tally, key) + amount);
}
// --- What happens in a battle

/// The price grows by `ratio` with each purchase in the battle.
void BuyInBattle(const Catalogue& catalogue, Player& player, Value& tally, std::string_view counter,
                 std::string_view price, std::string_view ratio) {
    const double growth = ratio.empty() ? 1 : catalogue.Rule(ratio).ToDouble(1);
    const double cost =
        std::round(catalogue.Rule(price).ToDouble() * std::pow(growth, Count(tally, counter)));
    try {
        player.Pay(Price("Gold", static_cast<std::int64_t>(std::clamp(cost, 0.0, 1e9))));
        Add(tally, counter);
    } catch (const Refusal&) {
        engine::LogWarning("Player {0} has bought more in a battle than he could pay", player.Id());
    }
}

/// As the table after a death offers it.
bool IsRespawnFree(const Catalogue& catalogue, const Player& player) {
    return player.IsVip() || (catalogue.Rule("GameData/isFreeSandboxRespawn").ToBool() &&
                              player.Level() <= catalogue.Rule("GameData/playerSandboxLevel").ToInt());
}

void ApplyEvent(const Catalogue& catalogue, Player& player, Value& tally, const Value& event) {
    const std::string_view path = event["path"].ToText();
    if (event["stats"].IsTable()) tally.Set("stats", event["stats"]);
    if (path == "/battle/kill") {
        Add(tally, "kills");
        Add(tally, "row");  // the kill streak
        tally.Set("longestRow", std::max(Count(tally, "longestRow"), Count(tally, "row")));
        if (tally.Has("offender") && event["victimId"].ToLong() == tally["offender"].ToLong()) {
            Add(tally, "revenges");
            tally.Remove("offender");
        }
    } else if (path == "/battle/death") {
        Add(tally, "deaths");
        tally.Set("row", 0);
        tally.Set("offender", event["killerId"].ToLong(-1));
    } else if (path == "/battle/takeItem") {
        const std::string_view item = event["item"].ToText();
        const Value items = Section(tally, "items");
        if (item.size() <= kMaxItemNameBytes && (items.Has(item) || items.Size() < kMaxItemKinds))
            Add(items, item, std::max<std::int64_t>(Count(event, "amount"), 1));  // only money has an amount
    } else if (path == "/battle/useConsumable") {
        if (UseConsumable(catalogue, player, event["consumableId"].ToLong())) Add(tally, "consumables");
    } else if (path == "/battle/buyBonus") {
        BuyInBattle(catalogue, player, tally, "bonuses", "GameData/bonusPrice",
                    "GameData/bonusPriceIncreaseRatio");
    } else if (path == "/battle/buyProlongation") {
        BuyInBattle(catalogue, player, tally, "prolongations", "GameData/prolongationPrice",
                    "GameData/prolongationIncreaseRatio");
    } else if (path == "/battle/buyHastenRespawn") {
        if (!IsRespawnFree(catalogue, player))
            BuyInBattle(catalogue, player, tally, "hastenings", "GameData/hastenPrice", "");
    } else if (path == "/battle/end") {
        tally.Set("end", event);
    }
}

// --- What it pays

/// Battle time is paid from a token bucket that the server's clock fills, so over any span a player is paid for at most
/// that span and one full bucket, however many battles he reports. Returns the seconds that it could give.
std::int64_t TakePlayTime(Call& call, std::int64_t seconds) {
    const double capacity = call.catalogue.Rewards()["maxBurstMinutes"].ToDouble() * 60;
    double emptyAt = call.player->State("playTimeUsedUntil").ToDouble();
    if (emptyAt > call.now) emptyAt = 0;  // stored while the computer's clock was wrong
    emptyAt = std::max(emptyAt, call.now - capacity);
    const std::int64_t taken =
        std::clamp<std::int64_t>(static_cast<std::int64_t>(call.now - emptyAt), 0, seconds);
    call.player->SetState("playTimeUsedUntil", emptyAt + static_cast<double>(taken));
    return taken;
}

class Settlement {
public:
    Settlement(Call& call, const Value& battle, const Value& tally)
        : rules(call.catalogue.Rewards()),
          player(*call.player),
          tankId(battle["tank"].ToLong()),
          tally(tally),
          items(tally["items"]),
          end(tally["end"]),
          stats(tally["stats"]) {
        const Catalogue& catalogue = call.catalogue;
        const double maxSeconds = catalogue.Rule("GameData/battleDuration").ToDouble() +
                                  catalogue.Rule("GameData/prolongTimeAddition").ToDouble() *
                                      static_cast<double>(Count(tally, "prolongations"));
        // A battle that was not ended lasted until its last event.
        minutes = std::clamp(tally["heard"].ToDouble() - battle["begun"].ToDouble(), 0.0, maxSeconds) / 60;
        isProper = end["isProperBattleEnd"].ToLong() != 0 || end["isProperBattleEnd"].ToBool();
        isEnough = end["isEnoughPlayers"].ToBool();
        place = end.IsNone() ? 100 : end["place"].ToInt(100);
        newbieBattles = catalogue.Rule("GameData/newbie/battleCountWithBuff").ToLong();

        const auto seconds = static_cast<std::int64_t>(std::max(minutes, 1.0) * 60);
        Add(Section(tally, "paid"), "seconds",
            TakePlayTime(call, std::max<std::int64_t>(seconds - Count(tally["paid"], "seconds"), 0)));
        share = std::min(static_cast<double>(Count(tally["paid"], "seconds")) / static_cast<double>(seconds),
                         1.0);
        outcome = {.tankId = tankId,
                   .place = place,
                   .isProperEnd = isProper,
                   .isTraining = battle["fuel"].ToDouble() == 0,  // nothing else is free
                   .minutes = minutes * share,
                   .start = engine::ParseJson(battle["start"].ToText()),
                   .end = end,
                   .stats = {},
                   .byWeapon = stats};
    }

    /// Complete after Pay.
    const BattleOutcome& Outcome() const { return outcome; }

    /// What he has found so far, for him to spend in the same battle.
    void PayFoundGold() { player.Earn(Price("Gold", TakeUnpaid("gold", FoundGold()))); }

    /// Pays, and returns what the client shows of it.
    Value Pay() {
        const std::int64_t damage = Capped("damage", ByAllWeapons("givenDamage"));
        const std::int64_t kills = Capped("kills", Count(tally, "kills"));
        const std::int64_t gold = FoundGold();
        const std::int64_t fuel = Capped("fuel", Count(items, "Fuel"));
        const std::int64_t silver =
            Earned("silver", damage, kills) + Capped("silver", Count(items, "Silver"));
        const Value prize = Price("Silver", Prize("silver"));

        const bool isVip = player.IsVip(), isDouble = TakeDoubleExperience();
        const std::int64_t experience = (Earned("experience", damage, kills) + Prize("experience") +
                                         Capped("experience", Count(items, "Experience"))) *
                                        (isDouble ? 2 : 1);
        const auto forVip = [this](std::int64_t amount) {
            return static_cast<std::int64_t>(static_cast<double>(amount) * rules["vipRatio"].ToDouble(1));
        };
        const std::int64_t battles = CountBattle();

        PayFoundGold();
        player.Earn(Price("Silver", TakeUnpaid("silver", isVip ? forVip(silver) : silver)));
        player.Earn(Price("Silver", TakeUnpaid("prize", Prize("silver"))));
        player.EarnExperience(TakeUnpaid("experience", isVip ? forVip(experience) : experience));
        if (const std::int64_t left = TakeUnpaid("fuel", fuel); left > 0)
            player.AddFuel(static_cast<double>(left));

        Value summary = Reported();
        outcome.kills = kills;
        outcome.revenges = std::min(Count(tally, "revenges"), kills);
        outcome.prolongations = Count(tally, "prolongations");
        outcome.consumablesUsed = Count(tally, "consumables");
        outcome.damage = damage;
        outcome.gold = gold;
        outcome.silver = (isVip ? forVip(silver) : silver) + Prize("silver");
        outcome.experience = isVip ? forVip(experience) : experience;
        outcome.stats = summary;
        summary.Set("gold", gold);
        summary.Set("fuel", fuel);
        summary.Set("silverBase", silver);
        summary.Set("silverVIP", forVip(silver));
        summary.Set("experienceBase", experience);
        summary.Set("experienceVIP", forVip(experience));
        summary.Set("frags", kills);
        summary.Set("isBattleAsVip", isVip);
        summary.Set("isDoubleExp", isDouble);
        summary.Set("isNewbie", battles <= newbieBattles);
        return Value::Table({{"result", Value::Table({{"place", place},
                                                      {"isProperBattleEnd", isProper},
                                                      {"isEnoughPlayers", isEnough},
                                                      {"award", prize}})},
                             {"stats", summary}});
    }

private:
    /// What the client has counted and nobody is paid for.
    Value Reported() const {
        Value summary = Value::Table({{"deaths", Count(tally, "deaths")},
                                      {"maxKillsInARow", Count(tally, "longestRow")},
                                      {"mileage", stats["odometer"].ToDouble()}});
        for (const char* key : {"shootsSaclos", "shootsIrcm", "hitsSaclos", "takenHitsSaclos",
                                "givenDamageSaclos", "takenDamageSaclos"})
            summary.Set(key, Count(stats, key));
        for (const char* key : {"shoots", "hits", "takenHits", "givenDamage", "takenDamage"})
            summary.Set(key, ByAllWeapons(key));
        constexpr std::pair<const char*, const char*> kItems[] = {
            {"speedBoosters", "Boost"}, {"reloadBoosters", "Reload"}, {"attackBoosters", "Attack"},
            {"heals", "Health"},        {"mines", "Landmine"},        {"missiles", "MissileShell"}};
        for (const auto& [key, item] : kItems)
            summary.Set(key, Count(items, item));
        return summary;
    }

    /// The client counts the gun and each other weapon by itself.
    std::int64_t ByAllWeapons(const std::string& counter) const {
        std::int64_t sum = 0;
        for (const char* weapon : {"", "Saclos", "Atgw", "Ags", "Machinegun", "Landmine"})
            sum += Count(stats, counter + weapon);
        return sum;
    }
    /// The part of an amount that was not paid yet, which counts as paid from now on. A battle is settled twice when the
    /// player starts the game on another device and its end is reported afterwards.
    std::int64_t TakeUnpaid(std::string_view what, std::int64_t amount) const {
        const std::int64_t rest = std::max<std::int64_t>(amount - Count(tally["paid"], what), 0);
        Add(Section(tally, "paid"), what, rest);
        return rest;
    }
    /// Limits a reported amount to what is plausible for the battle's duration.
    std::int64_t Capped(std::string_view kind, std::int64_t reported) const {
        const double limit = rules["maxPerMinute"][kind].ToDouble() * std::max(minutes, 1.0) * share;
        return std::min(reported, static_cast<std::int64_t>(limit));
    }
    std::int64_t FoundGold() const { return Capped("gold", Count(items, "Gold")); }
    std::int64_t Earned(std::string_view what, std::int64_t damage, std::int64_t kills) const {
        const Value& pay = rules[what];
        return static_cast<std::int64_t>(pay["perMinute"].ToDouble() * minutes * share +
                                         pay["perDamage"].ToDouble() * static_cast<double>(damage) +
                                         pay["perKill"].ToDouble() * static_cast<double>(kills));
    }
    /// For the place among enough others, when the player has stayed to the end.
    std::int64_t Prize(std::string_view what) const {
        if (!isProper || !isEnough || place < 1) return 0;
        return static_cast<std::int64_t>(rules[what]["byPlace"][place - 1].ToDouble() * share);
    }

    /// Once a day for each vehicle, and only for a battle that was fought to its end.
    bool TakeDoubleExperience() {
        if (!isProper) return false;
        Value left = Value::List();
        for (const Value& tank : player["DoubleExpTanks"].Items()) {
            if (tank.ToLong() != tankId) left.Add(tank);
        }
        if (left.Size() == player["DoubleExpTanks"].Size()) return false;
        player.Set("DoubleExpTanks", left);
        return true;
    }
    /// The player's battles with all his vehicles, with this one.
    std::int64_t CountBattle() {
        if (TakeUnpaid("battles", 1) > 0 && player.Tank(tankId).IsTable()) {
            Value tank = player.Tank(tankId);
            tank.Set("battlesCount", Count(tank, "battlesCount") + 1);
            player.Touch("Tanks");
        }
        std::int64_t battles = 0;
        for (const auto& [key, tank] : player["Tanks"].Members())
            battles += Count(tank, "battlesCount");
        return battles;
    }

    const Value& rules;
    Player& player;
    const std::int64_t tankId;
    const Value tally, items, end, stats;
    double minutes = 0;
    double share = 1;  // of the rewards that the player's play time covers
    BattleOutcome outcome;
    bool isProper = false, isEnough = false;
    int place = 100;
    std::int64_t newbieBattles = 0;
};

void StoreResult(Database& database, const Value& battle, const Value& tally, const Value& result) {
    database.Run("UPDATE battles SET tally = ?, result = ? WHERE id = ?",
                 {engine::WriteJson(tally), engine::WriteJson(result), battle["id"]});
}

// --- Requests

/// The map, if the player may choose it.
const Value& AllowedMap(const Call& call, std::int64_t id) {
    const Value& map = call.catalogue.Map(id);
    Require(id != kRandomMap && map["isEnabled"].ToBool() && call.player->Level() >= map["mapLevel"].ToInt());
    return map;
}

/// What the client counts for this battle.
double FuelFor(const Value& map, const Call& call, const Value& report) {
    const Player& player = *call.player;
    // The tutorial is free. That it isn't over yet is the client's word, which counts until he has earned something.
    if (!player["CompletedTutorials"][0].ToBool() && player["Experience"].ToLong() == 0) return 0;
    // A random map has its own price.
    const double random = call.catalogue.Map(kRandomMap)["fuelRequired"].ToDouble(-1);
    return report["fuel"].ToDouble() == random ? random : map["fuelRequired"].ToDouble();
}

/// {json}: with which vehicle, on which map, in which room.
void Begin(Call& call) {
    Player& player = *call.player;
    const Value report = call.form.Json("json");
    const std::int64_t tank = report["tank"]["tankId"].ToLong();
    Require(!player.Tank(tank).IsNone());

    SettleBattles(call, call.revision);
    const double fuel = FuelFor(AllowedMap(call, report["mapId"].ToLong()), call, report);
    // Client and server count the refuelling, each by its own clock, and may differ a little.
    constexpr double kFuelDrift = 0.5;
    Require(player["Fuel"].ToDouble() + kFuelDrift >= fuel);
    player.AddFuel(-fuel);
    call.database.Run(
        "INSERT INTO battles (player, room, tank, begun, revision, fuel, start, tally) "
        "VALUES (?, ?, ?, ?, ?, ?, ?, '{}')",
        {player.Id(), report["room"]["name"].ToText(), tank, call.now, call.revision, fuel,
         engine::WriteJson(report)});
    call.response.Set("battleId", call.database.LastId());
    call.response.Set("options", Value::Table({{"BonusDispatcher", call.catalogue.Rewards()["pickUps"]}}));
    call.response.Set("bots", Value::Table({{"names", call.catalogue.BotNames()}}));
}

/// By the server's clock. It may be long ago: what the game couldn't report it reports at its next start.
double TimeOf(const Value& event, const Call& call) {
    const auto sent = static_cast<double>(call.form.Number("timestamp"));
    return call.now - std::max(sent - event["timestamp"].ToDouble(sent), 0.0);
}

/// {timestamp, battleId, events[]...}. Events come again when a response got lost: each counts once, and so does the end.
void ReceiveEvents(Call& call) {
    const Value battle = call.database.First(
        "SELECT id, tank, begun, fuel, start, tally, result FROM battles WHERE id = ? AND player = ?",
        {call.form.Number("battleId"), call.player->Id()});
    Require(!battle.IsNone());
    Value tally = engine::ParseJson(battle["tally"].ToText());
    if (!tally["end"].IsNone()) {
        call.response = engine::ParseJson(battle["result"].ToText());
        return;
    }
    if (battle["result"].ToText() == kReturned) {
        call.player->AddFuel(-battle["fuel"].ToDouble());
        call.database.Run("UPDATE battles SET result = NULL WHERE id = ?", {battle["id"]});
    }
    for (const std::string_view text : call.form.All("events[]")) {
        const Value event = Form::ParseObject(text);
        const std::int64_t number = event["eventId"].ToLong();
        if (number < Count(tally, "nextEvent") || number >= kMaxCount) continue;
        ApplyEvent(call.catalogue, *call.player, tally, event);
        tally.Set("nextEvent", number + 1);
        tally.Set("heard", std::max(tally["heard"].ToDouble(), TimeOf(event, call)));
        if (event["item"].ToText() == "Gold") Settlement(call, battle, tally).PayFoundGold();
    }
    if (tally["end"].IsNone()) {
        call.database.Run("UPDATE battles SET tally = ? WHERE id = ?",
                          {engine::WriteJson(tally), battle["id"]});
        return;
    }
    Settlement settlement(call, battle, tally);
    const Value result = settlement.Pay();
    StoreResult(call.database, battle, tally, result);
    call.response = result.Copy();
    for (const Feature& feature : Features()) {
        if (feature.onBattleEnd) feature.onBattleEnd(call, settlement.Outcome());
    }
}

/// Unpaid ones stay: they are paid when their player comes back.
void PruneBattles(Call& call) {
    call.database.Run("DELETE FROM battles WHERE begun < ? AND result IS NOT NULL",
                      {call.now - kBattlesKeptSeconds});
}

constexpr const char* kStartReports = R"(
    ALTER TABLE battles ADD COLUMN start TEXT NOT NULL DEFAULT '{}';
    CREATE INDEX battlesByAge ON battles (begun);
)";

constexpr const char* kRefunds = R"(
    ALTER TABLE battles ADD COLUMN revision INTEGER NOT NULL DEFAULT 0;
    ALTER TABLE battles ADD COLUMN fuel REAL NOT NULL DEFAULT 0;  -- its price
)";

const RegisterFeature battles({.name = "battles",
                               .requests = {{"/battle/start", Access::Player, Begin},
                                            {"/battle/events", Access::Player, ReceiveEvents}},
                               .migrations = {kStartReports, kRefunds},
                               .jobs = {{"pruneBattles", kDay, PruneBattles}}});

}  // namespace

void SettleBattles(Call& call, std::int64_t before) {
    const Value open = call.database.Run(
        "SELECT id, tank, begun, fuel, start, tally FROM battles "
        "WHERE player = ? AND result IS NULL AND revision < ?",
        {call.player->Id(), before});
    for (const Value& battle : open.Items()) {
        const Value tally = engine::ParseJson(battle["tally"].ToText());
        if (tally.Size() > 0) {
            StoreResult(call.database, battle, tally, Settlement(call, battle, tally).Pay());
        } else {
            // The client never got into it. Should it report events after all, the battle goes on.
            call.player->AddFuel(battle["fuel"].ToDouble());
            call.database.Run("UPDATE battles SET result = ? WHERE id = ?", {kReturned, battle["id"]});
        }
    }
}
