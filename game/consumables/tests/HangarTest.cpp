// The catalogue, the slots and the shop's cards, in the real hangar.
#include <gtest/gtest.h>

#include "game/app/Dispatcher.h"
#include "game/hangar/consumables/ConsumableInfoViewModel.h"
#include "game/hangar/consumables/ConsumableInventoryPanelController.h"
#include "game/hangar/consumables/ConsumableKitOfferItem.h"
#include "game/hangar/consumables/ConsumableKitsInfoViewModel.h"
#include "game/hangar/consumables/ConsumableKitsViewModel.h"
#include "game/hangar/consumables/ConsumablesInventoryPanel.h"
#include "game/hangar/consumables/ConsumablesViewModel.h"
#include "game/hangar/consumables/HangarConsumableItem.h"
#include "game/model/IProfile.h"
#include "game/playtest/Playtest.h"
#include "game/ports/IConsumablesModel.h"

using namespace engine;

namespace {

// The game isn't started by the fixture. Each test first sets its data and profile through
// test.Run, gives the start command, and only then asks the host for services.
struct Consumables : testing::Test {
    using Ids = std::vector<int>;
    using State = ConsumableInfoViewModel::InfoState;

    template <class T>
    T& Get() {
        return test.Host().Get<T>();
    }
    Ids Slots() { return Get<ConsumableInventoryPanelModel>().ItemsIds(); }
    // The index is a position among the cards shown, not a consumable's id. A wrong index or
    // another type of card throws, which fails the test.
    ConsumableInfoViewModel& Card(std::size_t index) {
        return dynamic_cast<ConsumableInfoViewModel&>(
            *Get<ConsumablesViewModel>().InfoViewModels().at(index));
    }

    // More of 6 than a battle takes, a single 2, and two each of 4, 5 and 77.
    static constexpr const char* kStock =
        R"(player Consumables {"6": {"id": 6, "count": 7, "deathTime": 2000000000}, )"
        R"("2": {"id": 2, "count": 1, "deathTime": 2000000000}, "4": {"id": 4, "count": 2, "deathTime": 2000000000}, )"
        R"("5": {"id": 5, "count": 2, "deathTime": 2000000000}, "77": {"id": 77, "count": 2, "deathTime": 2000000000}})";
    playtest::Playtest test;
};

TEST_F(Consumables, RecordsTakeDefaultsAndABadOneIsLeftOutAlone) {
    // Only two of the four records survive: 2 has no item, and the second 1 repeats an id, so the
    // first one keeps its name. The last record fills in nearly everything, to show which values
    // are changed on reading.
    test.Run(
        R"(data options/consumables TanksData/consumables [)"
        R"({"id": 1, "name": "Bare", "effects": [], "item": {"radius": 4}}, {"id": 2, "effects": []}, )"
        R"({"id": 1, "effects": [], "item": {}}, )"
        R"({"id": 33, "name": "Full", "target": "enemy", "firstDelay": 2.5, "duration": 15, "prefabName": "missile", "isHidden": true, )"
        R"("effects": [{"parameter": "Armor"}, {"parameter": "Speed", "modifier": "Product", "value": 1.25, "duration": 1}], "item": {"enabled": true}}])");
    // The allow command lets the expected complaints about the bad records through.
    test.Run(
        "data options/prizes DailyBattleBonus/days []\ndata options/prizes WheelOfFortune/sectors []\n"
        "data options/consumables TanksData/kits [{\"id\": 1}]\nallow \"left out of the catalogue\"\nstart");
    const IConsumablesModel& catalogue = Get<IConsumablesModel>();
    ASSERT_EQ(catalogue.InfoModels().Size(), 2u);
    EXPECT_EQ(catalogue.GetInfo(1)->Name(), "Bare");
    EXPECT_EQ(catalogue.GetInfo(1)->Item().Radius(), 0) << "its item is not enabled";

    const IConsumableInfoModel& full = *catalogue.GetInfo(33);
    EXPECT_EQ(full.TargetType(), ConsumableTargetType::Enemy);
    // The delay of 2.5 is cut to a whole number.
    EXPECT_EQ(full.FirstDelay(), 2);
    // An enabled item without a radius reads -1, while one that isn't enabled reads 0 even if a
    // radius is given, as record 1 shows.
    EXPECT_EQ(full.Item().Radius(), -1);
    EXPECT_EQ(full.SuperWeaponType(), SuperWeaponType::None);
    EXPECT_FALSE(full.IsHealthKit());
    // The effect asks for a duration of 1, but the 15 of its consumable wins.
    EXPECT_EQ(full.Effects().at(1).Duration(), 15);
    // A product is shown as its change from 1, so 1.25 becomes +25%. The armour effect has no
    // value and shows +0%.
    EXPECT_EQ(full.LocalizedBonus(), "Armour: +0%\nSpeed: +25%");
    EXPECT_EQ(full.LocalizedDescription(), "Full") << "it has no text";
    EXPECT_EQ(Get<ConsumablesViewModel>().InfoViewModels().size(), 1u) << "it is hidden";
}

TEST_F(Consumables, SavedSlotsAreCleanedAndToppedUpAndToggle) {
    test.Run(kStock);
    // The first 6 keeps its place in the middle. The two slots freed around it are filled from the
    // stock with 2 and 4.
    test.Run(
        "player ConsumableInventoryPanelItems [9, 6, 6, 5]\n"
        R"(player CompletedTutorials {"battleTutorial": true, "enterNickName": true, "vehicleUpgrade": true, "buyCamouflage": true, "goToBattle": true})"
        "\nstart");
    EXPECT_EQ(Slots(), (Ids{2, 6, 4})) << "9 is not owned, 6 stands twice, and there is no fourth slot";

    auto& slots = Get<IConsumableInventoryPanelController>();
    // In turn: 5 finds no empty slot; 2 is taken out; 9 isn't owned; -1 is no consumable, though
    // an empty slot holds that value; 4 is taken out; and 5 now goes into the first empty slot.
    const std::pair<int, Ids> toggles[] = {{5, {2, 6, 4}},   {2, {-1, 6, 4}},  {9, {-1, 6, 4}},
                                           {-1, {-1, 6, 4}}, {4, {-1, 6, -1}}, {5, {5, 6, -1}}};
    for (const auto& [id, expected] : toggles) {
        slots.Toggle(id);
        EXPECT_EQ(Slots(), expected) << id;
    }
    const OrderedMap<int, int> inventory = slots.GetBattleInventoryDic();
    EXPECT_EQ(inventory.Size(), 2u);
    EXPECT_EQ(inventory.At(6), 3) << "of 7";

    test.Run("wait 0.1\nexpect number:Loadout/Slot_1/Count = 3");
    // Each event states the wanted result. 6 is already in, so nothing changes, while 5 is in and
    // gets taken out.
    Dispatcher::Send(EventId::ChangeConsumableInventoryState, ConsumableSlotEvent{6, true, -1});
    Dispatcher::Send(EventId::ChangeConsumableInventoryState, ConsumableSlotEvent{5, false, 0});
    EXPECT_EQ(Slots(), (Ids{-1, 6, -1}));
}

TEST_F(Consumables, APrizeIsReadyForTheNextBattle) {
    // With a weight for one sector only, the spin has a single possible outcome.
    test.Run("data economy wheel/weights {\"1\": 1}\nstart");
    ASSERT_EQ(Slots(), (Ids{1, -1, -1}));
    // Takes out the 1 that the start put in. The prize then lands in the empty first slot, and 1
    // must not return to either of the others.
    Get<IConsumableInventoryPanelController>().Toggle(1);
    test.Run("tap Offers/Wheel\ntap Spin\nwait Take\ntap Take\nwait no Take");
    EXPECT_EQ(Slots(), (Ids{4, -1, -1})) << "what he has taken out stays out";
}

TEST_F(Consumables, ACardFollowsItsPurchaseAndNothingElseIsPaidMeanwhile) {
    test.Run("data economy store/isOpen true\nplayer Silver 400\nplayer Gold 40\nstart");
    ConsumableInfoViewModel &nitro = Card(3), &vipOnly = Card(9);
    vipOnly.Buy();
    test.Run("wait message = @allOnlyForVip\ntap @btnNo");
    EXPECT_EQ(nitro.Count(), "");

    // Only the first of these three purchases may be paid. It costs 400 - 220 = 180 silver; the
    // repeat and the kit are ignored while it is under way.
    nitro.Buy();
    nitro.Buy();
    dynamic_cast<ConsumableKitsInfoViewModel&>(
        *Get<ConsumableKitsViewModel>().ConsumableKitsInfoViewModels().at(1))
        .BuyKit();
    EXPECT_EQ(nitro.State(), State::Inactive);
    EXPECT_EQ(vipOnly.State(), State::Normal);
    // The extra wait gives a second payment time to show up before both balances are checked
    // again.
    test.Run("wait silver = 220\nwait 1\nexpect silver = 220\nexpect gold = 40");
    EXPECT_EQ(nitro.State(), State::Selected);
    EXPECT_EQ(nitro.Count(), "3");

    // Without silver the purchase is refused. The card must leave its waiting state all the same
    // and keep the count of 3.
    test.Run("grant Silver 0\nallow \"buyConsumable\"");
    nitro.Buy();
    EXPECT_TRUE(test.Host().RunUntil([&] { return nitro.State() == State::Selected; }))
        << "after the refusal";
    EXPECT_EQ(nitro.Count(), "3");
}

TEST_F(Consumables, ASecondPressInTheLoadoutWindowPaysNothing) {
    test.Run(R"(
        data options DiscountOfferItems {"endTime": 2000000000, "KitOffers": [{"id": 2, "discount": 30, "endTime": 2000000000}]}
        player Gold 40
        player Silver 1000
        start
        tap Loadout/Slot_0
        wait window = LoadoutWindow
    )");
    auto* kit = World::Current().Find<ConsumableKitOfferItem>();
    auto* consumable = World::Current().Find<HangarConsumableItem>();
    // The second click and the consumable's click come while the first purchase is under way, so
    // just the kit's 11 gold are paid.
    kit->OnBuyButtonClick();
    kit->OnBuyButtonClick();
    consumable->OnBuyClick();
    test.Run("wait gold = 29\nwait 1\nexpect gold = 29\nexpect silver = 1000");
    // The same click counts once the kit is paid for, and takes 300 silver.
    consumable->OnBuyClick();
    test.Run("wait silver = 700");
}

TEST_F(Consumables, AKitIsSoldAtItsDiscountAndFillsTheSlots) {
    // Only the first offer holds: the one for kit 1 ended long ago, and 44 is not a kit on sale.
    // Their higher discounts of 50 and 90 must not show up as the maximum.
    test.Run(R"(data options DiscountOfferItems {"KitOffers": [{"id": 2, "discount": 30, "endTime": 4e9}, )"
             R"({"id": 1, "discount": 50, "endTime": 1}, {"id": 44, "discount": 90, "endTime": 4e9}]})");
    test.Run("player Gold 12\nstart");
    const auto& kits = Get<ConsumableKitsViewModel>();
    EXPECT_EQ(kits.MaxDiscount(), "30%");
    auto& kit = dynamic_cast<ConsumableKitsInfoViewModel&>(*kits.ConsumableKitsInfoViewModels().at(1));
    EXPECT_EQ(kit.DiscountedPrice(), VQ::Price::Gold(11));
    kit.BuyKit();
    // The discounted price of 11 is taken from 12 gold.
    test.Run("wait gold = 1");
    EXPECT_EQ(Slots(), (Ids{1, 2, 3}));
}

}  // namespace
