// The economy's windows in the real game, against the real game server.
#include <gmock/gmock.h>

#include "engine/content/Content.h"
#include "engine/services/Container.h"
#include "game/economy/RefillGasTank.h"
#include "game/economy/bank/BankCells.h"
#include "game/economy/bank/BankModel.h"
#include "game/economy/bank/BankViewModel.h"
#include "game/economy/daily/DailyBonusCalendarViewModel.h"
#include "game/economy/kits/KitsBankTab.h"
#include "game/economy/vip/VipStoreViewModel.h"
#include "game/economy/wheel/FortunePage.h"
#include "game/economy/wheel/FortuneWheelController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/playtest/Playtest.h"
#include "game/ui/windows/UIFrame.h"

using engine::Format;
using testing::ElementsAre;

namespace {

// Each test gets a new fixture and with it a new Playtest, whose scripts set up data, drive the
// interface and check what it shows. The store is opened here for every test, before its own
// script runs.
struct EconomyTest : testing::Test {
    EconomyTest() { test.Run("data economy store/isOpen true"); }
    template <class T>
    T& Get() {
        // The services are reached through the UIFrame of the current world, so call this after
        // `start`.
        return engine::World::Current().Find<UIFrame>()->Services().Get<T>();
    }
    // A time that many seconds from now, by the game's corrected clock and not the device's.
    static std::int64_t In(int seconds) {
        return static_cast<std::int64_t>(GameData::CorrectedCurrentTimeStamp()) + seconds;
    }
    /// As if a response had brought them.
    void Receive(std::string_view changes) {
        Get<IProfile>().ApplyProfileChanges(engine::ParseJson(changes));
        // Gives the interface half a second to react before the test looks at it.
        test.Run("wait 0.5");
    }
    playtest::Playtest test;
};

// Plays all three attempts and compares the sector under the pointer with the one the server
// chose, both when the wheel runs out by itself and when a second tap stops it.
TEST_F(EconomyTest, TheWheelComesToRestOnTheServersSector) {
    test.Run("data economy wheel/waitSeconds 0\nstart\ntap Offers/Wheel");
    const FortunePage& page = *engine::World::Current().FindAll<FortunePage>(true).at(0);
    int attempt = 0;
    for (const char* script :
         {"tap Spin", "tap Spin\nwait 0.5\ntap Spin", "tap Spin"}) {  // the second one is stopped
        // Counted up before use, so the rounds expect "1 / 3", "2 / 3" and "3 / 3".
        test.Run(Format("expect \"{0} / 3\"", ++attempt));
        test.Run(script);
        test.Run("wait Take");
        EXPECT_EQ(std::to_string(page.SectorUnderPointer()), test.Evaluate("server:WheelOfFortune/sector"));
        test.Run("tap Take\nwait no Take");
    }
    test.Run("expect text:Lock/Text = @lblFortunePageAllAttemptsUsed");
}

// All the weight is on sector 4, so the prize is known: 1200 silver, which brings the player to
// 2200. The game is killed before the prize is taken and must offer it again after the start. The
// 400 skipped seconds exceed the wait of 200, yet the lock is still there, because time outside
// the game does not count. The limit of 250 leaves 50 seconds to spare.
TEST_F(EconomyTest, APrizeWaitsThroughACrashAndTheNextSpinNeedsTimeInTheGame) {
    test.Run(R"(
        data economy wheel {"waitSeconds": 200, "weights": {"4": 1}}
        start
        tap Offers/Wheel
        tap Spin
        wait Take
        kill
        skip 400 seconds
        start
        tap Offers/Wheel
        wait number:Award/Amount = 1200
        tap Take
        wait silver = 2200
        expect Lock
        wait Spin within 250
    )");
}

// Without weights the roll is refused. After six seconds there must be no prize to take, and the
// button must offer a spin again.
TEST_F(EconomyTest, ARefusedSpinStopsTheWheelWithoutAPrize) {
    test.Run(R"(
        data economy wheel/weights {}
        allow "/gamble/wheel/roll"
        start
        tap Offers/Wheel
        tap Spin
        wait 6
        expect no Take
        expect text:Spin/Text = @lblRotate
        tap @btnOk
        tap Close
    )");
}

// The calendar has seven days. Day 3 with two missed gives two past days, today, two future days
// and two missed ones: 2 + 1 + 2 + 2 = 7. With one missed day, a future day takes the freed place.
TEST_F(EconomyTest, TheCalendarShowsMissedDaysAsItsLastOnes) {
    using enum DailyBonus::State;
    const auto states = [&] {
        std::vector<DailyBonus::State> all;
        for (const auto& day : Get<DailyBonusCalendarViewModel>().DailyBonusItems())
            all.push_back(day->State());
        return all;
    };
    test.Run("start");
    Receive(R"({"DailyBattleBonus": {"day": 3, "missed": 2, "isAvailable": false}})");
    EXPECT_THAT(states(), ElementsAre(Past, Past, Today, Future, Future, Missed, Missed));
    // A bonus that is not available must not open its window; the next response makes it
    // available, and then the window comes.
    test.Run("expect window = MainMenu");

    Receive(R"({"DailyBattleBonus": {"day": 3, "missed": 1, "isAvailable": true}})");
    EXPECT_THAT(states(), ElementsAre(Past, Past, Available, Future, Future, Future, Missed));
    // The server knows of no prize, so none is shown.
    test.Run(
        "allow \"getDailyBattleBonus\"\nwait window = DailyBonusWindow\ntap Take\nwait 2\nexpect no Done");
}

TEST_F(EconomyTest, AFlashSaleIsShownOnceAndClosesWhenItEnds) {
    test.Run("start\nexpect no FlashSale");
    // Doubled braces stand for literal ones in the format, so {0} alone is replaced.
    const auto sale = [](std::int64_t end) {
        return Format(R"({{"FlashSale": {{"id": "vequor.silver_2", "lifetimeEnd": {0}}}}})", end);
    };
    const std::string first = sale(In(5));
    Receive(first);
    test.Run("wait window = FlashSaleWindow\ntap Close\nwait window = MainMenu");
    // The same sale with the same end arrives again, and the window must not reopen.
    Receive(first);
    test.Run("expect window = MainMenu");

    Receive(sale(In(12)));  // extended: the first end passes unnoticed
    // Seven seconds go past the first end, at 5, but not past the new one, at 12. The window must
    // therefore still be open, and then close within the next 8.
    test.Run("wait 7\nexpect window = FlashSaleWindow\nwait window = MainMenu within 8\nwait no FlashSale");
}

// Follows the store's items through a sale and past its end. The pack grows from 250 to 300 gold,
// the 30 VIP days get 7 more, and the renewal turns 7 days into 864000 / 86400 = 10. The VIP time
// lasts beyond the sale, so the renewal outlives it.
TEST_F(EconomyTest, OffersChangePacksAndVipTimesUntilTheyEnd) {
    test.Run(R"(
        player VipExpiration 2100000000
        data options VIPRenewal {"items": {"vequor.vip_7": 864000}}
        data options DiscountOfferItems {"endTime": 2000000000, "VIPOffers": [{"id": "vequor.vip_30", "durationDiff": 7}]}
        data options DiscountOfferItems/BankOffers [{"id": "vequor.gold_4", "price": {"currency": "Gold", "value": 300}}]
        start
    )");
    // Moves the clock to 150 seconds before the end of the sale. If it is 1700000000 now, the skip
    // is 299999850 seconds and leads to 1999999850.
    test.Run(Format("skip {0} seconds\nrestart\nexpect Offers/Sale", 2000000000 - In(150)));
    auto& bank = Get<BankViewModel>();
    auto& vip = Get<VipStoreViewModel>();
    // No store window is opened here, so the test fills both models itself.
    bank.InitializeStoresItems();
    vip.UpdateVipStoreItems();
    const auto durations = [&] {
        std::vector<std::string> all;
        for (const auto& item : vip.VipStoreItems())
            all.push_back(item->OldVipDurationString() + ">" + item->ExpirationTimeString());
        return all;
    };
    // Held across the end of the sale: the checks below need this very item to change, not a new
    // one in its place.
    const auto pack = bank.GoldStoreItems()[1];
    EXPECT_EQ(pack->CurrentCurrencyAmount().Value, 300);
    EXPECT_EQ(pack->OldCurrencyAmount().Value, 250);
    EXPECT_EQ(pack->SaleStickerText(), "50 free");
    EXPECT_EQ(bank.GoldStoreItems()[0]->SaleStickerText(), "")
        << "a sale hides the ordinary stickers of its currency";
    EXPECT_NE(bank.SilverStoreItems()[0]->SaleStickerText(), "");
    EXPECT_THAT(durations(), ElementsAre(">90 days", "30 days>37 days", "7 days>10 days"));

    // 150 seconds are left, so 200 are enough; the two extra ones let the items follow.
    test.Run("wait no Offers/Sale within 200\nwait 2");
    EXPECT_EQ(pack->CurrentCurrencyAmount().Value, 250);
    EXPECT_FALSE(pack->HasOldCurrencyAmount());
    EXPECT_THAT(durations(), ElementsAre(">90 days", ">30 days", "7 days>10 days"));

    // Reaching the VIP limit takes away the renewal's extra days as well.
    Get<Bank::BankProfileDataModel>().SetLimitsReached({.vip = true});
    vip.UpdateVipStoreItems();
    EXPECT_THAT(durations(), ElementsAre(">90 days", ">30 days", ">7 days"));
}

// Covers cells that are filled through Initialize instead of a view model, next to the open offers
// page. Both have to drop the sale's values by themselves: 300 gold goes back to 250, and 37 days
// to 30.
TEST_F(EconomyTest, UnboundCellsAndTheOpenOffersPageNoticeTheEndOfTheSale) {
    test.Run(R"(
        data options DiscountOfferItems {"endTime": 2000000000, "VIPOffers": [{"id": "vequor.vip_30", "durationDiff": 7}]}
        data options DiscountOfferItems/BankOffers [{"id": "vequor.gold_4", "price": {"currency": "Gold", "value": 300}}]
        start
    )");
    test.Run(Format("skip {0} seconds\nrestart\ntap Offers/Sale\nwait VipCard", 2000000000 - In(150)));
    engine::SceneObject& window = Get<UIFrame>().CurrentWindow()->GetObject();
    // The cells become children of the current window, so the scripts can find them by name while
    // it is open.
    const auto create = [&](std::string_view name) -> engine::SceneObject& {
        return Get<UIFrame>().Services().Create(*engine::Content::Current().Resource<engine::Template>(name),
                                                &window);
    };
    const IBankModel& bank = Get<IBankModel>();
    create("Economy/CurrencyItem")
        .Get<CurrencyItem>()
        ->Initialize(bank.FindProduct("vequor.gold_4"), bank.BankOffers().At("vequor.gold_4"), 0);
    create("Economy/VIPItem").Get<VIPItem>()->Initialize(bank.FindProduct("vequor.vip_30"));
    test.Run(R"(
        expect number:CurrencyItem/Price/Amount = 300
        expect number:CurrencyItem/OldPrice/Amount = 250
        expect number:VIPItem/Duration = 37
        wait no VipCard within 200
        wait 2
        expect number:CurrencyItem/Price/Amount = 250
        expect no CurrencyItem/Sticker
        expect number:VIPItem/Duration = 30
        expect no VIPItem/Old
        tap Close
        wait window = MainMenu
    )");
}

// The grants give a VIP a full tank of 12. When the VIP time ends after 150 seconds, both the
// capacity and the fuel must fall to 10, without a restart.
TEST_F(EconomyTest, VipExpiryInTheHangarReducesTheFuelCapacity) {
    test.Run("start");
    test.Run(Format("grant VipExpiration {0}\ngrant MaxFuel 12\ngrant Fuel 12\nrestart", In(150)));
    const IProfile& profile = Get<IProfile>();
    test.Run("expect scene = scnh_vl2_premium\nexpect fuel = 12\nwait fuel = 10 within 200");
    EXPECT_FALSE(profile.IsPlayerVIP());
    EXPECT_EQ(profile.MaxFuel(), 10);
}

// The counterpart of the test above: with tank 6 owned as well, the capacity of 12 must not depend
// on VIP.
TEST_F(EconomyTest, WhoOwnsTheTankWithMoreFuelKeepsItWhenVipEnds) {
    test.Run("player Tanks [1, 6]\nplayer Fuel 12\nstart");
    test.Run(Format("grant VipExpiration {0}\nrestart", In(60)));
    const IProfile& profile = Get<IProfile>();
    // Makes sure that the loop below runs at all.
    EXPECT_TRUE(profile.IsPlayerVIP());
    // Checks the fuel about once a second up to the expiry, so that a passing drop would be
    // noticed too.
    while (profile.IsPlayerVIP())
        test.Run("expect fuel = 12\nwait 1");
    test.Run("expect fuel = 12\ntap Chat\nwait 5\nexpect fuel = 12\nexpect server:MaxFuel = 12");
    EXPECT_EQ(Get<IProfile>().MaxFuel(), 12);
}

// A quarter of a unit is too little for a battle, so the button leads to the fuel window. Filling
// fails with 2 gold; 3 more make 5, which is exactly the price, as no gold remains.
TEST_F(EconomyTest, NoFuelLeadsToTheFuelWindow) {
    test.Run(R"(
        player Fuel 0.25
        player Gold 2
        start
        tap Battle
        wait window = FuelWindow
        expect text:Timer != "-"
        tap Fill
        wait message = @lblNotEnoughFunds
        expect fuel < 1
        grant Gold 3
        restart
        tap Battle
        wait window = FuelWindow
        tap Fill
        wait fuel = 10
        expect gold = 0
    )");
    // 125 seconds are 2 * 60 + 5. Minutes are not carried into hours, so 3600 gives "60:00".
    EXPECT_EQ(RefillGasTank::GetTimeFormatedString(125), "2:05");
    EXPECT_EQ(RefillGasTank::GetTimeFormatedString(3600), "60:00");
}

// The first kit's content is replaced by a camouflage alone, so its page must hide the vehicle and
// the decal. The second kit then has to show both, which proves that the page does not keep the
// first one's state.
TEST_F(EconomyTest, AKitPageShowsOnlyThePartsOfItsKit) {
    test.Run(R"(
        level 6
        data economy kits/isEnabled true
        data economy kits/Pro/vequor.vehicle_next_kit/content {"Pattern": 7}
        start
        tap Offers/Kits
        tap VehicleKitEntry#1
        expect text:Panel/Title = @vequor.vehicle_next_kit
        expect Items/Camouflage
        expect no Items/Vehicle
        expect no Items/Decal
        tap Close
        tap VehicleKitEntry#2
        expect text:Panel/Title = @vequor.vehicle_after_next_kit
        expect text:Items/Vehicle/Caption = "Cobra"
        expect Items/Decal
    )");
}

// The kits last one hour, 3600 seconds. Skipping 3450 leaves 150, within the 200 allowed for all
// three entries to disappear. After a restart the button that leads to them must be gone too.
TEST_F(EconomyTest, KitsLeaveTheListWhenTheirTimeIsUp) {
    test.Run(R"(
        data economy kits/isEnabled true
        data economy kits/hours 1
        start
        skip 3450 seconds
        restart
        tap Offers/Kits
        expect count:*KitEntry = 3
        wait count:*KitEntry = 0 within 200
        restart
        expect no Offers/Kits
    )");
}

}  // namespace
