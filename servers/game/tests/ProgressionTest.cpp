/*
 * Plays through what a player gains over time: daily quests, level and league awards,
 * notifications, leader boards and weekly prizes. The tests move the shared clock `now`, report
 * battles as a signed client and then read the profile or the boards back. Where a test replaces
 * quests.json, it does so before moving to the next midnight, because tasks are renewed with the
 * day. Prizes likewise appear once the clock has passed the end of a week.
 */
#include "servers/game/tests/GameServerTest.h"

using engine::Value;
using testing::ElementsAre;

namespace {

struct ProgressionTest : GameServerTest {
    /// The experience that it earned.
    std::int64_t Fight(int kills) {
        // The battle lasts five minutes before it is reported. Events are numbered from 0 and the
        // end takes the next number: two kills are 0 and 1, the end is 2.
        const Value battle = Begin("room");
        now += 300;
        std::vector<std::string> events;
        for (int i = 0; i < kills; ++i)
            events.push_back(Event(i, "kill"));
        events.push_back(Event(kills, "end", kWon));
        return Report(battle, events)["stats"]["experienceBase"].ToLong();
    }
    // Reduces an answer to its error code, where 0 stands for success.
    int Claim(const char* path, const SignedClient::Fields& fields = {}) {
        return client.Ask(path, fields)["error"].ToInt();
    }
    // Reading a board also submits a score. The claimed 999999 must count for nothing: the tests
    // expect the experience earned in battles, or 0.
    static Value Board(SignedClient& who, const char* league, const char* time, const char* area = "world") {
        return who.Ask("/statistics/setScore",
                       {{"score", "999999"}})["stats"][league][time][area]["leaderBoard"];
    }
    // Takes one field out of each row and keeps the order of the rows, so that a whole board can
    // be compared at once.
    static std::vector<std::int64_t> Column(const Value& rows, const char* key) {
        std::vector<std::int64_t> values;
        for (const Value& row : rows.Items())
            values.push_back(row[key].ToLong());
        return values;
    }
};

}  // namespace

TEST_F(ProgressionTest, QuestsCountPurchasesAndWhatHappenedInABattle) {
    // The progress that the purchases and the battle below should leave. BuyModule stays at 1
    // because the second order is refused. Deaths by 5 and 7 followed by kills of 5, 7 and 7 make
    // a single revenge. Of the two consumables used, 3 was bought and 999 was not, and one use
    // counts.
    const std::pair<const char*, int> expected[] = {
        {"BuyModule", 1},    {"BuyCamouflage", 1}, {"BuyDecal", 0}, {"BuyFuel", 1},
        {"Die", 2},          {"Revenge", 1},       {"Prolong", 1},  {"PlayShotless", 1},
        {"PlayMoveless", 1}, {"UseConsumable", 1}};
    Value groups = Value::List();
    // Each action gets a group of its own with a single quest, so the slot of a task equals its
    // index in `expected`. The amount of 9 lies above every expected progress, so no quest is
    // completed on the way. Doubled braces come out of Format as single ones.
    for (const auto& [action, progress] : expected)
        groups.Add(engine::ParseJson(engine::Format(
            R"([{{"action": "{0}", "amount": 9, "reward": {{"currency": "Gold", "value": 1}}}}])", action)));
    ChangeCatalogue("quests.json", engine::WriteJson(Value::Table({{"groups", groups}})));
    // Today's tasks came from the old catalogue; the next day draws them from the new one.
    now = kDay.EndAfter(now);
    Give(client, "Gold", 1000);
    Give(client, "Silver", 100000);
    Give(client, "Fuel", 1);

    const SignedClient::Fields cannon = {{"tankId", "1"}, {"module", "Cannon"}};
    ASSERT_EQ(Claim("/shop/buyModule", cannon), 0);
    ASSERT_NE(Claim("/shop/buyModule", cannon), 0) << "the first is still on its way";
    ASSERT_EQ(Claim("/shop/buyCamouflage", {{"tankId", "1"}, {"camouflageId", "1"}}), 0);
    ASSERT_EQ(Claim("/shop/buyFullFuel"), 0);
    ASSERT_EQ(Claim("/shop/buyConsumable", {{"consumableId", "3"}}), 0);

    const Value battle = Begin("room");
    now += 300;
    Report(battle, {Event(0, "death", R"(,"killerId":5)"), Event(1, "death", R"(,"killerId":7)"),
                    Event(2, "kill", R"(,"victimId":5)"), Event(3, "kill", R"(,"victimId":7)"),
                    Event(4, "kill", R"(,"victimId":7)"), Event(5, "buyProlongation"),
                    Event(6, "useConsumable", R"(,"consumableId":3)"),
                    Event(7, "useConsumable", R"(,"consumableId":999)"), Event(8, "end", kWon)});

    const Value tasks = client.Profile()["DailyTasks"]["tasks"];
    // The default of -1 makes a missing task fail, even for BuyDecal, where 0 is expected.
    for (std::size_t slot = 0; slot < std::size(expected); ++slot)
        EXPECT_EQ(tasks[slot]["progress"].ToInt(-1), expected[slot].second) << expected[slot].first;
}

TEST_F(ProgressionTest, NobodyIsAskedToBuyAModuleWhoHasThemAll) {
    // One group with two quests: a day's single task is one of them, and Play remains when
    // BuyModule is ruled out.
    ChangeCatalogue(
        "quests.json",
        R"({"groups": [[{"action": "BuyModule", "amount": 1, "reward": {"currency": "Gold", "value": 1}},
                                    {"action": "Play", "amount": 1, "reward": {"currency": "Gold", "value": 1}}]]})");
    // A single day may show Play even to a player who lacks modules, so the answer is gathered
    // over ten days.
    const auto isAskedInTenDays = [this] {
        bool isAsked = false;
        for (int day = 0; day < 10; ++day) {
            now = kDay.EndAfter(now);
            isAsked |= client.Profile()["DailyTasks"]["tasks"][0]["action"].ToText() == "BuyModule";
        }
        return isAsked;
    };
    EXPECT_TRUE(isAskedInTenDays());
    Value tanks = client.Profile()["Tanks"].Copy();
    // 5 is the highest level of a module. The temporary Value refers to the same table, so Set
    // changes `tanks` itself.
    for (const char* module : {"Cannon", "Reloader", "Armor", "Engine", "Tracks"})
        Value(tanks["1"]["moduleLevels"]).Set(module, 5);
    tanks.Set("99", Player::NewTank(99));  // the catalogue no longer has it
    Give(client, "Tanks", tanks);
    // Tank 99 still has modules to buy, but as it is not in the catalogue it must not bring the
    // quest back.
    EXPECT_FALSE(isAskedInTenDays());
}

TEST_F(ProgressionTest, OnlyTheTeamWithTheHigherScoreHasWon) {
    ChangeCatalogue(
        "quests.json",
        R"({"groups": [[{"action": "Win", "amount": 9, "reward": {"currency": "Gold", "value": 1}}]]})");
    now = kDay.EndAfter(now);
    int victories = 0;
    // The own score is 5 each time: against 4 it is a victory, against 5 a draw and against 6 a
    // defeat.
    for (const auto& [enemyScore, isWon] : {std::pair(4, true), {5, false}, {6, false}}) {
        const Value battle = Begin("room", 1401, 1, 2);
        now += 300;
        // kWon is part of all three reports and only the enemy's score differs, so the victory has
        // to be judged by the scores.
        Report(battle,
               {Event(0, "end",
                      engine::Format(R"({0},"myTeamScore":5,"enemyTeamScore":{1})", kWon, enemyScore))});
        victories += isWon;
        // Progress reaches 1 after the first battle and stays there after the draw and the defeat.
        EXPECT_EQ(client.Profile()["DailyTasks"]["tasks"][0]["progress"].ToInt(), victories) << enemyScore;
    }
}

TEST_F(ProgressionTest, QuestsAdvanceByBattlesPayOnceAndRenewDaily) {
    ChangeCatalogue(
        "quests.json",
        R"({"groups": [[{"action": "Kill", "amount": 3, "reward": {"currency": "Gold", "value": 100}}]]})");
    now = kDay.EndAfter(now);
    const char* const reward = "/dailyTasks/receive/reward";
    // Two kills of the three needed: neither the quest's reward nor the one claimed without a slot
    // is paid yet.
    Fight(2);
    EXPECT_EQ(Claim(reward, {{"slot", "0"}}), 1000);
    EXPECT_EQ(Claim(reward), 1000);
    // Now there are four kills, which completes the quest.
    Fight(2);
    const std::int64_t gold = Has("Gold");
    // There is one task, so slot 0 is the only one that exists.
    for (const char* slot : {"1", "-1"})
        EXPECT_EQ(Claim(reward, {{"slot", slot}}), 1000);
    // The first round pays both rewards and the second refuses both. The quest gives 100 gold, and
    // the claim without a slot gives 3.
    for (const int error : {0, 1000}) {
        EXPECT_EQ(Claim(reward, {{"slot", "0"}}), error);
        EXPECT_EQ(Claim(reward), error);
    }
    EXPECT_EQ(Has("Gold"), gold + 100 + 3);

    now = kDay.EndAfter(now);
    const Value task = client.Profile()["DailyTasks"]["tasks"][0];
    EXPECT_EQ(task["progress"].ToInt(), 0);
    // The default of true makes a missing field fail instead of passing for a fresh task.
    EXPECT_FALSE(task["isRewardReceived"].ToBool(true));
    // The first day, the one after the first midnight and this one make three.
    EXPECT_EQ(Has("DaysInARow"), 3);
    // A step of two days leaves a whole day without a visit, so the count starts again at 1.
    now += 2 * kDay.seconds;
    EXPECT_EQ(Has("DaysInARow"), 1);
}

TEST_F(ProgressionTest, EachAwardIsPaidOnce) {
    // A new player has reached nothing yet, so there is nothing to claim.
    for (const char* path :
         {"/player/getLevelUpAward", "/player/getLeagueUpAward", "/player/getNewbieGoldKitReward"})
        EXPECT_EQ(Claim(path), 1000) << path;
    Give(client, "Experience", 1000);  // level 3
    // Level 3 is two levels above the start: two claims succeed, one for each level gained, and
    // the third is refused.
    for (const int error : {0, 0, 1000})
        EXPECT_EQ(Claim("/player/getLevelUpAward"), error);
    // A new player has 25 gold, and the two claims bring 2 and 3, which makes 30.
    EXPECT_EQ(Has("Gold"), 25 + 2 + 3);

    // This much experience lifts him into the next league. Its award of 20 and the kit's 7 are
    // paid in the first round only, so the gold ends at 57.
    Give(client, "Experience", 20'000);
    Give(client, "KitsAwards",
         engine::ParseJson(R"([{"itemId": "kit", "price": {"currency": "Gold", "value": 7}}])"));
    for (const int error : {0, 1000}) {
        EXPECT_EQ(Claim("/player/getLeagueUpAward"), error);
        EXPECT_EQ(Claim("/player/getProKitReward", {{"itemId", "kit"}}), error);
    }
    EXPECT_EQ(Has("Gold"), 30 + 20 + 7);
    EXPECT_EQ(Claim("/clan/getLeagueUpAward"), 5008);
}

TEST_F(ProgressionTest, ANewLevelTellsWhichTankItOpens) {
    // Collects the values of the buttons that carry an action, in the order of the notifications.
    // Other buttons are passed over.
    const auto told = [](SignedClient& who) {
        std::vector<std::string> tanks;
        const Value notifications = who.Profile()["Notifications"];
        for (const Value& notification : notifications.Items()) {
            for (const Value& button : notification["buttons"].Items()) {
                if (button.Has("action")) tanks.emplace_back(button["action"]["value"].ToText());
            }
        }
        return tanks;
    };
    std::vector<std::string> opened;
    const Value tanks = engine::ParseJson(engine::ReadFile(CATALOGUE "/tanks.json"));
    // Tanks of level 1 are open from the start, so nothing announces them. The lists are compared
    // in order, so the notifications have to follow the catalogue.
    for (const Value& tank : tanks.Items()) {
        if (tank["availabilityLevel"].ToInt() > 1) opened.push_back(std::to_string(tank["id"].ToLong()));
    }
    SignedClient veteran = NewClient();
    // The veteran's last award is set to 30 before his experience rises. The other client gets the
    // same experience without it, and is the one who is told.
    Give(veteran, "LastLevelUpAward", 30);
    Give(veteran, "Experience", 1000000);
    Give(client, "Experience", 1000000);
    EXPECT_EQ(told(client), opened);
    EXPECT_THAT(told(veteran), testing::IsEmpty()) << "he has long had them in his shop";
}

TEST_F(ProgressionTest, BoardsShowTheTopAndTheNeighboursOfTheOwnLeague) {
    // Twenty rivals get 100, 200 and so on up to 2000 experience. The board's answer is dropped
    // here; the request itself is what matters.
    for (int i = 0; i < 20; ++i) {
        SignedClient other = NewClient();
        Give(other, "Experience", 100 * (i + 1));
        Board(other, "bronze", "total");
    }
    // With 550 he stands behind the fifteen who have 600 to 2000, so he is 16th of 21. The board
    // shows the first ten and three neighbours on either side of him, 13 to 19, and leaves out 11,
    // 12, 20 and 21.
    Give(client, "Experience", 550);
    EXPECT_THAT(Column(Board(client, "bronze", "total"), "place"),
                ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 13, 14, 15, 16, 17, 18, 19));

    const std::int64_t earned = Fight(1);
    Give(client, "Experience", 20'000);
    EXPECT_THAT(Column(Board(client, "silver", "week"), "score"), ElementsAre(earned))
        << "it moves along to his new league";
    // Bronze is no longer his league, so he sees just its first three. They have fought no battle
    // this week and stand at 0.
    EXPECT_THAT(Column(Board(client, "bronze", "week"), "score"), ElementsAre(0, 0, 0));
}

TEST_F(ProgressionTest, TheWeekPaysThoseWhoScoredOnceAndStartsOver) {
    SignedClient idle = NewClient();
    // The idle player asks for the board but never fights, so he must end with the 25 gold he
    // began with.
    Board(idle, "bronze", "week");
    Give(client, "Experience", 5000);
    client.SubmitPage("/public/profile/myClan", {{"action", "found"}, {"name", "Foxes"}, {"emblem", "1"}});
    const std::int64_t earned = Fight(1), gold = Has("Gold");
    EXPECT_THAT(Column(Board(client, "bronze", "week", "clans"), "score"), ElementsAre(earned));

    // The clock goes two weeks beyond the end of the tournament and the server restarts, yet the
    // one week with a score is to be paid a single time.
    now = client.Ask("/tournament/info")["endTime"].ToDouble() + 2 * kWeek.seconds;
    Restart();
    // This client keeps its own copy of the address, which has to follow the restarted server.
    idle.url = client.url;
    const Value changes = client.Ask("/tournament/info")["profileChanges"];
    // First places in the world, the region and among the clans bring 15 gold together.
    EXPECT_EQ(changes["Gold"].ToLong(), gold + 10 + 5);
    for (const char* area : {"world", "region", "clans"})
        EXPECT_THAT(Column(changes["weeklyAwards"][area], "place"), ElementsAre(1)) << area;
    EXPECT_EQ(idle.Profile()["Gold"].ToInt(), 25);
    // The weekly score is back at 0, while the clan's total below keeps what was earned.
    EXPECT_THAT(Column(Board(client, "bronze", "week"), "score"), ElementsAre(0));
    EXPECT_THAT(Column(Board(client, "bronze", "total", "clans"), "score"), ElementsAre(earned));
}

TEST_F(ProgressionTest, AClansPrizeGoesToThoseWhoScoredForIt) {
    SignedClient scorer = NewClient(), late = NewClient();
    const auto clan = [](SignedClient& who, const SignedClient::Fields& fields) {
        who.SubmitPage("/public/profile/myClan", fields);
    };
    // Sends a request to the clan, finds its number in the founder's chat and has the founder
    // approve it. Requests are handled one at a time, so the first in the list is the right one. A
    // failed ASSERT leaves this lambda, not the test.
    const auto join = [&](SignedClient& who) {
        Give(who, "Experience", 5000);
        who.Ask("/player/addClanRequest", {{"clanId", "1"}});
        const Value room =
            client.Ask("/chat/load/messages", {{"payload", R"({"clan": {"lastMessageId": 0}})"}})["clan"];
        client.Ask("/player/approveClanRequest",
                   {{"requestId", std::to_string(room["requests"][0]["requestId"].ToLong())}});
        ASSERT_EQ(who.Profile()["ClanInfo"]["id"].ToInt(), 1);
    };
    Give(client, "Experience", 5000);
    clan(client, {{"action", "found"}, {"name", "Foxes"}, {"emblem", "1"}});
    join(scorer);
    // Fight plays as the fixture's `client`, so the two change places for one battle and then
    // change back.
    std::swap(client, scorer);
    Fight(1);
    std::swap(client, scorer);
    // The scorer leaves after the battle and the late member joins after it. At the end of the
    // week the prize follows the score, not the membership.
    clan(client, {{"action", "dismiss"}, {"id", std::to_string(scorer.player)}});
    ASSERT_EQ(scorer.Profile()["ClanInfo"].Size(), 0u);
    join(late);

    now = kWeek.EndAfter(now);
    EXPECT_THAT(Column(scorer.Profile()["weeklyAwards"]["clans"], "place"), ElementsAre(1));
    EXPECT_FALSE(late.Profile().Has("weeklyAwards"));
    EXPECT_FALSE(client.Profile().Has("weeklyAwards"));
}

TEST_F(ProgressionTest, APrizeStaysUntilItsWinnerHasSeenIt) {
    const auto waiting = [&] { return Column(client.Profile()["weeklyAwards"]["world"], "number"); };
    Fight(1);
    now = kWeek.EndAfter(now);
    // The answer that first carries the prize gets lost, so the next request has to bring it
    // again.
    WithoutResponse([&] { client.Ask("/tournament/info"); });
    EXPECT_THAT(Column(client.Ask("/tournament/info")["profileChanges"]["weeklyAwards"]["world"], "number"),
                ElementsAre(1));
    // A new session does not use the prize up either.
    ASSERT_TRUE(client.Start());
    EXPECT_THAT(waiting(), ElementsAre(1));

    Fight(1);
    now = kWeek.EndAfter(now);
    EXPECT_THAT(waiting(), ElementsAre(1, 3)) << "2 is the region's";
    // Marks the prizes up to number 3 as seen. Two are numbered each week, so the next one for the
    // world is 5.
    client.Ask("/player/save", {{"data", R"({"WeeklyAwardsSeen": 3})"}});
    Fight(1);
    now = kWeek.EndAfter(now);
    EXPECT_THAT(waiting(), ElementsAre(5));
}
