/*
 * Buys, rents, installs and speeds up deliveries through the shop's requests, and checks the error
 * code, the money and the vehicle after each step. Money and experience are set directly, and
 * waits are made by moving the shared clock `now`, so the order of the steps decides which module
 * or rental has arrived or ended. One test looks at the catalogue instead, to see that its offers,
 * delivery prices and prizes make sense to a player.
 */
#include "game/model/SharedRules.h"
#include "servers/game/tests/GameServerTest.h"

namespace {

struct ShopTest : GameServerTest {
    /// The error code; 0 for success.
    int Ask(const char* path, int tank, const char* field = "", const char* value = "") {
        // Without an extra field a pair with an empty name is still sent, and requests succeed
        // with it.
        return client.Ask(path, {{"tankId", std::to_string(tank)}, {field, value}})["error"].ToInt();
    }
    // Asks for the whole profile anew each time, so it shows the vehicle at the present moment of
    // the test's clock.
    Value Tank(int id) { return client.Profile()["Tanks"][std::to_string(id)]; }
    static constexpr int kInvalid = 1000, kTooPoor = 3000;
};

TEST_F(ShopTest, AVehicleIsPaidOnceAndOnlyWhenItIsOnSale) {
    const Value tanks = engine::ParseJson(engine::ReadFile(CATALOGUE "/tanks.json"));
    // The temporary Value refers to the record inside `tanks`, so the catalogue written below has
    // the change.
    Value(FindRecord(tanks, 15)).Set("hidden", 1);
    ChangeCatalogue("tanks.json", engine::WriteJson(tanks));
    EXPECT_EQ(Ask("/shop/buyTank", 2), kInvalid) << "locked";
    // With the level reached, the same request fails for want of money instead of the lock.
    Give(client, "Experience", 1000000);
    EXPECT_EQ(Ask("/shop/buyTank", 2), kTooPoor);
    Give(client, "Silver", 10000);
    for (const int id : {0, 1, 15, 99})  // none, owned, hidden, unknown
        EXPECT_EQ(Ask("/shop/buyTank", id), kInvalid) << id;
    EXPECT_EQ(Ask("/shop/installTank", 2), kInvalid);
    // None of the refusals has taken any money.
    EXPECT_EQ(Has("Silver"), 10000);

    EXPECT_EQ(Ask("/shop/buyTank", 2), 0);
    // A purchase also installs the vehicle.
    EXPECT_EQ(Has("CurrentTank"), 2);
    EXPECT_EQ(Ask("/shop/installTank", 1), 0);
    // A refused second purchase must not switch the vehicle either, so 1 stays current.
    EXPECT_EQ(Ask("/shop/buyTank", 2), kInvalid);
    EXPECT_EQ(Has("CurrentTank"), 1);
    EXPECT_EQ(Ask("/shop/installTank", 2), 0);
    Restart();
    // One payment of 2500 was taken, and it outlasts the restart together with the choice of
    // vehicle.
    EXPECT_EQ(Has("Silver"), 7500);
    EXPECT_EQ(Has("CurrentTank"), 2);
}

TEST_F(ShopTest, WhoseVehicleLeftTheCatalogueGetsAnother) {
    // Replaces the player's vehicles with the given ones and makes 99, which the catalogue does
    // not have, the current one.
    const auto own = [this](std::initializer_list<int> ids) {
        Value tanks = Value::Table();
        for (const int id : ids)
            tanks.Set(std::to_string(id), Player::NewTank(id));
        Give(client, "Tanks", tanks);
        Give(client, "CurrentTank", 99);
    };
    // Another vehicle that he owns takes over if there is one; otherwise he is given vehicle 1.
    own({99, 2});
    EXPECT_EQ(Has("CurrentTank"), 2);
    own({99});
    EXPECT_EQ(Has("CurrentTank"), 1);
    EXPECT_TRUE(Tank(1).IsTable() && Tank(99).IsTable()) << "he keeps the old one";
}

TEST_F(ShopTest, ADiscountHoldsUntilItsEnd) {
    ChangeCatalogue("options/zz.json", R"({"DiscountOfferItems": {"DecalOffers": [
        {"id": 1, "discount": 70, "endTime": 1800000100}, {"id": 2, "discount": 70, "endTime": 1800000100}]}})");
    // The price is 150, and 70 percent off leaves 45.
    ASSERT_EQ(Ask("/shop/buyDecal", 1, "decalId", "1"), 0);
    EXPECT_EQ(Has("Silver"), 1000 - 45);
    // Sends along the price that the player sees, which the server compares with its own.
    const auto rentFor = [&](const char* shownPrice) {
        return client
            .Ask("/shop/buyDecal", {{"tankId", "1"}, {"decalId", "2"}, {"price", shownPrice}})["error"]
            .ToInt();
    };
    // The sale is just over. Its price of 45 is still accepted for a moment, but 44 was never a
    // price.
    now += 102;
    EXPECT_EQ(rentFor("44"), kInvalid);
    EXPECT_EQ(rentFor("45"), 0) << "the button shows the sale's price for another moment";
    EXPECT_EQ(Has("Silver"), 1000 - 45 - 45);
    // Puts a new vehicle in place of the old one, so that a decal already rented cannot be the
    // reason for the refusal below.
    Give(client, "Tanks", Value::Table({{"1", Player::NewTank(1)}}));
    // Two seconds more and the shown sale price no longer holds; the full 150 is due.
    now += 2;
    EXPECT_EQ(rentFor("45"), kInvalid);
    EXPECT_EQ(rentFor("150"), 0);
    EXPECT_EQ(Has("Silver"), 1000 - 45 - 45 - 150);
}

TEST_F(ShopTest, AWeekendHasItsSaleAndASeasonItsSwitch) {
    // The season runs across the turn of the year, and its last day belongs to it: the switch is
    // on throughout 16 January and off on the 17th.
    ChangeCatalogue("sales.json", R"({"weekends": [{"DecalOffers": [{"id": 1, "discount": 70}]}],
        "seasons": [{"switch": "isNewYear", "from": "12-15", "to": "01-16"}]})");
    const auto offers = [&] {
        return client.Ask("/options/load", {{"SystemInfo", "{}"}})["options"]["DiscountOfferItems"];
    };
    constexpr double kSaturday = 1800057600, kMonday = 1800230400;  // 16 and 18 January
    // The weekend includes its first second and excludes the Monday midnight that ends it, so both
    // edges are tried from either side.
    for (const auto& [time, isSale, isSeason] : {std::tuple(kSaturday - 1, false, true),
                                                 {kSaturday, true, true},
                                                 {kMonday - 1, true, false},
                                                 {kMonday, false, false}}) {
        now = time;
        ASSERT_TRUE(client.Start());
        // Without a sale there is no offer, and the missing end time reads as 0.
        EXPECT_EQ(offers()["DecalOffers"][0]["endTime"].ToDouble(), isSale ? kMonday : 0) << time;
        EXPECT_EQ(offers()["isNewYear"].ToBool(), isSeason) << time;
        EXPECT_EQ(client.Profile()["DiscountOfferItems"], offers()) << "a game that is open hears of it";
        // One purchase is enough to show that the sale reaches the price: 150 becomes 45.
        if (time != kSaturday) continue;
        ASSERT_EQ(Ask("/shop/buyDecal", 1, "decalId", "1"), 0);
        EXPECT_EQ(Has("Silver"), 1000 - 45);
    }
}

TEST_F(ShopTest, OffersAndWaitsLowerAPriceAndPrizesCanBeWorn) {
    // Runs inside the server to read the catalogue it works with. These are checks of the data, so
    // a change to the catalogue alone can make them fail.
    server->Run([](Call& call) {
        const Value &paints = call.catalogue.File("paints"), &modules = call.catalogue.File("modules");
        for (const Value& weekend : call.catalogue.File("sales")["weekends"].Items()) {
            for (const auto& [offers, kind] :
                 {std::pair("PatternOffers", "patterns"), {"DecalOffers", "decals"}}) {
                for (const Value& offer : weekend[offers].Items()) {
                    // The comparison is strict: an offer that leaves any of the prices as it was
                    // would be no offer.
                    for (const Value& price :
                         FindRecord(paints[kind], offer["id"].ToLong())["pricesToGroups"].Items())
                        EXPECT_LT(SharedRules::Discounted(price["value"].ToInt(), offer["discount"].ToInt()),
                                  price["value"].ToInt())
                            << offers << " " << offer["id"].ToInt();
                }
            }
        }

        std::vector<float> times, prices;
        for (std::size_t tier = 0; tier < modules["inventionTime"].Size(); ++tier) {
            times.push_back(modules["inventionTime"][tier].ToFloat());
            prices.push_back(modules["speedupPrices"][tier].ToFloat());
        }
        // A longer wait must never cost less to skip. Steps of half a minute are exact in a float,
        // so no error builds up along the way.
        for (float minutes = 0.5f; minutes < times.back(); minutes += 0.5f)
            EXPECT_LE(SharedRules::QuickDeliveryPrice(minutes, times, prices),
                      SharedRules::QuickDeliveryPrice(minutes + 0.5f, times, prices))
                << minutes;

        // A prize must be usable at the lowest level at which it can be won: the bonus starts at a
        // level set in the catalogue, the wheel is held to level 1.
        const int bonusFrom = call.catalogue.File("economy")["dailyBonus"]["fromLevel"].ToInt();
        for (const auto& [prizes, level] :
             {std::pair("DailyBattleBonus/days", bonusFrom), {"WheelOfFortune/sectors", 1}}) {
            for (const Value& prize : call.catalogue.Rule(prizes).Items()) {
                const Value camouflage = FindRecord(paints["patterns"], prize["camouflage"]["id"].ToLong()),
                            decal = FindRecord(paints["decals"], prize["decal"]["id"].ToLong());
                EXPECT_LE(camouflage["availabilityLevel"].ToInt(), level);
                EXPECT_LE(decal["availabilityLevel"].ToInt(), level);
            }
        }
    });
}

TEST_F(ShopTest, ModulesArriveOneAtATimeByWaitingOrForGold) {
    Give(client, "Silver", 1000000);
    // Names must match exactly, so "cannon" in lower case is refused as well.
    for (const char* name : {"", "None", "cannon", "info"})
        EXPECT_EQ(Ask("/shop/buyModule", 1, "module", name), kInvalid) << name;
    EXPECT_EQ(Ask("/shop/deliverModule", 1), kInvalid) << "nothing is awaited";
    ASSERT_EQ(Ask("/shop/buyModule", 1, "module", "Cannon"), 0);
    // A vehicle waits for one module at a time, even if the next is a different one.
    EXPECT_EQ(Ask("/shop/buyModule", 1, "module", "Armor"), kInvalid);
    EXPECT_EQ(Has("Silver"), 1000000 - 240);

    now += 59;  // the client's clock is a second ahead
    // That the next order is accepted shows that the first module has arrived.
    ASSERT_EQ(Ask("/shop/buyModule", 1, "module", "Cannon"), 0);
    EXPECT_EQ(Tank(1)["moduleLevels"]["Cannon"].ToInt(), 1);

    Give(client, "Gold", 0);
    EXPECT_EQ(Ask("/shop/deliverModule", 1), kTooPoor);
    // A delivery that he cannot pay for leaves the module on its way.
    EXPECT_EQ(Tank(1)["awaitedModule"].ToText(), "Cannon");
    Give(client, "Gold", 1);
    ASSERT_EQ(Ask("/shop/deliverModule", 1), 0);
    EXPECT_EQ(Has("Gold"), 0);

    // Level 2 has just been delivered for gold, so this orders level 3.
    ASSERT_EQ(Ask("/shop/buyModule", 1, "module", "Cannon"), 0);  // 20 minutes, 2 gold
    now += 10 * 60 + 1;                                           // it has just become 1 gold
    Give(client, "Gold", 10);
    // A price that was never shown is refused, though he has gold enough.
    for (const char* price : {"0", "-4"})
        EXPECT_EQ(Ask("/shop/deliverModule", 1, "price", price), kInvalid) << price;
    ASSERT_EQ(Ask("/shop/deliverModule", 1, "price", "2"), 0);
    EXPECT_EQ(Has("Gold"), 8) << "as the button showed";

    EXPECT_EQ(
        client.Ask("/shop/buyModule", {{"tankId", "1"}, {"module", "Cannon"}, {"price", "240"}})["error"]
            .ToInt(),
        kInvalid)
        << "the shop on another device still shows the first level";
    // Levels 1 to 3 are there by now. Four hours are enough for each of the last two, and after
    // level 5 there is nothing left to order.
    for (int level = 4; level <= 5; ++level) {
        ASSERT_EQ(Ask("/shop/buyModule", 1, "module", "Cannon"), 0);
        now += 240 * 60;
        EXPECT_EQ(Tank(1)["moduleLevels"]["Cannon"].ToInt(), level);
    }
    EXPECT_EQ(Ask("/shop/buyModule", 1, "module", "Cannon"), kInvalid);
}

TEST_F(ShopTest, ARentalEndsAndTakesItsKitOff) {
    EXPECT_EQ(Ask("/shop/installCamouflage", 1, "camouflageId", "1"), kInvalid);
    EXPECT_EQ(Ask("/shop/buyCamouflage", 2, "camouflageId", "1"), kInvalid) << "not his vehicle";
    EXPECT_EQ(Ask("/shop/buyCamouflage", 1, "camouflageId", "3"), kInvalid) << "locked";
    ASSERT_EQ(Ask("/shop/buyCamouflage", 1, "camouflageId", "1"), 0);
    EXPECT_EQ(Ask("/shop/buyCamouflage", 1, "camouflageId", "1"), kInvalid);
    // The second rental starts an hour after the first, so it also ends an hour later.
    now += 3600;
    ASSERT_EQ(Ask("/shop/buyCamouflage", 1, "camouflageId", "2"), 0);
    // Puts the first one back on, so that the rental that ends is the one being worn.
    ASSERT_EQ(Ask("/shop/installCamouflage", 1, "camouflageId", "1"), 0);
    // The two rentals cost 300 of the first 1000; installing is free.
    EXPECT_EQ(Has("Silver"), 700);

    // Exactly 24 hours after the first rental it is gone and taken off, while the second has an
    // hour left.
    now += 23 * 3600;
    EXPECT_EQ(Tank(1)["camouflageId"].ToInt(), 0);
    ASSERT_EQ(Tank(1)["ownedCamouflages"].Size(), 1u);
    EXPECT_EQ(Tank(1)["ownedCamouflages"][0]["id"].ToInt(), 2);
}

}  // namespace
