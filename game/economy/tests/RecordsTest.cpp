// Prizes, kits and the purchase bonus, as they are read from the server's data.
#include <gmock/gmock.h>

#include "game/economy/bank/Products.h"
#include "game/economy/daily/DailyBonusDataParser.h"
#include "game/economy/kits/BankKitsModel.h"
#include "game/economy/kits/Kits.h"
#include "game/economy/offers/BonusForPurchase.h"
#include "game/economy/rewards/Entity.h"
#include "game/model/tests/shared/ModelTest.h"

using engine::ParseJson;
using testing::ElementsAre;

namespace {

// Reads prizes from JSON through a factory on the fixture's catalogue; a prize that is refused
// throws out of Prize.
struct RecordsTest : ModelTest {
    std::shared_ptr<Entities::IEntity> Prize(std::string_view json) { return prizes.Create(ParseJson(json)); }
    Entities::Entity::Factory prizes{neighbours.catalogue};
};

TEST_F(RecordsTest, APrizeHasItsSpriteAndAmounts) {
    // The "money" part decides what is won: the "price" of 1 silver beside it must not show up in
    // Price().
    const auto gold =
        Prize(R"({"type": "money", "backColor": "red", "price": {"currency": "Silver", "value": 1},
                                "money": {"currency": "Gold", "value": 25}})");
    EXPECT_EQ(gold->Sprite(), (SpriteEntity{AtlasId::Bank, "gold_4"}));
    EXPECT_EQ(gold->Price(), VQ::Price::Gold(25));
    EXPECT_EQ(gold->Text() + " " + gold->VipText(), "25 0");
    EXPECT_EQ(gold->BgType(), BgType::Red);

    // A type may come as a name in capitals or as a number, so "CAM" and 2 must give the same
    // pattern. The ID 7 is padded to the sprite name "07". Doubled braces are literal ones for
    // Format.
    for (const char* type : {"\"CAM\"", "2"}) {
        const auto paint =
            Prize(engine::Format(R"({{"type": {0}, "camouflage": {{"id": "7", "lifetime": 60}}}})", type));
        EXPECT_EQ(paint->Sprite(), (SpriteEntity{AtlasId::PatternIcons, "07"}));
        EXPECT_EQ(paint->LifeTime(), 60);
    }
    EXPECT_EQ(errors, "");
}

TEST_F(RecordsTest, PrizesThatCannotBeShownAreRefused) {
    EXPECT_THROW(Prize(R"({"type": "vip"})"), engine::Error);
    EXPECT_THROW(Prize(R"({"type": "consumable", "consumable": {"id": 9999}})"), engine::Error);
    // An unknown type isn't refused: it becomes a price of zero silver, and the log tells that
    // "money" was missing.
    EXPECT_EQ(Prize(R"({"type": "unknown"})")->Price(), VQ::Price::Silver(0));
    EXPECT_TRUE(WasLogged("No value with key 'money'"));

    const DailyBonusDataParser parser(prizes);
    // No bonus section, no list of days, a day with nothing but its number, and a day whose number
    // is text: the parser must throw for each. The input is printed when a case fails.
    for (const char* options :
         {"{}", R"({"DailyBattleBonus": {}})", R"({"DailyBattleBonus": {"days": [{"day": 1}]}})",
          R"({"DailyBattleBonus": {"days": [{"day": "x", "backColor": "Red"}]}})"})
        EXPECT_THROW(parser.ParseOptionsData(ParseJson(options)), engine::Error) << options;
}

TEST_F(RecordsTest, EachLevelHasItsOwnKindsOfKits) {
    using BankKits::Type;
    const auto entry = ParseJson(R"({"needToShow": true, "itemId": "x", "availableFrom": 1, "availableTo": 2,
        "displayedAmount": 3, "dailyReward": 4, "duration": 5, "content": {"vehicle": 5, "Decal": "8", "Pattern": "x"}})");
    BankKits::Factory factory;
    // Whether the factory makes a kit under each key, first for newbies, then for pros; a key it
    // doesn't serve gives null, not an error.
    const std::tuple<const char*, bool, bool> kinds[] = {
        {"vequor.vip_kit", true, false},          {"vequor.gold_kit", true, true},
        {"vequor.silver_kit", false, true},       {"vequor.vehicle_kit", true, false},
        {"vequor.vehicle_next_kit", false, true}, {"vequor.other", false, false}};
    for (const auto& [key, forNewbies, forPros] : kinds) {
        EXPECT_EQ(factory.Get(Type::Newbie, key, entry) != nullptr, forNewbies) << key;
        EXPECT_EQ(factory.Get(Type::Pro, key, entry) != nullptr, forPros) << key;
    }
    const auto kit = factory.Get(Type::Newbie, "vequor.vehicle_kit", entry);
    const auto& vehicleKit = dynamic_cast<BankKits::VehicleKit&>(*kit);
    EXPECT_EQ(vehicleKit.Find(BankKits::Content::Decal), 8);
    // The key "vehicle" in small letters with a plain number finds nothing, nor does a Pattern
    // that isn't a number, while the text "8" above is read as 8.
    EXPECT_FALSE(vehicleKit.Find(BankKits::Content::Vehicle) || vehicleKit.Find(BankKits::Content::Pattern));
    // An entry that lacks fields such as itemId gives null instead of a kit.
    EXPECT_FALSE(
        factory.Get(Type::Newbie, "vequor.vip_kit", ParseJson(R"({"needToShow": true, "availableTo": 2})")));
}

TEST_F(RecordsTest, OnlyAnotherVehicleKitReplacesTheListOfKits) {
    Bank::BankKitsModel model;
    Bank::BankKitsController controller(model, profile->ServerDataSource());
    // Sends the kits through the profile's server data and joins the item IDs that the model then
    // lists, so "a1" means VIP kit a, then vehicle kit 1.
    const auto listedAfter = [&](std::string_view vip, std::string_view vehicle, bool isShown = true) {
        const auto entry = [&](std::string_view id) {
            return engine::Value::Table(
                {{"needToShow", isShown}, {"itemId", id}, {"availableFrom", 0}, {"availableTo", 9}});
        };
        engine::Value kits = engine::Value::Table({{"vequor.vip_kit", entry(vip)}});
        if (!vehicle.empty()) kits.Set("vequor.vehicle_kit", entry(vehicle));
        profile->ServerDataSource().ProfileServerChangesProcessor().ProcessServerData(
            engine::Value::Table({{"Kits", engine::Value::Table({{"Pro", kits}})}}));
        std::string ids;
        for (const Bank::BankKitModel& kit : model.BankKitModels())
            ids += kit.ItemId;
        return ids;
    };
    // Without a vehicle kit nothing is listed. While the vehicle kit stays 1, a new VIP kit b is
    // ignored; vehicle kit 2 brings in both, and kits that aren't to be shown empty the list.
    EXPECT_EQ(listedAfter("a", ""), "");
    EXPECT_EQ(listedAfter("a", "1"), "a1");
    EXPECT_EQ(listedAfter("b", "1"), "a1");
    EXPECT_EQ(listedAfter("b", "2"), "b2");
    EXPECT_EQ(listedAfter("b", "2", false), "");
    // The profile belongs to the fixture and outlives the controller, so the controller is
    // disposed before it goes out of scope.
    controller.Dispose();
}

TEST_F(RecordsTest, TheBonusNamesTheFirstOfItsCheapestProducts) {
    BankData bank;
    for (const auto& [id, cost] : {std::pair{"dear", 9.0}, {"a", 2.0}, {"c", 2.0}})
        bank.productCatalog.Set(
            id, std::make_shared<VequorProduct>(VequorProduct{.ID = id, .CostForPlayer = cost}));
    BonusForPurchaseModel model(neighbours.bank);
    model.Initialize();
    BonusForPurchaseOptions bonus;
    // Two products tie at 2.0, so the order of this list decides and "a" comes before "c"; "b"
    // isn't in the bank.
    bonus.ItemsToPurchase = {"dear", "a", "b", "c"};
    model.InitializeParameters(bonus);
    // The bank has no products yet, so none can be the cheapest.
    EXPECT_EQ(model.MinPurchaseCostItem(), "");

    neighbours.bank.InitializeParameters(bank);  // after the bonus
    Pass(0.1);
    EXPECT_EQ(model.MinPurchaseCostItem(), "a");
    EXPECT_TRUE(WasLogged("Item b doesn't exist"));
}

TEST(Products, WithoutAPictureOfTheirOwnGetOneThatExists) {
    const VequorProduct pack{.ID = "x", .Price = VQ::Price::Silver(1)};
    // The index is held between 0 and 5: -1 gives silver_0 and 9 gives silver_5. The extra
    // parentheses keep the commas from splitting the macro's arguments.
    EXPECT_THAT((std::vector{Bank::PackSpriteName(pack, -1), Bank::PackSpriteName(pack, 3),
                             Bank::PackSpriteName(pack, 9)}),
                ElementsAre("silver_0", "silver_3", "silver_5"));
}

}  // namespace
