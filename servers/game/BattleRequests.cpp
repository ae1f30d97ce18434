// Battles: the server notes what the client reports, and pays for it once, by its own rules and within their limits.
#include <algorithm>
#include <cmath>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "game/ports/ISceneLauncher.h"
#include "servers/game/Requests.h"

using engine::Value;

namespace {

constexpr std::int64_t kMost = 1'000'000'000;
constexpr std::int64_t kRandomMap = static_cast<std::int64_t>(MapId::random_map);

/// Of the tally, or of anything else that clients fill: from 0 to what can still be added up.
std::int64_t Count(const Value& table, std::string_view key) {
    return std::clamp<std::int64_t>(table[key].ToLong(), 0, kMost);
}
void Add(Value tally, std::string_view key, std::int64_t amount = 1) {
    tally.Set(key, Count(tally, key) + amount);
}
/// One of its tables: "items" has what was picked up, by its names, "paid" what was paid.
Value Part(Value tally, std::string_view name) {
    if (!tally[name].IsTable()) tally.Set(name, Value::Table());
    return tally[name];
}
Value Price(const char* currency, std::int64_t amount) {
    return Value::Table({{"currency", currency}, {"value", amount}});
}

// --- What happens in a battle

/// Each further one costs more than the one before.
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

void UseConsumable(Player& player, std::int64_t id) {
    for (const auto& [key, item] : player["Consumables"].Members()) {
        if (item["id"].ToLong() != id || Count(item, "count") == 0) continue;
        Value(item).Set("count", Count(item, "count") - 1);
        return player.Touch("Consumables");
    }
}

void TakeEvent(const Catalogue& catalogue, Player& player, Value& tally, const Value& event) {
    const std::string_view path = event["path"].ToText();
    if (event["stats"].IsTable()) tally.Set("stats", event["stats"]);
    if (path == "/battle/kill") {
        Add(tally, "kills");
        Add(tally, "row");  // without a death between them
        tally.Set("longestRow", std::max(Count(tally, "longestRow"), Count(tally, "row")));
    } else if (path == "/battle/death") {
        Add(tally, "deaths");
        tally.Set("row", 0);
    } else if (path == "/battle/takeItem") {
        Add(Part(tally, "items"), event["item"].ToText(), Count(event, "amount"));
    } else if (path == "/battle/useConsumable") {
        UseConsumable(player, event["consumableId"].ToLong());
    } else if (path == "/battle/buyBonus") {
        BuyInBattle(catalogue, player, tally, "bonuses", "GameData/bonusPrice",
                    "GameData/bonusPriceIncreaseRatio");
    } else if (path == "/battle/buyProlongation") {
        BuyInBattle(catalogue, player, tally, "prolongations", "GameData/prolongationPrice",
                    "GameData/prolongationIncreaseRatio");
    } else if (path == "/battle/buyHastenRespawn") {
        BuyInBattle(catalogue, player, tally, "hastenings", "GameData/hastenPrice", "");
    } else if (path == "/battle/end") {
        tally.Set("end", event);
    }
}

// --- What it pays

class Settlement {
public:
    Settlement(const Catalogue& catalogue, Player& player, const Value& battle, const Value& tally)
        : rules(catalogue.Rewards()),
          player(player),
          tankId(battle["tank"].ToLong()),
          tally(tally),
          items(tally["items"]),
          end(tally["end"]),
          stats(tally["stats"]) {
        const double longest = catalogue.Rule("GameData/battleDuration").ToDouble() +
                               catalogue.Rule("GameData/prolongTimeAddition").ToDouble() *
                                   static_cast<double>(Count(tally, "prolongations"));
        // A battle without an end lasted as long as it was heard of.
        minutes = std::clamp(tally["heard"].ToDouble() - battle["begun"].ToDouble(), 0.0, longest) / 60;
        isProper = end["isProperBattleEnd"].ToLong() != 0 || end["isProperBattleEnd"].ToBool();
        isEnough = end["isEnoughPlayers"].ToBool();
        place = end.IsNone() ? 100 : end["place"].ToInt(100);
        newbieBattles = catalogue.Rule("GameData/newbie/battleCountWithBuff").ToLong();
    }

    /// Pays, and gives what the client shows of it.
    Value Pay() {
        const std::int64_t damage = Within("damage", Count(stats, "givenDamage"));
        const std::int64_t kills = Within("kills", Count(tally, "kills"));
        const std::int64_t gold = Within("gold", Count(items, "Gold"));
        const std::int64_t fuel = Within("fuel", Count(items, "Fuel"));
        const std::int64_t silver =
            Earned("silver", damage, kills) + Within("silver", Count(items, "Silver"));
        const Value prize = Price("Silver", Prize("silver"));

        const bool isVip = player.IsVip(), isDouble = TakeDoubleExperience();
        const std::int64_t experience = (Earned("experience", damage, kills) + Prize("experience") +
                                         Within("experience", Count(items, "Experience"))) *
                                        (isDouble ? 2 : 1);
        const auto forVip = [this](std::int64_t amount) {
            return static_cast<std::int64_t>(static_cast<double>(amount) * rules["vipRatio"].ToDouble(1));
        };
        const std::int64_t battles = CountBattle();

        player.Earn(Price("Gold", Rest("gold", gold)));
        player.Earn(Price("Silver", Rest("silver", isVip ? forVip(silver) : silver)));
        player.Earn(prize);
        player.EarnExperience(Rest("experience", isVip ? forVip(experience) : experience));
        if (const std::int64_t left = Rest("fuel", fuel); left > 0) player.AddFuel(static_cast<double>(left));

        Value told = Reported();
        told.Set("gold", gold);
        told.Set("fuel", fuel);
        told.Set("silverBase", silver);
        told.Set("silverVIP", forVip(silver));
        told.Set("experienceBase", experience);
        told.Set("experienceVIP", forVip(experience));
        told.Set("frags", kills);
        told.Set("isBattleAsVip", isVip);
        told.Set("isDoubleExp", isDouble);
        told.Set("isNewbie", battles <= newbieBattles);
        return Value::Table({{"result", Value::Table({{"place", place},
                                                      {"isProperBattleEnd", isProper},
                                                      {"isEnoughPlayers", isEnough},
                                                      {"award", prize}})},
                             {"stats", told}});
    }

private:
    /// What the client has counted and nobody is paid for.
    Value Reported() const {
        Value told = Value::Table({{"deaths", Count(tally, "deaths")},
                                   {"maxKillsInARow", Count(tally, "longestRow")},
                                   {"mileage", stats["odometer"].ToDouble()}});
        for (const char* key :
             {"shoots", "shootsSaclos", "shootsIrcm", "hits", "hitsSaclos", "takenHits", "takenHitsSaclos",
              "givenDamage", "givenDamageSaclos", "takenDamage", "takenDamageSaclos"})
            told.Set(key, Count(stats, key));
        constexpr std::pair<const char*, const char*> kItems[] = {
            {"speedBoosters", "Boost"}, {"reloadBoosters", "Reload"}, {"attackBoosters", "Attack"},
            {"heals", "Health"},        {"mines", "Landmine"},        {"missiles", "MissileShell"}};
        for (const auto& [key, item] : kItems)
            told.Set(key, Count(items, item));
        return told;
    }

    /// Without what was paid already: a battle that was taken for over, since the player has started the game on another
    /// device, is paid once more when its end is told.
    std::int64_t Rest(std::string_view what, std::int64_t amount) const {
        const std::int64_t rest = std::max<std::int64_t>(amount - Count(tally["paid"], what), 0);
        Add(Part(tally, "paid"), what, rest);
        return rest;
    }
    /// What is believable after so many minutes.
    std::int64_t Within(std::string_view kind, std::int64_t reported) const {
        const double most = rules["mostPerMinute"][kind].ToDouble() * std::max(minutes, 1.0);
        return std::min(reported, static_cast<std::int64_t>(most));
    }
    std::int64_t Earned(std::string_view what, std::int64_t damage, std::int64_t kills) const {
        const Value& pay = rules[what];
        return static_cast<std::int64_t>(pay["perMinute"].ToDouble() * minutes +
                                         pay["perDamage"].ToDouble() * static_cast<double>(damage) +
                                         pay["perKill"].ToDouble() * static_cast<double>(kills));
    }
    /// For the place among enough others, when the player has stayed to the end.
    std::int64_t Prize(std::string_view what) const {
        return isProper && isEnough && place >= 1 ? rules[what]["byPlace"][place - 1].ToLong() : 0;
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
        if (Rest("battles", 1) > 0 && player.Tank(tankId).IsTable()) {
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
const Value& OpenMap(const Call& call, std::int64_t id) {
    const Value& map = call.catalogue.Map(id);
    if (id == kRandomMap || !map["isEnabled"].ToBool() || call.player->Level() < map["mapLevel"].ToInt())
        throw Refusal{Http::Error::InternalInvalidParameters};
    return map;
}

/// What the client counts for this battle.
double FuelFor(const Value& map, const Call& call, const Value& report) {
    const Player& player = *call.player;
    // The tutorial is free. That it isn't over yet is the client's word, which counts until he has earned something.
    if (!player["CompletedTutorials"][0].ToBool() && player["Experience"].ToLong() == 0) return 0;
    // Who leaves the choice of the map to the game pays for that, not for the map.
    const double random = call.catalogue.Map(kRandomMap)["fuelRequired"].ToDouble(-1);
    return report["fuel"].ToDouble() == random ? random : map["fuelRequired"].ToDouble();
}

/// {json}: with which vehicle, on which map, in which room. Asking again for the same room is the same battle, as long as
/// nothing was heard of it.
void Begin(Call& call) {
    Player& player = *call.player;
    const Value report = call.form.Json("json");
    const std::int64_t tank = report["tank"]["tankId"].ToLong();
    const std::string_view room = report["room"]["name"].ToText();
    if (player.Tank(tank).IsNone()) throw Refusal{Http::Error::InternalInvalidParameters};

    const Value unheard = call.database.First(
        "SELECT id FROM battles "
        "WHERE player = ? AND room = ? AND tank = ? AND tally = '{}' AND result IS NULL",
        {player.Id(), room, tank});
    std::int64_t id = unheard["id"].ToLong();
    SettleBattles(call, call.now + 1, id);
    if (unheard.IsNone()) {
        const double fuel = FuelFor(OpenMap(call, report["mapId"].ToLong()), call, report);
        if (player["Fuel"].ToDouble() + Player::kFuelDrift < fuel)
            throw Refusal{Http::Error::InternalInvalidParameters};
        player.AddFuel(-fuel);
        call.database.Run("INSERT INTO battles (player, room, tank, begun, tally) VALUES (?, ?, ?, ?, '{}')",
                          {player.Id(), room, tank, call.now});
        id = call.database.LastId();
    }
    call.answer.Set("battleId", id);
    call.answer.Set("options", Value::Table({{"BonusDispatcher", call.catalogue.Rewards()["pickUps"]}}));
    call.answer.Set("bots", Value::Table({{"names", call.catalogue.BotNames()}}));
}

/// By the server's clock. It may be long ago: what the game couldn't report it reports at its next start.
double TimeOf(const Value& event, const Call& call) {
    const auto sent = static_cast<double>(call.form.Number("timestamp"));
    return call.now - std::max(sent - event["timestamp"].ToDouble(sent), 0.0);
}

/// {timestamp, battleId, events[]...}. Events come again when an answer got lost: each counts once, and so does the end.
void TakeEvents(Call& call) {
    const Value battle =
        call.database.First("SELECT id, tank, begun, tally, result FROM battles WHERE id = ? AND player = ?",
                            {call.form.Number("battleId"), call.player->Id()});
    if (battle.IsNone()) throw Refusal{Http::Error::InternalInvalidParameters};
    Value tally = engine::ParseJson(battle["tally"].ToText());
    if (!tally["end"].IsNone()) {
        call.answer = engine::ParseJson(battle["result"].ToText());
        for (const char* paid :
             {"Gold", "Silver", "Experience", "Fuel", "LastVisit", "DoubleExpTanks", "Tanks"})
            call.player->Touch(paid);
        return;
    }
    for (const std::string_view text : call.form.All("events[]")) {
        const Value event = Form::ToTable(text);
        const std::int64_t number = event["eventId"].ToLong();
        if (number < Count(tally, "nextEvent") || number >= kMost) continue;
        TakeEvent(call.catalogue, *call.player, tally, event);
        tally.Set("nextEvent", number + 1);
        tally.Set("heard", std::max(tally["heard"].ToDouble(), TimeOf(event, call)));
    }
    if (tally["end"].IsNone()) {
        call.database.Run("UPDATE battles SET tally = ? WHERE id = ?",
                          {engine::WriteJson(tally), battle["id"]});
        return;
    }
    const Value result = Settlement(call.catalogue, *call.player, battle, tally).Pay();
    StoreResult(call.database, battle, tally, result);
    call.answer = result.Copy();
}

}  // namespace

void SettleBattles(const Call& call, double before, std::int64_t except) {
    const Value open = call.database.Run(
        "SELECT id, tank, begun, tally FROM battles "
        "WHERE player = ? AND result IS NULL AND begun < ? AND id <> ?",
        {call.player->Id(), before, except});
    for (const Value& battle : open.Items()) {
        const Value tally = engine::ParseJson(battle["tally"].ToText());
        StoreResult(call.database, battle, tally,
                    Settlement(call.catalogue, *call.player, battle, tally).Pay());
    }
}

const Requests battle{{"/battle/start", Access::Player, Begin},
                      {"/battle/events", Access::Player, TakeEvents}};
