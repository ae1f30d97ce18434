// Whole careers on the real server and its real data, in seconds: how the economy feels after a change of a price.
//
//     build/bin/server_game_tests --gtest_filter=Career.*      prints a table by hours of play
//
// The battles are not fought: careers.json holds what fights with each tank brought, with new and with full modules. To
// renew it after a change of the balance, see its "measured".
#include <algorithm>
#include <cstdio>
#include <optional>

#include "engine/base/Random.h"
#include "game/model/SharedRules.h"
#include "servers/game/tests/GameServerTest.h"

namespace {

constexpr double kHour = 3600, kBattle = 300, kHangar = 90, kEvening = 2 * kHour;
constexpr std::int64_t kMaxModule = 5;

struct Fight {
    double damage = 0, kills = 0, deaths = 0, place = 0;
};

/// One who fights, claims his awards and spends what he has: on the next tank first, then on the cheapest module.
class Career : public GameServerTest {
protected:
    /// For so many hours of play, two an evening.
    void Live(const std::string& skill, double hours) {
        engine::Random::Shared().Seed(1);  // of the wheel's prizes
        fights = engine::ParseJson(engine::ReadFile(CAREERS))[skill];
        for (const char* file : {"tanks", "maps", "modules", "paints"})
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
    }
    double LongestWait() const { return std::max(longestWait, played - lastNews) / kHour; }

    Value me;  // the profile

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
        for (; announced < Level(); ++announced)
            AnnounceLevel(announced + 1);
    }
    /// What that level opens.
    void AnnounceLevel(int level) {
        const auto announce = [&](const Value& records, const char* levelKey,
                                  const std::function<std::string(const Value&)>& name) {
            for (const Value& record : records.Items()) {
                if (record[levelKey].ToInt() == level && !record["hidden"].ToBool()) Note(name(record));
            }
        };
        const auto numbered = [](const char* what, const char* id) {
            return [=](const Value& record) { return engine::Format("{0} {1}", what, record[id].ToLong()); };
        };
        announce(catalogue["tanks"], "availabilityLevel",
                 [](const Value& tank) { return std::string(tank["tankName"].ToText()); });
        announce(catalogue["maps"], "mapLevel", numbered("map", "mapId"));
        announce(catalogue["paints"]["patterns"], "availabilityLevel", numbered("camouflage", "id"));
        announce(catalogue["paints"]["decals"], "availabilityLevel", numbered("decal", "id"));
    }

    void Spend() {
        while (BuyTank() || BuyModule())
            me = client.Profile();
    }
    /// The best one that he may have.
    bool BuyTank() {
        const Value* best = nullptr;
        for (const Value& tank : catalogue["tanks"].Items()) {
            if (tank["price"]["currency"].ToText() != "Silver" || Owns(tank["id"])) continue;
            if (tank["availabilityLevel"].ToInt() <= Level() &&
                tank["price"]["value"].ToLong() <= me["Silver"].ToLong())
                best = &tank;
        }
        if (!best) return false;
        const std::string id = std::to_string((*best)["id"].ToLong());
        client.Ask("/shop/buyTank", {{"tankId", id}});
        client.Ask("/shop/installTank", {{"tankId", id}});
        Note("bought " + std::string((*best)["tankName"].ToText()));
        return true;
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
        Note("");
        return true;
    }

    void FightOnce() {
        const Fight fight = Expected();
        const Value battle = client.Ask(
            "/battle/start",
            {{"json",
              engine::Format(R"({{"tank":{{"tankId":{0}}},"room":{{"name":"{1}"}},"mapId":1401,"fuel":1}})",
                             me["CurrentTank"].ToLong(), ++battles)}});
        ASSERT_TRUE(battle.Has("battleId")) << "no fuel";
        now += kBattle;
        std::vector<std::string> events;
        for (int kill = 0; kill < std::lround(fight.kills); ++kill)
            events.push_back(Event(static_cast<int>(events.size()), "kill"));
        events.push_back(engine::Format(
            R"({{"path":"/battle/end","eventId":{0},"stats":{{"givenDamage":{1}}},"place":{2},)"
            R"("isProperBattleEnd":1,"isEnoughPlayers":true}})",
            events.size(), std::lround(fight.damage), std::lround(fight.place)));
        Report(battle, events);
        now += kHangar;
    }
    /// Between the figures for new and for full modules.
    Fight Expected() const {
        const Value& measured = fights[std::to_string(me["CurrentTank"].ToLong())];
        const double full = Modules() / (5.0 * kMaxModule);
        const auto between = [&](std::size_t i) {
            return measured[0][i].ToDouble() * (1 - full) + measured[1][i].ToDouble() * full;
        };
        return {between(0), between(1), between(2), between(3)};
    }

    int Level() const { return std::max(SharedRules::LevelForExperience(me["Experience"].ToLong()), 1); }
    Value Tank() const { return me["Tanks"][std::to_string(me["CurrentTank"].ToLong())]; }
    bool Owns(const Value& id) const { return me["Tanks"].Has(std::to_string(id.ToLong())); }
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
        if (!what.empty()) news += (news.empty() ? "" : ", ") + what;
    }
    void PrintHour(int hour) {
        std::printf("%4d %5d %8lld %5lld  %-9lld %4d/25 %7d  %s\n", hour, Level(),
                    static_cast<long long>(me["Silver"].ToLong()),
                    static_cast<long long>(me["Gold"].ToLong()),
                    static_cast<long long>(me["CurrentTank"].ToLong()), Modules(), battles, news.c_str());
    }

    Value fights, catalogue = Value::Table();
    double played = 0, evening = 0, lastNews = 0, longestWait = 0;
    int battles = 0, announced = 1;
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
}

TEST_F(Career, AWeakPlayerIsNeverStuck) {
    Live("weak", 30);
    EXPECT_LE(LongestWait(), 3);
}

}  // namespace
