// Whole careers on the real server and its real data, in seconds: how the economy feels after a change of a price.
//
//     build/bin/server_game_tests --gtest_filter=Career.*      prints a table by hours of play
//
// The battles are not fought: careers.txt holds what fights with each tank brought. Renew it with scripts/measure-careers
// after a change of the balance.
#include <algorithm>
#include <cstdio>
#include <map>
#include <numeric>
#include <optional>
#include <set>
#include <sstream>
#include <valarray>

#include "engine/base/Random.h"
#include "game/model/SharedRules.h"
#include "servers/game/tests/GameServerTest.h"

namespace {

constexpr double kHour = 3600, kBattle = 300, kHangar = 90, kEvening = 2 * kHour;
constexpr std::int64_t kMaxModule = 5;
constexpr int kBlock = 10;        // battles
constexpr double kKept = 7 * 24;  // hours for which a decal lasts, at least, that one looks forward to
constexpr int kDefeat = 100;      // the place that a client reports
constexpr const char* kModes[] = {"Deathmatch", "Team"};  // in turn

/// What a battle brings: the columns of careers.txt after the mode, the skill, the tank and its stage. The place is that among
/// all ten, the lead that of his team.
enum Figure { Damage, Kills, Place, Silver, Gold, Lead };
constexpr std::size_t kFigures = 6;
using Fight = std::valarray<double>;

/// The modules and the battles that a tank has had. Enemies get stronger after the 60th battle.
enum Stage { New, Level3, Level3After60, Level5 };

/// The battles that players of one skill have fought.
class Fights {
public:
    explicit Fights(std::string_view skill) {
        std::istringstream text(engine::ReadFile(CAREERS));
        for (std::string mode, player; text >> mode >> player;) {
            int tank = 0, stage = 0;
            Fight fight(kFigures);
            text >> tank >> stage;
            for (double& figure : fight)
                text >> figure;
            fight[Lead] = mode != "Team" || fight[Lead] > 0;
            if (player != skill) continue;
            for (const int each : {tank, kAllTanks})
                battles[{mode, each, stage}].push_back(fight);
        }
    }
    /// With a victory as 1 in place of the lead.
    Fight Mean(const std::string& mode, int tank, int stage) const {
        const std::vector<Fight>& own = battles.at({mode, tank, stage});
        const Fight others = MeanOf(battles.at({mode, kAllTanks, stage}));
        Fight mean = MeanOf(own);
        // These vary more from battle to battle (places by 2.3) than from tank to tank (0.7).
        constexpr double kWeightOfOthers = 11;
        const auto count = static_cast<double>(own.size());
        for (const Figure figure : {Place, Gold, Lead})
            mean[figure] =
                (mean[figure] * count + others[figure] * kWeightOfOthers) / (count + kWeightOfOthers);
        return mean;
    }

private:
    static constexpr int kAllTanks = 0;

    static Fight MeanOf(const std::vector<Fight>& fought) {
        const Fight sum = std::accumulate(fought.begin(), fought.end(), Fight(0.0, kFigures));
        return sum / static_cast<double>(fought.size());
    }

    std::map<std::tuple<std::string, int, int>, std::vector<Fight>> battles;
};

/// One who fights, claims his awards and spends what he has: on the next tank first, then on the cheapest module. When
/// nothing was new for an hour, he treats himself to a paint or a weapon that he hasn't had yet.
class Career : public GameServerTest {
protected:
    /// For so many hours of play, two an evening.
    void Live(const std::string& skill, double hours) {
        engine::Random::Shared().Seed(1);  // of the wheel's prizes
        fights.emplace(skill);
        for (const char* file : {"tanks", "maps", "modules", "paints", "options/consumables"})
            catalogue.Set(file,
                          engine::ParseJson(engine::ReadFile(engine::Format(CATALOGUE "/{0}.json", file))));
        std::printf("%s\nhour level   silver  gold  tank      modules battles  what was new\n",
                    skill.c_str());
        for (int hour = 1; hour <= hours; ++hour) {
            for (news.clear(); played < hour * kHour; played += kBattle + kHangar) {
                if (played - evening > kEvening) BeginEvening();
                ClaimAwards();
                Spend();
                FightOnce();
            }
            PrintHour(hour);
        }
        for (const char* mode : kModes) {
            std::printf("%s:", mode);
            for (const double place : places[mode])
                std::printf(" %.1f", place);
            std::printf("\n");
        }
        std::printf("longest wait %.1f h, %d battles with two new levels\n", LongestWait(), doubleLevels);
        EXPECT_LE(doubleLevels, 3) << "windows would follow each other";
    }
    double LongestWait() const { return std::max(longestWait, played - lastNews) / kHour; }
    /// The mean place of each ten battles stays between these, and never falls by more than 1.5 from one to the next.
    void ExpectPlaces(double best, double worst) const {
        constexpr double kAccuracy = 0.5;  // of what was measured
        for (const auto& [mode, means] : places) {
            for (std::size_t i = 0; i < means.size(); ++i) {
                EXPECT_TRUE(means[i] >= best - kAccuracy && means[i] <= worst + kAccuracy)
                    << mode << ": " << means[i] << " from battle " << kBlock * i;
                EXPECT_LE(means[i] - means[i > 0 ? i - 1 : 0], 1.5) << mode << ", battle " << kBlock * i;
            }
        }
    }

    Value me;          // the profile
    int keptTank = 0;  // the one in which he stays; 0 for none

private:
    void BeginEvening() {
        evening = played;
        now += 22 * kHour;
        ASSERT_TRUE(client.Start());
    }

    void ClaimAwards() {
        for (me = client.Profile(); me["LastLevelUpAward"].ToInt() < Level(); me = client.Profile())
            client.Ask("/player/getLevelUpAward");
        client.Ask("/player/getDailyBattleBonus");
        client.Ask("/player/getLeagueUpAward");
        if (!client.Ask("/gamble/wheel/roll").IsNone()) client.Ask("/gamble/wheel/reward");
        for (const char* slot : {"0", "1", "2"})
            client.Ask("/dailyTasks/receive/reward", {{"slot", slot}});
        client.Ask("/dailyTasks/receive/reward");
        me = client.Profile();
        if (Level() > announced + 1) ++doubleLevels;
        for (; announced < Level(); ++announced)
            AnnounceLevel(announced + 1);
    }
    /// Maps come by themselves; the rest is new when he has bought it.
    void AnnounceLevel(int level) {
        for (const Value& map : catalogue["maps"].Items()) {
            if (map["mapLevel"].ToInt() == level) Note(engine::Format("map {0}", map["mapId"].ToLong()));
        }
    }

    void Spend() {
        while (BuyTank() || BuyTreat() || BuyModule())
            me = client.Profile();
    }
    bool CanPay(const Value& price, std::int64_t times = 1) const {
        return me[price["currency"].ToText()].ToLong() >= price["value"].ToLong() * times;
    }
    /// The best one that he may have, if it is better than his.
    bool BuyTank() {
        if (me["CurrentTank"].ToInt() == keptTank) return false;
        const Value& tanks = catalogue["tanks"];
        for (std::size_t i = tanks.Size(); i-- > 0 && tanks[i]["id"] != me["CurrentTank"];) {
            const Value& tank = tanks[i];
            if (tank["availabilityLevel"].ToInt() > Level() || !CanPay(tank["price"])) continue;
            const std::string id = std::to_string(tank["id"].ToLong());
            client.Ask("/shop/buyTank", {{"tankId", id}});
            Note("bought " + std::string(tank["tankName"].ToText()));
            return true;
        }
        return false;
    }
    bool BuyTreat() {
        if (played - lastNews < kHour) return false;
        const struct {
            const char *name, *request, *idField;
            const Value& records;
        } kinds[] = {{"camouflage", "/shop/buyCamouflage", "camouflageId", catalogue["paints"]["patterns"]},
                     {"decal", "/shop/buyDecal", "decalId", catalogue["paints"]["decals"]},
                     {"weapon", "/shop/buyConsumable", "consumableId",
                      catalogue["options/consumables"]["TanksData"]["consumables"]}};
        for (const auto& [kind, request, idField, records] : kinds) {
            for (const Value& record : records.Items()) {
                const std::string id = std::to_string(record["id"].ToLong()), name = kind + (" " + id);
                if (treats.contains(name) || !IsTreat(record, kind)) continue;
                client.Ask(request, {{"tankId", std::to_string(me["CurrentTank"].ToLong())}, {idField, id}});
                treats.insert(name);
                Note(name);
                return true;
            }
        }
        return false;
    }
    /// Whether he may have it, would look forward to it, and can pay for it while he saves his silver for a tank.
    bool IsTreat(const Value& record, std::string_view kind) const {
        constexpr std::int64_t kShareOfSilver = 10;
        if (kind == "decal" && record["lifetime"].ToDouble() < kKept) return false;
        if (kind == "weapon" && !record["isSuperWeapon"].ToBool()) return false;
        const Value& price =
            kind == "weapon" ? record["price"] : record["pricesToGroups"][Info()["tankGroup"].ToInt() - 1];
        const bool isSilver = price["currency"].ToText() == "Silver";
        return record["availabilityLevel"].ToInt() <= Level() && CanPay(price, isSilver ? kShareOfSilver : 1);
    }
    bool BuyModule() {
        const Value tank = Tank();
        if (tank["awaitedModule"].ToText("None") != "None") return false;
        const Value* cheapest = nullptr;
        double price = static_cast<double>(me["Silver"].ToLong());
        for (const auto& [key, module] : catalogue["modules"].Members()) {
            const std::int64_t level = tank["moduleLevels"][module["info"]["type"].ToText()].ToLong();
            if (!module.IsTable() || level >= kMaxModule) continue;
            const double cost = module["info"]["prices"][static_cast<std::size_t>(level + 1)].ToDouble() *
                                module["info"]["priceRatio"].ToDouble();
            if (cost <= price) price = cost, cheapest = &module;
        }
        if (!cheapest) return false;
        client.Ask("/shop/buyModule", {{"tankId", std::to_string(tank["tankId"].ToLong())},
                                       {"module", std::string((*cheapest)["info"]["type"].ToText())}});
        return true;
    }

    void FightOnce() {
        const char* mode = kModes[battles % 2];
        const Fight fight = Expected(mode);
        placesOfBlock[mode] += fight[Place] / (kBlock / 2);
        if (++battles % kBlock == 0) {
            for (const auto& [each, place] : std::exchange(placesOfBlock, {}))
                places[each].push_back(place);
        }
        // Some of his team are before him, and the prize is the winners'.
        victories[mode] += fight[Lead];
        const bool hasWon = victories[mode] >= 1;
        if (hasWon) victories[mode] -= 1;
        const double place = std::string_view(mode) == "Team" ? (fight[Place] + 1) / 2 : fight[Place];

        const Value battle = client.Ask(
            "/battle/start",
            {{"json",
              engine::Format(R"({{"tank":{{"tankId":{0}}},"room":{{"name":"{1}"}},"mapId":1401,"fuel":1}})",
                             me["CurrentTank"].ToLong(), battles)}});
        ASSERT_TRUE(battle.Has("battleId")) << "no fuel";
        now += kBattle;
        std::vector<std::string> events;
        for (int kill = 0; kill < std::lround(fight[Kills]); ++kill)
            events.push_back(Event(static_cast<int>(events.size()), "kill"));
        goldFound += fight[Gold];
        const double gold = std::floor(goldFound);
        goldFound -= gold;
        for (const auto& [item, amount] : {std::pair("Silver", fight[Silver]), {"Gold", gold}})
            events.push_back(
                Event(static_cast<int>(events.size()), "takeItem",
                      engine::Format(R"(,"item":"{0}","amount":{1})", item, std::lround(amount))));
        events.push_back(engine::Format(
            R"({{"path":"/battle/end","eventId":{0},"stats":{{"givenDamage":{1}}},"place":{2},)"
            R"("isProperBattleEnd":1,"isEnoughPlayers":true}})",
            events.size(), std::lround(fight[Damage]), hasWon ? std::lround(place) : kDefeat));
        Report(battle, events);
        now += kHangar;
    }
    /// Between the figures for no modules, for level 3 of each, and for all.
    Fight Expected(const char* mode) const {
        const double levels = Modules() / 5.0;
        const Stage level3 = Tank()["battlesCount"].ToInt() < 60 ? Level3 : Level3After60;
        const auto [from, to] = levels < 3 ? std::pair(New, level3) : std::pair(level3, Level5);
        const double share = levels < 3 ? levels / 3 : (levels - 3) / 2;
        const int tank = me["CurrentTank"].ToInt();
        return fights->Mean(mode, tank, from) * (1 - share) + fights->Mean(mode, tank, to) * share;
    }

    int Level() const { return std::max(SharedRules::LevelForExperience(me["Experience"].ToLong()), 1); }
    Value Tank() const { return me["Tanks"][std::to_string(me["CurrentTank"].ToLong())]; }
    /// His tank in the catalogue.
    const Value& Info() const {
        return *std::ranges::find(catalogue["tanks"].Items(), me["CurrentTank"],
                                  [](const Value& tank) { return tank["id"]; });
    }
    int Modules() const {
        int levels = 0;
        for (const auto& [type, level] : Tank()["moduleLevels"].Members())
            levels += level.ToInt();
        return levels;
    }
    /// Something that he has looked forward to.
    void Note(const std::string& what) {
        longestWait = std::max(longestWait, played - lastNews);
        lastNews = played;
        news += (news.empty() ? "" : ", ") + what;
    }
    void PrintHour(int hour) {
        std::printf("%4d %5d %8lld %5lld  %-9lld %4d/25 %7d  %s\n", hour, Level(),
                    static_cast<long long>(me["Silver"].ToLong()),
                    static_cast<long long>(me["Gold"].ToLong()),
                    static_cast<long long>(me["CurrentTank"].ToLong()), Modules(), battles, news.c_str());
    }

    std::optional<Fights> fights;
    Value catalogue = Value::Table();
    double played = 0, evening = 0, lastNews = 0, longestWait = 0;
    double goldFound = 0;
    int battles = 0, announced = 1, doubleLevels = 0;
    std::map<std::string, double> placesOfBlock, victories;  // by mode
    std::map<std::string, std::vector<double>> places;       // the mean of each block
    std::set<std::string> treats;
    std::string news;
};

/// Among the values that the shop shows, compared with the other tanks of its group.
TEST(Balance, EveryTankIsBestAtSomething) {
    const engine::Value tanks = engine::ParseJson(engine::ReadFile(CATALOGUE "/tanks.json"));
    for (const engine::Value& tank : tanks.Items()) {
        const auto leadsIn = [&](const char* parameter) {
            return std::ranges::none_of(tanks.Items(), [&](const engine::Value& other) {
                return other["id"] != tank["id"] && other["tankGroup"] == tank["tankGroup"] &&
                       other[parameter].ToDouble() >= tank[parameter].ToDouble();
            });
        };
        EXPECT_TRUE(leadsIn("baseArmor") || leadsIn("baseDamage") || leadsIn("baseROF") ||
                    leadsIn("baseSpeed"))
            << tank["tankName"].ToText();
    }
}

TEST_F(Career, AnAveragePlayerAlwaysHasANextGoal) {
    Live("average", 30);
    EXPECT_LE(LongestWait(), 2);
    ExpectPlaces(3, 5);
}

TEST_F(Career, AWeakPlayerIsNeverStuck) {
    Live("weak", 30);
    EXPECT_LE(LongestWait(), 3);
    ExpectPlaces(5, 7);
}

/// The matchmaker's rules go by his battles in it, and its modules come slowly.
TEST_F(Career, WhoStaysInOneTankIsNotThrownBack) {
    keptTank = 1;
    Live("average", 30);
    ExpectPlaces(2, 5);
}

TEST_F(Career, AWeakPlayerWhoStaysInOneTankIsNotThrownBack) {
    keptTank = 1;
    Live("weak", 30);
    ExpectPlaces(5, 7);
}

TEST_F(Career, AStrongPlayerIsAmongTheFirst) {
    Live("strong", 30);
    ExpectPlaces(1.5, 3);
}

}  // namespace
