// The shops of the real game, against the real game server.
#include <cmath>
#include <gmock/gmock.h>

#include "engine/base/DateTime.h"
#include "game/hangar/shops/BodyKitShop.h"
#include "game/hangar/shops/VehicleShop.h"
#include "game/hangar/stage/HangarVehicle.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/playtest/Playtest.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/bodykits/BodykitController.h"
#include "game/vehicle/bodykits/ProjectedSticker.h"

namespace {

struct ShopsTest : testing::Test {
    // Gives -1 when no vehicle or more than one is on the stage, so a slot left on by mistake
    // fails the comparison.
    int VehicleOnStage() {
        const auto shown = engine::World::Current().FindAll<HangarVehicle>();
        return shown.size() == 1 ? shown[0]->VehicleId() : -1;
    }
    playtest::Playtest test;
};

TEST_F(ShopsTest, BrowsingPreviewsAVehicleAndClosingBringsTheInstalledOneBack) {
    test.Run("start\ntap Vehicles\nexpect Installed\ntap btnVehicle_03\nwait Inaccessible");
    EXPECT_EQ(VehicleOnStage(), 3);
    // Left steps from vehicle 3 to its neighbour 2, which is previewed like a tapped one.
    test.Run("press Left\nwait 1");
    EXPECT_EQ(VehicleOnStage(), 2);
    test.Run("press Escape\nwait window = MainMenu");
    EXPECT_EQ(VehicleOnStage(), 1);
    test.Run("tap Vehicles\nwait Installed");
}

// The way back matters as much as the way there: closing the bank must return to the shop, with
// the 1000 silver untouched.
TEST_F(ShopsTest, TooLittleMoneyLeadsToTheBankAtThatCurrencyAndBackToTheShop) {
    test.Run(R"(
        level 2
        data economy store/isOpen true
        start
        tap Vehicles
        tap btnVehicle_02
        tap Act
        wait message = @lblNotEnoughFunds
        press Return
        wait window = BankWindow
        expect SilverPage/Packs
        expect no GoldPage/Packs
        tap Close
        wait window = VehicleShopWindow
        expect silver = 1000
    )");
}

// Entry 4 of the tank data is vehicle 5, as entries count from 0. The first attempt must leave the
// server's 20000 silver alone; with VIP status the purchase costs 14000 and leaves 6000. The
// armour difference disappears once the vehicle is installed, as there is nothing left to compare.
TEST_F(ShopsTest, AVipVehicleIgnoresTheLevelButAsksForVipStatus) {
    test.Run(R"(
        player Silver 20000
        data tanks 4/vip 1
        data tanks 4/price/value 14000
        start
        tap Vehicles
        tap btnVehicle_05
        tap Act
        wait message = @allOnlyForVip
        press Return
        wait window = VipWindow
        expect server:Silver = 20000

        grant VipExpiration 2100000000
        restart
        tap Vehicles
        tap btnVehicle_05
        wait Buy
        expect ParameterBars/Armor/Delta
        tap Act
        wait Installed
        expect silver = 6000
        wait no ParameterBars/Armor/Delta
    )");
}

TEST_F(ShopsTest, AHiddenVehicleIsListedOnlyForItsOwner) {
    test.Run("data tanks 10/hidden 1\nstart\ntap Vehicles");
    // For a player who does not own vehicle 15 the list has no cell at all, rather than a locked
    // one.
    EXPECT_EQ(VehicleShop::Instance->FindCell(15), nullptr);
    test.Run("player Tanks [1, 15]\nas owner\nstart\ntap Vehicles\ntap btnVehicle_15\nwait Install");
}

// Both clicks are fired directly, with no game step between them, so the second arrives before the
// purchase can complete. One payment of 250 leaves 750 of 1000 silver; two would leave 500.
TEST_F(ShopsTest, ADoubleClickPaysOnce) {
    test.Run("data paints patterns/0/pricesToGroups/0/value 250\nstart\ntap Camouflage\nwait Rent");
    const auto buttons = engine::World::Current().FindAll<engine::Button>();
    const auto act =
        std::ranges::find_if(buttons, [](auto* button) { return button->GetObject().Name() == "Act"; });
    // Guards the dereferences below, which would be invalid if no button is named Act.
    ASSERT_NE(act, buttons.end());
    (*act)->onClick();
    (*act)->onClick();
    test.Run("wait Renting\nwait 2\nexpect server:Silver = 750");
}

// The silver is taken away only after the start, so the purchase itself has to fail. The decal
// must not be on the vehicle afterwards, and a second try with 150 silver succeeds and uses up all
// of it.
TEST_F(ShopsTest, AFailedPurchaseIsReportedAndCanBeRepeated) {
    test.Run(R"(
        start
        tap Decals
        grant Silver 0
        allow "/shop/buyDecal"
        tap Act
        wait message != ""
        press Return
        expect server:Tanks/1/decalId != 1
        grant Silver 150
        restart
        tap Decals
        tap Act
        wait Renting
        expect silver = 0
    )");
}

// The balance is remembered after the first purchase. The refused second one must not change it,
// and neither must the delivery, which also leaves the gold at 25 because it came by waiting.
TEST_F(ShopsTest, AModuleArrivesByWaitingAndBlocksOthersUntilThen) {
    test.Run(R"(
        start
        tap Modules
        tap Buy
        wait Deliver
        expect number:List/Cannon/Level = 0
        remember paid silver
        tap List/Tracks
        tap Buy
        wait message = @WaitForModule
        press Return
        wait number:List/Cannon/Level = 1 within 90
        expect silver = $paid
        expect gold = 25
    )");
}

// 86250 seconds is 150 short of a full day, so the rental is still running after the restart and
// ends within the 200 seconds of waiting.
TEST_F(ShopsTest, ARentalThatEndsInTheHangarComesOff) {
    test.Run(R"(
        start
        tap Camouflage
        tap Act
        wait Renting
        skip 86250 seconds
        restart
        tap Camouflage
        expect Renting
        expect btnBodykit_1/Owned
        wait Rent within 200
        expect no btnBodykit_1/Owned
    )");
    // 0 stands for no camouflage, so the paint has left the vehicle as well as the list.
    EXPECT_EQ(PatternShop::Instance->InstalledBodykitId(), 0);
}

TEST_F(ShopsTest, ASaleThatEndsTakesItsMarksAlong) {
    const engine::DateTime now(2032, 5, 5, 12, 0, 0, engine::DateTime::Kind::Utc);
    // The date is fixed before the start so that the sale's end can be written into the data as a
    // timestamp 60 seconds ahead; the wait of 90 then spans it.
    test.GetServers().SetDate(now);
    const std::string end = std::to_string(std::llround(now.ToUnix()) + 60);
    test.Run(R"(data options DiscountOfferItems {"endTime": )" + end +
             R"(, "PatternOffers": [{"id": 1, "discount": 50, "endTime": )" + end + R"(}]}
        start
        tap Camouflage
        wait RentSale
        expect btnBodykit_1/Sale
        wait Rent within 90
        expect no RentSale
        expect no btnBodykit_1/Sale
    )");
}

// On a base of 400, 7 % adds 28 and 2 % adds 8, which gives the 436 on the shop's bar. Without
// bots, the one vehicle controller found in battle is the player's own.
TEST_F(ShopsTest, TheArmourThatTheShopsShowIsTheArmourInBattle) {
    test.Run(R"(
        include parts/no-bots
        start
        tap Modules
        tap List/Armor
        tap Buy
        tap Deliver
        wait Buy
        tap Back
        tap Camouflage
        tap Act
        wait Renting
        wait 1
    )");
    const std::string shown = test.Evaluate("number:ParameterBars/Armor/Value");
    EXPECT_EQ(shown, "436");  // 400, with 7 % from the module and 2 % from the camouflage
    test.Run("tap Back\ninclude parts/enter-battle");
    EXPECT_EQ(std::to_string(engine::World::Current().Find<VehicleController>()->MaxArmor()), shown);
}

// Two players take part: the host enters the battle unpainted, and the painter joins after renting
// a camouflage and a decal. The check runs in the host's game, so the paint has to have travelled
// there.
TEST_F(ShopsTest, OtherPlayersSeeThePaintInBattle) {
    test.Run(R"(
        include parts/no-bots
        start
        include parts/enter-battle
        as painter
        start
        tap Camouflage
        tap btnBodykit_2
        tap Act
        wait Renting
        tap Back
        tap Decals
        tap Act
        wait Renting
        tap Back
        include parts/enter-battle
        as host
        wait players = 2
        wait 5
    )");
    std::vector<std::string> worn;
    for (const BodykitController* vehicle : engine::World::Current().FindAll<BodykitController>()) {
        const bool hasSticker = vehicle->GetObject().GetInChildren<ProjectedSticker>() != nullptr;
        worn.push_back(engine::Format("camouflage {0}, {1}", vehicle->CurrentCamoId(),
                                      hasSticker ? "stickers" : "bare"));
    }
    // The host's own vehicle is the bare one. The order in which the vehicles are found does not
    // matter.
    EXPECT_THAT(worn, testing::UnorderedElementsAre("camouflage 0, bare", "camouflage 2, stickers"));
}

}  // namespace
