/*
 * Buys consumables from a running game server and checks the error codes, the money left and the
 * counts in the profile. The helpers send one request each and return its number, so a test reads
 * as a list of purchases and their results. Battles are reported as events, and time is the
 * variable now, which the tests move by hand.
 */
#include "servers/game/tests/GameServerTest.h"

namespace {

struct ConsumablesTest : GameServerTest {
    /// The error code; 0 for success.
    int Buy(int id) {
        return client.Ask("/shop/buyConsumable", {{"consumableId", std::to_string(id)}})["error"].ToInt();
    }
    int BuyKit(int id) {
        return client.Ask("/shop/buyKit", {{"kitId", std::to_string(id)}})["error"].ToInt();
    }
    std::int64_t Count(int id) {
        return client.Profile()["Consumables"][std::to_string(id)]["count"].ToLong();
    }

    static constexpr int kInvalid = 1000, kTooPoor = 3000;
    static constexpr int kRepairKit = 1, kMissile = 7, kVipKit = 10;
    static constexpr double kHour = 3600;
};

TEST_F(ConsumablesTest, APackIsPaidAndAddedOnlyWhenItIsOnSale) {
    Give(client, "Silver", 700);
    EXPECT_EQ(Buy(99), kInvalid);
    EXPECT_EQ(Buy(kVipKit), kInvalid);
    EXPECT_EQ(BuyKit(99), kInvalid);
    EXPECT_EQ(Buy(kRepairKit), 0);
    EXPECT_EQ(Buy(kRepairKit), 0);
    // Two packs have taken 600 of the 700 Silver, so a third at 300 can't be paid; a refused
    // purchase must leave the last 100 alone.
    EXPECT_EQ(Buy(kRepairKit), kTooPoor);
    EXPECT_EQ(BuyKit(1), kTooPoor);
    Restart();
    EXPECT_EQ(Has("Silver"), 100);
    EXPECT_EQ(Count(kRepairKit), 9);
}

TEST_F(ConsumablesTest, AKitCostsWhatTheClientShows) {
    ChangeCatalogue("options/test.json", R"({
        "GameData": {"PricesMultipliers": {"isEnabled": true, "groups": [{"multiplier": 2, "minExperience": 0, "maxExperience": 9}]}},
        "DiscountOfferItems": {"KitOffers": [{"id": 2, "discount": 25, "endTime": 4e9}]}})");
    Give(client, "Gold", 100);
    EXPECT_EQ(BuyKit(2), 0);
    // 15 * 2 = 30, less 25 percent is 22.5, so 23 Gold are paid.
    EXPECT_EQ(Has("Gold"), 100 - 23) << "15, doubled, less a quarter, rounded up";
    EXPECT_EQ(Count(2), 12);
    EXPECT_EQ(Count(6), 9);
}

TEST_F(ConsumablesTest, BattlesUseUpPacksButOnlyTimeEndsARental) {
    Give(client, "Gold", 100);
    EXPECT_EQ(Buy(kMissile), 0);
    EXPECT_EQ(Buy(kMissile), 0);
    std::vector<std::string> uses;
    // The missiles are rented, so two uses leave their count at 1. The repair kits run out and
    // lose their entry, and the unknown 99 adds none, so one entry remains.
    for (const int id : {kMissile, kMissile, kRepairKit, kRepairKit, kRepairKit, kRepairKit, 99})
        uses.push_back(Event(static_cast<int>(uses.size()) + 1, "useConsumable",
                             engine::Format(R"(,"consumableId":{0})", id)));
    Report(Begin("room"), uses);
    EXPECT_EQ(client.Profile()["Consumables"].Size(), 1u);
    EXPECT_EQ(Count(kMissile), 1);

    now += 47 * kHour;
    ASSERT_TRUE(client.Start());
    EXPECT_EQ(Count(kMissile), 1);
    // The two purchases together must last longer than 47 hours and be over after 49.
    now += 2 * kHour;
    ASSERT_TRUE(client.Start());
    EXPECT_EQ(Count(kMissile), 0);
}

}  // namespace
