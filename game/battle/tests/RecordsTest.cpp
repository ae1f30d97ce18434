// Payloads, totals and ping arithmetic: what needs no battle.
#include <climits>
#include <gtest/gtest.h>

#include "game/battle/bonuses/BonusInfo.h"
#include "game/battle/connection/HighPingDetector.h"
#include "game/battle/network/InstantiationData.h"
#include "game/battle/score/BattleStatisticsManager.h"
#include "game/vehicle/TankData.h"

using namespace engine;
using Statistics = BattleStatisticsManager;

namespace {

// Sends a payload of each kind through creation and parsing, then parses each as the other kind.
// That must throw instead of reading fields from the wrong places.
TEST(InstantiationDataTest, PlayerAndBotLayoutsAreNotInterchangeable) {
    const auto record = std::make_shared<TankData>();
    const Value player = InstantiationDataPlayer::Create(record, 7, 3).GetObjectArray();
    const Value bot =
        InstantiationDataBot::Create(record, BotBehaviours::Agressor, 12.5, 0, 4).GetObjectArray();

    const auto parsed = InstantiationDataBase::Parse<InstantiationDataBot>(bot);
    // The tank record is compared as a pointer: the payload carries the same object, not a copy.
    EXPECT_EQ(std::tuple(parsed.VehicleData, parsed.BotBehaviour, parsed.KickBotAt, parsed.VehicleId),
              std::tuple(record, BotBehaviours::Agressor, 12.5, 4));
    EXPECT_FALSE(parsed.HasSuperWeapon());
    EXPECT_THROW(InstantiationDataBase::Parse<InstantiationDataBot>(player), Error);
    EXPECT_THROW(InstantiationDataBase::Parse<InstantiationDataPlayer>(bot), Error);
    // A correctly parsed player payload still refuses to be viewed as a bot's.
    EXPECT_THROW(InstantiationDataBase::Parse<InstantiationDataPlayer>(player).AsBot(), Error);
    // A bonus payload with an empty value is no error; it gives a null info, which users have to
    // expect.
    EXPECT_FALSE(InstantiationDataBase::Parse<InstantiationDataBonus>(Value::List({Value()})).BonusInfo);
}

class TotalsTest : public testing::Test {
protected:
    // The totals are static and outlive a test, so each test starts by clearing them.
    TotalsTest() { Statistics::ResetOverallBattleStats(); }

    // Plays one battle in figures: clears the battle's counters, sets the given ones and adds them
    // to the totals. A key that doesn't exist fails at once, as a misspelt one would otherwise
    // prove nothing.
    static void Fight(const Statistics::Counters& battle) {
        Statistics::ResetBattleStats();
        for (const auto& [key, count] : battle) {
            ASSERT_TRUE(Statistics::BattleStats().Has(key)) << key;
            Statistics::BattleStats().Set(key, count);
        }
        Statistics::CalcOverallBattleStatistics();
        // A larger size means that the calculation has touched a name which is not among the
        // counters.
        EXPECT_EQ(Statistics::BattleStats().Size(), 56u) << "a total has no counter of its name";
    }
    static int Total(std::string_view key) { return Statistics::OverallBattleStats().At(key); }
};

TEST_F(TotalsTest, AccuracyIsRoundedHalfToEven) {
    // 2 of 7 is 28.57 and gives 29. 1 of 8 is 12.5 and goes down to the even 12, while 3 of 8 is
    // 37.5 and goes up to the even 38. Without a shot the accuracy is 0, not a division by zero.
    for (const auto& [shots, hits, accuracy] : {std::tuple(7, 2, 29), {8, 1, 12}, {8, 3, 38}, {0, 0, 0}}) {
        Statistics::ResetOverallBattleStats();
        Fight({{"Shoots_AGS", shots}, {"Hits_AGS", hits}});
        EXPECT_EQ(Total("OverralAccuracy_AGS"), accuracy) << hits << " of " << shots;
    }
}

TEST_F(TotalsTest, OnlyProperEndsCountAsBattlesButAllAddUp) {
    // The second battle has no proper end. Its frags still add up, 3 + 2 = 5, and the best run
    // stays the larger of 3 and 2, but the number of battles remains 1.
    Fight({{"Frags", 3}, {"MaxKillsInARowPerBattle", 3}, {"ProperEndBattle", 1}});
    Fight({{"Frags", 2}, {"MaxKillsInARowPerBattle", 2}});
    EXPECT_EQ(std::tuple(Total("TotalFrags"), Total("MaxKillsInARow"), Total("BattlesCount")),
              std::tuple(5, 3, 1));
}

TEST_F(TotalsTest, StoredTotalsMayLackKeysOrBeHuge) {
    // The stored mileage is beyond the range of int and must end at its maximum, even with 10 more
    // added. The array that follows is no dictionary and must leave that total alone. The run of
    // kills is not stored at all and starts from 0.
    Statistics::SetOverallBattleStatsDictionary(R"({"TotalMileage": 99999999999})");
    Statistics::SetOverallBattleStatsDictionary("[1]");
    Fight({{"Mileage", 10}, {"MaxKillsInARowPerBattle", 4}});
    EXPECT_EQ(Total("TotalMileage"), INT_MAX);
    EXPECT_EQ(Total("MaxKillsInARow"), 4);
}

TEST(HighPingDetectorTest, AverageIsRoundedHalfToEven) {
    // The averages are 100.5 and 101.5; each goes to its even neighbour, so one is rounded down
    // and the other up.
    EXPECT_EQ(HighPingDetector::AveragePing(std::array{100, 101}), 100);
    EXPECT_EQ(HighPingDetector::AveragePing(std::array{101, 102}), 102);
}

}  // namespace
