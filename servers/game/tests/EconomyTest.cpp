/*
 * Plays through the fuel shop, the daily prizes, the wheel of fortune and the flash sale over many
 * simulated days. The tests move now and then start the client again, fight a battle where a prize
 * needs one, and compare the profile with what that day should bring. Catalogue changes narrow the
 * wheel to one prize, so that no result depends on chance. Tests with a time zone stop the server
 * before the zone changes and again before it ends.
 */
#include "engine/base/DateTime.h"
#include "servers/game/tests/GameServerTest.h"
#include "servers/game/tests/TimeZone.h"

namespace {

struct EconomyTest : GameServerTest {
    /// The error code; 0 for success.
    int Ask(const char* path) { return client.Ask(path, {})["error"].ToInt(); }
    void Fight() {
        // The room is named after the time. As each fight moves the clock by 60 seconds, two
        // fights never share a room.
        const Value battle = Begin(std::to_string(now));
        now += 60;
        ASSERT_EQ(Report(battle, {Event(1, "end", kWon)})["error"].ToInt(), 0);
    }
    /// "day missed isAvailable"
    std::string Calendar() {
        const Value calendar = client.Profile()["DailyBattleBonus"];
        return engine::Format("{0} {1} {2}", calendar["day"].ToInt(), calendar["missed"].ToInt(),
                              int(calendar["isAvailable"].ToBool()));
    }
    // The clock moves first, so the new session begins on the later day. A negative number goes
    // back.
    void PassDays(int days) {
        now += days * 86400;
        ASSERT_TRUE(client.Start());
    }
    /// To an hour of March 2032, by the local clock.
    void GoTo(int day, int hour) {
        now = engine::DateTime(2032, 3, day, hour).ToUnix();
        ASSERT_TRUE(client.Start());
    }
    static constexpr int kInvalid = 1000, kTooPoor = 3000;
    static constexpr const char *kTake = "/player/getDailyBattleBonus", *kRoll = "/gamble/wheel/roll",
                                *kReward = "/gamble/wheel/reward", *kFuel = "/shop/buyFullFuel";
};

TEST_F(EconomyTest, AFullTankCostsWhatThePlayersGroupPays) {
    ChangeCatalogue("options/zz.json", R"({"GameData": {"PricesMultipliers": {"isEnabled": true, "groups": [
        {"multiplier": 1, "minExperience": 0, "maxExperience": 99}, {"multiplier": 9, "minExperience": 100, "maxExperience": 199}]}}})");
    // The tank of a new player holds its full 10 units, so there is nothing to buy.
    EXPECT_EQ(Ask(kFuel), kInvalid) << "it is full";
    Give(client, "Fuel", 2.5);
    EXPECT_EQ(client.Ask(kFuel, {{"price", "2"}})["error"].ToInt(), kInvalid) << "the button showed less";
    EXPECT_EQ(Ask(kFuel), 0);
    EXPECT_EQ(Has("Fuel"), 10);
    // 7.5 missing units have cost 3 of the 25 Gold.
    EXPECT_EQ(Has("Gold"), 22);

    Give(client, "Fuel", 0);
    Give(client, "Experience", 5000);
    // 5000 experience lies above both groups. At the first group's rate 10 units would cost about
    // 4 of the 22 Gold left, so the refusal shows that a higher price applies.
    EXPECT_EQ(Ask(kFuel), kTooPoor);
}

TEST_F(EconomyTest, EachDaysFirstBattleEarnsOnePrizeAndMissedDaysShortenTheCalendar) {
    Give(client, "Experience", 5000);
    EXPECT_EQ(Ask(kTake), kInvalid);
    Fight();
    EXPECT_EQ(Calendar(), "1 0 1");
    const std::int64_t silver = Has("Silver");
    EXPECT_EQ(Ask(kTake), 0);
    EXPECT_EQ(Has("Silver"), silver + 500);
    Fight();
    EXPECT_EQ(Ask(kTake), kInvalid);
    EXPECT_EQ(Calendar(), "1 0 0");

    PassDays(3);
    // Three days after the first prize it is the fourth day. Two days went by without a battle, so
    // the second prize is next and the missed count is 2.
    EXPECT_EQ(Calendar(), "2 2 0");
    Give(client, "VipExpiration", 2000000000);
    Fight();
    const std::int64_t gold = Has("Gold");
    EXPECT_EQ(Ask(kTake), 0);
    EXPECT_EQ(Has("Gold"), gold + 3);

    PassDays(1);
    Fight();
    EXPECT_EQ(Ask(kTake), 0);
    EXPECT_EQ(client.Profile()["Tanks"]["1"]["decalId"].ToInt(), 3);
    // This is the eighth day since the first prize, so the calendar begins again and forgets the
    // missed days.
    PassDays(3);
    EXPECT_EQ(Calendar(), "1 0 0") << "the week is over";
}

TEST_F(EconomyTest, TheDailyBonusOutlivesAClockThatWasAhead) {
    Give(client, "Experience", 5000);
    PassDays(365);
    Fight();
    EXPECT_EQ(Ask(kTake), 0);
    // The first step goes back to the day where the test began, the other nine go forward by one.
    // The prize taken a year ahead must not block these days.
    for (int day = -365; day < -355; ++day) {
        PassDays(day == -365 ? day : 1);
        Fight();
        EXPECT_EQ(Ask(kTake), 0) << day;
    }
}

TEST_F(EconomyTest, WhoPlaysEveryEveningMissesNoDay) {
    // The server must not run while the time zone changes around it.
    server.reset();
    const TimeZone zone(TimeZone::kNewYork);  // where daylight saving time begins on the 14th
    Restart();
    Give(client, "Experience", 5000);
    for (int day = 1; day <= 7; ++day) {
        // By UTC, 21:00 on the 10th and 18:00 on the 11th both fall on the 11th, and 21:00 on the
        // 12th falls on the 13th. Counting UTC days would refuse a prize and then report a missed
        // day.
        GoTo(9 + day, day % 2 == 0 ? 18 : 21);
        EXPECT_EQ(Has("DaysInARow"), day);
        Fight();
        EXPECT_EQ(Calendar(), engine::Format("{0} 0 1", day));
        EXPECT_EQ(Ask(kTake), 0);
    }
    // The zone ends with this function, before the fixture and its server do, so the server is
    // stopped by hand.
    server.reset();
}

TEST_F(EconomyTest, DaysOfUtcBecomeLocalOnesWithoutLossOrGain) {
    for (const auto& [rule, hour] : {std::pair(TimeZone::kNewYork, 12),
                                     {TimeZone::kNewYork, 21},
                                     {TimeZone::kAuckland, 8},
                                     {TimeZone::kAuckland, 21}}) {
        SCOPED_TRACE(engine::Format("{0}, {1}:00", rule, hour));
        now = 1.9e9;  // the days before count for nothing
        Restart();
        client = NewClient();
        Give(client, "Experience", 5000);
        for (int day = 1; day <= 3; ++day) {
            {
                // The zone serves to work out the time and ends with the block, so the running
                // server still counts its days as before.
                const TimeZone zone(rule);
                now = engine::DateTime(2032, 3, 1 + day, hour).ToUnix();
            }
            ASSERT_TRUE(client.Start());
            Fight();
            ASSERT_EQ(Ask(kTake), 0);
            ASSERT_EQ(Ask(kRoll), 0);
            ASSERT_EQ(Ask(kReward), 0);
        }
        server->Run([&](Call& call) {  // as the last version for UTC left it
            call.PlayerById(client.player).SetState("lastDay", kDay.EndAfter(now));
            // Without these rows the next start has to bring both features up to date again, this
            // time from days that were counted in UTC.
            call.database.Run("DELETE FROM featureVersions WHERE feature IN ('awards', 'economy')");
        });

        server.reset();
        const TimeZone zone(rule);
        Restart();
        Fight();
        // The third day's prize was taken before the change, so another battle on the same local
        // day must not offer it again. The wheel likewise keeps its 2 attempts after one spin.
        EXPECT_EQ(Calendar(), "3 0 0");
        EXPECT_EQ(client.Profile()["WheelOfFortune"]["attempts"].ToInt(), 2);
        EXPECT_EQ(Has("DaysInARow"), 3);
        // The loop ended on the 4th, so this is the next local day: the fourth prize, a full set
        // of 3 attempts and a fourth day in a row.
        GoTo(5, 18);
        Fight();
        EXPECT_EQ(Calendar(), "4 0 1");
        EXPECT_EQ(client.Profile()["WheelOfFortune"]["attempts"].ToInt(), 3);
        EXPECT_EQ(Has("DaysInARow"), 4);
        server.reset();
    }
}

TEST_F(EconomyTest, TheWheelHasItsAttemptsWaitsAndOnePrizeForEachSpin) {
    ChangeCatalogue("economy.json", R"({"wheel": {"waitSeconds": 100, "weights": {"6": 1}}})");
    EXPECT_EQ(Ask(kReward), kInvalid);
    for (int spin = 1; spin <= 3; ++spin) {
        ASSERT_EQ(Ask(kRoll), 0);
        // In the first round the wait is over before the prize is fetched, so the next roll can be
        // refused for no other reason than the pending prize.
        now += spin == 1 ? 100 : 0;
        EXPECT_EQ(Ask(kRoll), kInvalid) << "a prize is pending";
        EXPECT_EQ(Ask(kReward), 0);
        EXPECT_EQ(Ask(kReward), kInvalid);
        EXPECT_EQ(Has("Gold"), 25 + 6 * spin);
        // In the first round the wait has already passed, so a roll here would succeed and use up
        // an attempt.
        if (spin > 1) EXPECT_EQ(Ask(kRoll), kInvalid) << "too early";
        now += 100;
    }
    EXPECT_EQ(Ask(kRoll), kInvalid) << "none are left";
    PassDays(1);
    EXPECT_EQ(Ask(kRoll), 0);
}

TEST_F(EconomyTest, PaintThatIsWonLeavesPaidPaintOn) {
    ChangeCatalogue("economy.json", R"({"wheel": {"waitSeconds": 0, "weights": {"3": 1}}})");
    const auto tank = [&] { return client.Profile()["Tanks"]["1"]; };
    Give(client, "Silver", 10000);
    ASSERT_EQ(client.Ask("/shop/buyCamouflage", {{"tankId", "1"}, {"camouflageId", "1"}})["error"].ToInt(),
              0);
    ASSERT_EQ(Ask(kRoll), 0);
    ASSERT_EQ(Ask(kReward), 0);
    // The wheel can give no paint but number 3, so two are owned now, while the bought one stays
    // on the tank.
    EXPECT_EQ(tank()["camouflageId"].ToInt(), 1);
    EXPECT_EQ(tank()["ownedCamouflages"].Size(), 2u);
    // One second after the six hours of the prize.
    now += 6 * 3600 + 1;
    ASSERT_TRUE(client.Start());
    EXPECT_EQ(tank()["camouflageId"].ToInt(), 1) << "the prize has ended, the rental runs on";
}

TEST_F(EconomyTest, AFlashSaleGoesWithEveryChangeUntilItEnds) {
    ChangeCatalogue("economy.json",
                    R"({"flashSale": {"isEnabled": true, "id": "vequor.gold_1", "minutes": 5}})");
    ASSERT_TRUE(client.Start());
    const auto saleWithAChange = [&] {
        // An empty tank makes the purchase go through, so that the response has changes to carry.
        Give(client, "Fuel", 0);
        return client.Ask(kFuel, {})["profileChanges"]["FlashSale"].Has("id");
    };
    EXPECT_TRUE(saleWithAChange());
    EXPECT_TRUE(saleWithAChange());
    // 300 seconds are the five minutes of the sale, and the new start must not begin another.
    now += 300;
    ASSERT_TRUE(client.Start());  // once a day
    EXPECT_FALSE(saleWithAChange());
}

}  // namespace
