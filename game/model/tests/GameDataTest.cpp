/*
 * Checks what game data makes of the server's options, the player's profile and the clock. A
 * typical test parses the shared catalogue, changes a part of it through With, hands it to
 * LoadOptions and then reads the static fields of GameData. Those fields belong to no one object,
 * so a test loads or sets what it is about to check. What the model sends outwards is seen through
 * the world's neighbours, its log and the events it has heard. Time moves only when a test steps
 * the world.
 */
#include "game/model/catalogue/BodykitData.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/model/catalogue/ModuleData.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/model/tests/shared/ModelTest.h"

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Keeps the order in which the records are iterated, so ElementsAre on the result checks the
// sorting as well as the content.
template <class Sorted>
std::vector<int> Ids(const Sorted& records) {
    std::vector<int> ids;
    for (const auto& record : records)
        ids.push_back(record->Id());
    return ids;
}

/// Reads the options, and does what some features do meanwhile.
struct Feature {
    // The name goes into the shared text before anything else happens, so even a feature that
    // throws leaves its mark. A "?" after a name would mean that the feature was given something
    // other than the whole options.
    void Read(Value& options) {
        heard += name + (options.Has("GameData") ? " " : "? ");
        // Here and in the next two lines the list of subscribers changes while the channel is
        // still going through it.
        if (name == "guest") channel.Unsubscribe({this, &Feature::Read});
        if (name == "parent") channel.Subscribe({other, &Feature::Read});
        if (name == "rival") channel.Unsubscribe({other, &Feature::Read});
        if (name == "broken") throw Error("broken feature");
    }
    std::string name;
    IServerDataProcessor& channel;
    std::string& heard;
    // Whom the parent subscribes and the rival unsubscribes; the others leave it null and never
    // use it.
    Feature* other = nullptr;
};

}  // namespace

class GameDataTest : public ModelTest {};

// A platform build counts as a game, but the bare platform flag does not. Velloa2Xiaomi without
// its flag is Velloa2, and asking for the Amazon platform swaps one flag for the other instead of
// adding to it.
TEST_F(GameDataTest, DistinguishesTitles) {
    EXPECT_TRUE(GameData::IsGame(Game::Tanks) && GameData::IsGame(Game::Velloa2Amazon) &&
                GameData::IsGame(Game::All));
    EXPECT_FALSE(GameData::IsGame(Game::Velloa) || GameData::IsGame(Game::AmazonBuild) ||
                 GameData::IsGame(Game::Undefined));
    EXPECT_EQ(GameData::ClearGameFlags(Game::Velloa2Xiaomi), Game::Velloa2);
    EXPECT_TRUE(GameData::IsGameWithoutFlags(Game::Velloa2));
    EXPECT_FALSE(GameData::IsGameWithoutFlags(Game::Velloa2Amazon));
    EXPECT_EQ(GameData::GetGameForPlatform(Game::Velloa2Xiaomi, Game::AmazonBuild), Game::Velloa2Amazon);
    EXPECT_EQ(GameData::GetGameForPlatform(Game::Velloa2, Game::Velloa), Game::Velloa2);
    EXPECT_EQ(GameData::GameToInterface(Game::DurnikAmazon), Interface::Durnik);
    EXPECT_EQ(GameData::InterfaceToGame(Interface::Lorvex), Game::Lorvex);
    // A number outside the known interfaces gives an empty name and not a failure.
    EXPECT_EQ(GameData::GetInterfaceShortName(static_cast<Interface>(12)), "");
}

TEST_F(GameDataTest, RulesTakeTheOptionsOrTheirDefaults) {
    Value options = ParseJson(kOptions);
    // Nearly every value here is odd in its own way: a wrong sign, a zero, a number as text, text
    // in place of a number, modes that can't be used and a currency that doesn't exist.
    const Value rules =
        ParseJson(R"({"intervalAp": -30, "deltaAp": -2147483648, "speedRatio": 0, "odometerRatio": "2.5",
        "maxPing": "x", "gameModes": {"team": true, "Unknown": true, "Deathmatch": false},
        "rateGame": {"price": {"currency": "gold", "value": 20}}, "changeNickPrice": {"currency": "shells"}})");
    // Set beforehand to show that an unreadable "maxPing" leaves the earlier value alone and
    // doesn't reset it to a default.
    GameData::maxPing = 321;
    ASSERT_TRUE(LoadOptions(With(options, "GameData", rules)));
    EXPECT_EQ(GameData::intervalAP, 30);
    // The sign is dropped, as with -30 above, but 2147483648 doesn't fit an int, so the result
    // stops at the largest one.
    EXPECT_EQ(GameData::deltaAP, 2147483647);
    // A ratio of zero is not taken; 10 stands in for it.
    EXPECT_EQ(GameData::speedRatio, 10);
    EXPECT_EQ(GameData::odometerRatio, 2.5f);
    EXPECT_EQ(GameData::maxPing, 321);
    // None of the three entries yields a mode to play, and the list still ends up with Deathmatch
    // in it, so it isn't left empty.
    EXPECT_THAT(GameData::gameModes, ElementsAre(GameData::GameMode::Deathmatch));
    EXPECT_EQ(GameData::awardForRateGame, VQ::Price::Gold(20));
    // A price in an unknown currency is dropped and logged. Price::FromDictionary alone would turn
    // it into silver, so the optional prices need a check of their own.
    EXPECT_EQ(GameData::ChangeNickPrice, std::nullopt);
    EXPECT_TRUE(WasLogged("changeNickPrice"));
    EXPECT_EQ(GameData::awardForSocialActivity, std::nullopt);
    EXPECT_EQ(GameData::givenDamageRatio, 0) << "a section that is missing leaves nothing to newcomers";
    EXPECT_EQ(GameData::playerSandboxLevel, 6);
}

// Removes one section at a time from a fresh copy of the catalogue. Each of them alone is enough
// for LoadOptions to return false.
TEST_F(GameDataTest, OptionsWithoutAnImportantSectionAreRefused) {
    for (const char* section :
         {"GameData", "SocialSettings", "BotSettings", "TanksData", "MatchmakerSettings",
          "MatchmakerSettings/rules", "TournamentAwards", "Chat", "ProfileInfo", "Maps", "ClanSettings"}) {
        SCOPED_TRACE(section);
        // Lines from the section before would otherwise satisfy the check for this one.
        log.clear();
        EXPECT_FALSE(LoadOptions(With(ParseJson(kOptions), section, {})));
        // Looks for the last part of the path, "rules" for "MatchmakerSettings/rules". Where there
        // is no slash, find gives npos, and npos + 1 wraps round to 0, so the whole name is used.
        EXPECT_TRUE(WasLogged(std::string_view(section).substr(std::string_view(section).find('/') + 1)));
        // Compares two truths: the special message has to appear for the rules and has to stay
        // away for the other sections.
        EXPECT_EQ(WasLogged("no rules section"), std::string_view(section).ends_with("rules"));
    }
}

TEST_F(GameDataTest, FailingFeatureDoesNotStopOthersFromReadingOptions) {
    IServerDataProcessor& channel = container.Get<IServerDataSource>().GameServerDataProcessor();
    std::string heard;
    Feature child{"child", channel, heard}, parent{"parent", channel, heard, &child};
    Feature guest{"guest", channel, heard}, broken{"broken", channel, heard}, last{"last", channel, heard};
    Feature victim{"victim", channel, heard}, rival{"rival", channel, heard, &victim};
    // The order matters: the rival comes before its victim, and the broken one before the parent
    // and the last. The last is subscribed twice on purpose.
    for (Feature* feature : {&guest, &rival, &broken, &parent, &last, &last, &victim})
        channel.Subscribe({feature, &Feature::Read});
    // One call undoes one of the two subscriptions, so the last is still heard once.
    channel.Unsubscribe({&last, &Feature::Read});
    // The error comes out of LoadOptions only after the remaining features have had their turn, as
    // the next two checks show.
    EXPECT_THROW(LoadOptions(), Error) << "the game's makers shall hear of it";
    // The guest left during its own call and nobody after it was passed over. The victim is absent
    // because the rival removed it before its turn, and the child, subscribed by the parent
    // midway, is still reached in the same pass.
    EXPECT_EQ(heard, "guest rival broken parent last child ");
    EXPECT_EQ(GameData::maxClanMembers, 20) << "and the rest is read";
}

// Puts broken records among good ones and expects the good ones to load as if they were alone.
// Copies of a Value share one tree, so inserting into tanks or maps changes options too.
TEST_F(GameDataTest, InvalidRecordsAreSkipped) {
    Value options = ParseJson(kOptions);
    Value tanks = options["TanksData"]["tanks"];
    tanks.Insert(1, ParseJson(R"({"id": 2})"));  // no name
    tanks.Insert(0, 5);
    // The result of With isn't needed, as it has already changed options itself.
    With(options, "TanksData/modules", ParseJson(R"([{"cannonInfo": {}}])"));
    Value maps = options["Maps"];
    maps.Insert(0, Value());
    maps.Insert(0, ParseJson(R"({"mapId": 1408})"));
    Value(options["GameData"]["PricesMultipliers"]["groups"]).Insert(0, "x");
    With(options, "BonusesData",
         ParseJson(R"({"amountDividers": [1, {"silverBot": 4, "silverPlayer": 0}, {"silverBot": 5}]})"));

    ASSERT_TRUE(LoadOptions(options));
    EXPECT_THAT(Ids(GameData::vehiclesSortedByPosition), ElementsAre(6, 1, 15));
    EXPECT_EQ(GameData::allMapsDic.Size(), 4u);
    EXPECT_EQ(GameData::priceMultipliers.size(), 2u);
    // Divider 0 is the record with 4, the second in the list, so the bare 1 before it takes up no
    // place.
    EXPECT_EQ(GameData::BonusAmountsData.GetDividerValue(0, BonusType::Silver, true, false), 4);
    // A divider of 0 is read as 1, which leaves the amount as it is.
    EXPECT_EQ(GameData::BonusAmountsData.GetDividerValue(0, BonusType::Silver, false, false), 1);
    // An index past the end of the list also gives 1.
    EXPECT_EQ(GameData::BonusAmountsData.GetDividerValue(3, BonusType::Experience, true, false), 1);
    EXPECT_EQ(GameData::maxClanMembers, 20);
    EXPECT_TRUE(WasLogged("Invalid Module info") && WasLogged("1408"));
}

// An offer is active when its time hasn't run out and its discount isn't zero. Tank 1 meets both,
// tank 6 ended long ago and decal 4 has a discount of 0. The empty offer is passed over.
TEST_F(GameDataTest, CatalogueIsSortedAndHasDiscounts) {
    ASSERT_TRUE(LoadOptions(With(ParseJson(kOptions), "DiscountOfferItems", ParseJson(R"({
        "TankOffers": [{"id": 1, "endTime": 99999999999, "discount": 15}, {"id": 6, "endTime": 5, "discount": 50}, {}],
        "DecalOffers": [{"id": 4, "endTime": 99999999999, "discount": 0}]})"))));
    EXPECT_THAT(Ids(GameData::vehiclesSortedByPosition), ElementsAre(6, 1, 15))
        << "equal places keep their order";
    EXPECT_THAT(Ids(GameData::GetShopItems(ShopItemType::Decal)), ElementsAre(4, 3));
    EXPECT_TRUE(GameData::vehicleInfos.At(1)->HasActiveDiscount());
    EXPECT_FALSE(GameData::vehicleInfos.At(6)->HasActiveDiscount());
    // The number stays readable after the offer has ended, so code that shows a discount has to
    // ask HasActiveDiscount first.
    EXPECT_EQ(GameData::vehicleInfos.At(6)->DiscountVal(), 50);
    EXPECT_FALSE(GameData::decalInfos.At(4)->HasActiveDiscount());
    // 15 percent off 7 gold leaves 5.95, which becomes 6.
    EXPECT_EQ(GameData::vehicleInfos.At(1)->Discount()->GetDiscountPrice(VQ::Price::Gold(7)),
              VQ::Price::Gold(6));

    EXPECT_EQ(GameData::moduleInfos.At(ModuleType::Cannon)->GetPriceVal(1), 499);
    // A level that the module doesn't have costs 0.
    EXPECT_EQ(GameData::moduleInfos.At(ModuleType::Cannon)->GetPriceVal(9), 0);
    EXPECT_FLOAT_EQ(GameData::FreeVehicleCamoGain, 5);
    EXPECT_EQ(GameData::nonConsumableInfo.turnBackReloadTime, 8);
    // The countries aren't kept in GameData; they were passed on to the matchmaker's settings,
    // which a neighbour plays here.
    EXPECT_EQ(WriteJson(neighbours.countries), R"(["ru","ua"])");
    EXPECT_EQ(GameData::botBehaviourType.at(1).turretRotation.max, 45);
    EXPECT_EQ(GameData::CurrentTutorialVehicleUpgrades().GetModuleLevel(ModuleType::Engine), 2);
}

TEST_F(GameDataTest, MapsUnlockByLevel) {
    ASSERT_TRUE(LoadOptions());
    // Reads the static dictionary anew on each call, so the same lambda shows the maps before and
    // after the change of experience.
    const auto maps = [] {
        std::vector<int> ids;
        for (const auto& [id, map] : GameData::availableMapsDic)
            ids.push_back(static_cast<int>(id));
        return ids;
    };
    EXPECT_THAT(maps(), ElementsAre(1401));
    EXPECT_EQ(GameData::GetTutorialMapId(), MapId::scnb_vl2_2);
    // The change of the profile alone opens map 1402; the options aren't loaded again.
    profile->ApplyProfileChanges(ParseJson(R"({"Experience": 915})"));
    EXPECT_THAT(maps(), ElementsAre(1401, 1402));

    // An empty list of maps is accepted, while a missing section is refused. There is just no
    // tutorial map then.
    ASSERT_TRUE(LoadOptions(With(ParseJson(kOptions), "Maps", Value::List())));
    EXPECT_EQ(GameData::GetTutorialMapId(), std::nullopt);
}

TEST_F(GameDataTest, RecordsCheckLevelAndVipConditions) {
    LoadAll();
    const auto record = [this](const char* json) {
        return std::make_unique<DecalData>(JsonPrefs(std::string_view(json)), *profile);
    };
    // Where both names are given, "hidden" wins over "isHidden".
    EXPECT_FALSE(record(R"({"hidden": 0, "isHidden": true})")->IsHidden());
    EXPECT_TRUE(record(R"({"isHidden": true})")->IsHidden());
    EXPECT_FALSE(record(R"({"vip": 2})")->VipCondition());
    struct Case {
        int level;
        bool isLocked, isAvailable;
    };
    for (const Case& each :
         {Case{1, false, true}, {2, false, false}, {3, true, false}}) {  // the player has level 2
        // Doubled braces stand for single ones in the format, so level 3 gives
        // {"availabilityLevel": 3}.
        const auto item = record(Format("{{\"availabilityLevel\": {0}}}", each.level).c_str());
        EXPECT_EQ(item->LockCondition(), each.isLocked) << each.level;
        EXPECT_EQ(item->IsAvailableByLevel(), each.isAvailable) << each.level;
    }
    EXPECT_TRUE(GameData::vehicleInfos.At(6)->LockCondition());
    // Having upgrades for the tank lifts its lock, though the player's level is the same as
    // before.
    profile->VehicleUpgrades().Set(6, std::make_shared<VehicleUpgrades>(6));
    EXPECT_FALSE(GameData::vehicleInfos.At(6)->LockCondition());

    EXPECT_EQ(GameData::vehicleInfos.At(15)->tankType, VehicleInfo::TankType::Heavy);
    EXPECT_EQ(GameData::vehicleInfos.At(6)->tankType, VehicleInfo::TankType::Light) << "7 is no type";
    // The name contains a no-break space, which has to survive in the names of sprites and
    // templates.
    EXPECT_EQ(GameData::vehicleInfos.At(1)->HangarShopItemSprite(), "01_Small\u00A0One");
    EXPECT_EQ(GameData::vehicleInfos.At(1)->TemplateNameBattle(), "01_VL2_battle");
    const VehicleInfo& small = *GameData::vehicleInfos.At(1);
    EXPECT_EQ(small.TemplateNameFor("bot", Game::DurnikAmazon), "01_VL2_bot");
    EXPECT_EQ(small.TemplateNameFor("bot", Game::Pomble), "01");
    EXPECT_EQ(small.TemplateNameFor("hangar", Game::Pomble), "01_Tank_Small\u00A0One");
    EXPECT_EQ(small.TemplateNameFor("battle", Game::LorvexAmazon), "LX_01_Tank_Small\u00A0One");
    EXPECT_EQ(GameData::patternInfos.At(5)->Price(), VQ::Price::Gold(7));
}

TEST_F(GameDataTest, InstantDeliveryPriceDependsOnTimeLeft) {
    ASSERT_TRUE(LoadOptions());
    // The price can fall as the time grows: 10 minutes cost 5 gold and 11 minutes cost 4. The long
    // times share one rate, 4.8 minutes for a gold: 300 / 4.8 = 62.5 gives 62, 360 / 4.8 = 75, and
    // 1000 / 4.8 = 208.3 gives 208.
    const std::pair<float, int> cases[] = {{0.5f, 1}, {10, 5}, {11, 4}, {300, 62}, {360, 75}, {1000, 208}};
    for (const auto& [minutes, gold] : cases)
        EXPECT_EQ(GameData::GetQuickDeliveryPrice(minutes), gold) << minutes;
    // With no table of times there is nothing to reckon from, and the price is 0.
    GameData::moduleInventionTimes.clear();
    EXPECT_EQ(GameData::GetQuickDeliveryPrice(5), 0);
}

TEST_F(GameDataTest, ComputesTheTimeToFullFuel) {
    LoadAll();
    EXPECT_EQ(GameData::RefillSecondsRemainingFull(), 150);
}

TEST_F(GameDataTest, UnavailableModesFallBack) {
    ASSERT_TRUE(LoadOptions());
    Listen({EventId::GameModeChanged});
    gameData->SetMode(GameData::GameMode::Team);
    EXPECT_EQ(GameData::Mode(), GameData::GameMode::Deathmatch) << "the tutorial comes first";
    // Until this tutorial is done, a request for another mode leaves Deathmatch in place.
    profile->AccomplishedTutorials().Set("battle", true);
    gameData->SetMode(GameData::GameMode::Team);
    EXPECT_TRUE(GameData::IsTeamMode());
    // Two requests were made but only one event was sent, so the refused one stayed silent.
    EXPECT_THAT(Heard(), ElementsAre("GameModeChanged"));
    gameData->SetMode(GameData::GameMode::Unknown);
    EXPECT_EQ(GameData::GameModeLocalizationKey(), "lblDeathmatchMode");
}

// Checks that time goes on through frames, through pauses and after the object is gone, and that
// no second is counted twice.
TEST_F(GameDataTest, TheClockFollowsTheServerAndOutlivesGameData) {
    const double start = StartClock();
    EXPECT_EQ(GameData::CurrentTimeStamp(), start);
    EXPECT_EQ(GameData::CorrectedDateTime(), GameData::ServerTime());
    Pass(10.5);
    // The tolerance allows for a stamp that lags a little behind the frames: after 10.5 seconds
    // anything from 9.4 to 10.6 passes.
    EXPECT_NEAR(GameData::CurrentTimeStamp(), start + 10, 0.6);
    EXPECT_EQ(GameData::CorrectedCurrentTimeStamp(),
              std::floor(GameData::CurrentTimeStamp()) + GameData::TIME_BUGFIX_1970_SECONDS);

    const float played = GameData::GetCorrectedTime();
    world.Pause(true);
    world.Step(120);
    world.Pause(false);
    // The 120 seconds of the pause must not be added again by the second notice.
    world.Pause(false);  // told again by another notice of the window
    EXPECT_NEAR(GameData::GetCorrectedTime(), played + 120, 1);
    world.Pause(true);
    Pass(20);  // frames may go on behind a window that was put away
    world.Pause(false);
    // 120 and 20 make 140. Adding both the frames and the length of the second pause would give
    // 160.
    EXPECT_NEAR(GameData::GetCorrectedTime(), played + 140, 1);

    const double last = GameData::CurrentTimeStamp();
    // The time stamps are read through static methods and have to go on without the object.
    gameData->DestroyNow();
    Pass(5);
    EXPECT_NEAR(GameData::CurrentTimeStamp(), last + 5, 0.01);
}

TEST_F(GameDataTest, TheClockFollowsTheServersButNotASlowResponse) {
    StartClock();
    const double start = GameData::CorrectedCurrentTimeStamp();
    Pass(30);
    // The response took 26 seconds, so the server's time now lies between start + 5 and start +
    // 31. The clock, at start + 30, fits in there and is left alone.
    gameData->FollowServerTime(start + 5, 26);  // told 25 seconds ago
    EXPECT_NEAR(GameData::CorrectedCurrentTimeStamp(), start + 30, 1.1);
    // With a response of one second neither jump can be explained by the delay, so the clock
    // follows, eight hours forward as well as five minutes back.
    for (const double jump : {8 * 3600.0, -300.0}) {
        gameData->FollowServerTime(start + jump, 1);
        EXPECT_EQ(GameData::CorrectedCurrentTimeStamp(), start + jump);
        Pass(10);
        EXPECT_NEAR(GameData::CorrectedCurrentTimeStamp(), start + jump + 10, 1.1);
    }
}

TEST_F(GameDataTest, AServerOfAnEarlierYearIsReported) {
    // 1.5e9 seconds of Unix time fall in July 2017. InitTime tells the player about it at once,
    // without a frame in between.
    gameData->SetServerTime(1.5e9);
    gameData->InitTime();
    EXPECT_THAT(neighbours.messages, ElementsAre("NTPConnectionError"));
}

// An empty code and "UNKNOWN" share one sprite; other codes are put in lower case, "DE" as "de".
TEST_F(GameDataTest, FlagsOfUnknownCountries) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "unknown"}, {"UNKNOWN", "unknown"}, {"DE", "de"}};
    for (const auto& [code, sprite] : cases) {
        gameData->SetCountryCode(code);
        EXPECT_EQ(gameData->FlagSprite(), sprite);
    }
}
