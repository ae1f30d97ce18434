// The game and the server for play at home, over the network.
#include <filesystem>
#include <sys/stat.h>

#include "engine/interface/Label.h"
#include "game/hangar/stage/HangarVehicle.h"
#include "game/loading/EULAController.h"
#include "game/model/IProfile.h"
#include "game/playtest/Screen.h"
#include "game/ports/IBattleStatistics.h"
#include "game/start/tests/GameTest.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/SplashScreen.h"
#include "servers/game/GameServer.h"
#include "servers/game/tests/SignedClient.h"
#include "servers/game/tests/TrainedCatalogue.h"

using engine::Key;
using engine::SceneObject;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class HomeTest : public GameTest {
protected:
    HomeTest() {
        Serve(TrainedCatalogue(folder.Path()));
        UseDevice("phone");
    }

    void Serve(const std::string& catalogue) {
        server.reset();
        server.emplace(
            GameServer::Settings{.file = folder.Path() + "/players", .catalogue = catalogue, .key = "key"});
    }
    /// Each has preferences of its own, so the server knows it as another one.
    void UseDevice(const std::string& name) {
        game.reset();
        engine::UseProfileFolder(folder.Path() + "/" + name);
        engine::WriteFile(
            engine::DataFolder() + "/settings.json",
            engine::Format(R"({{"game_server": "{0}", "authentication_key": "key", "browser": "{1}"}})",
                           server->Url(), Browser()));
    }
    void Start() {
        game.reset();
        game.emplace();
        game->Start();
    }
    /// Until the hangar shows itself.
    void ComeToTheHangar() {
        Start();
        EULAController* licence = nullptr;
        ASSERT_TRUE(RunUntil([&] {
            licence = game->World().Find<EULAController>();
            return licence || Scene() == "scnh_vl2_standart";
        }));
        if (licence) licence->OnBtnAcceptClick();
        ASSERT_TRUE(ComesTo("scnh_vl2_standart"));
        ASSERT_TRUE(RunUntil([&] { return !Get<SplashScreen>().IsShown(); }));
        Frames(3);
    }

    // --- What he sees
    bool WindowCloses() {
        return RunUntil([&] { return WindowName() == "MainMenu"; });
    }
    std::string Message() { return MessageBox::IsShown() ? Get<MessageBox>().Text() : ""; }
    bool IsTold(std::string_view key) {
        const std::string text = ILocalizer::Instance->GetText(key);
        return !text.empty() && RunUntil([&] { return Message() == text; });
    }
    int Vehicle() {
        const auto shown = game->World().FindAll<HangarVehicle>();
        return shown.size() == 1 ? shown.front()->VehicleId() : 0;
    }
    std::string Name() { return playtest::TextOf(*playtest::FindElements("MainMenu/Player/Name").at(0)); }

    /// The address of the page that the game has opened.
    std::string OpenedPage() { return engine::ReadFile(folder.Path() + "/page"); }
    std::string Browser() {
        const std::string browser = folder.Path() + "/browser", page = folder.Path() + "/page";
        engine::WriteFile(browser, "#!/bin/sh\nprintf %s \"$1\" >'" + page + "'\n");
        chmod(browser.c_str(), 0700);
        mkfifo(page.c_str(), 0600);  // reading it waits for the browser
        return browser;
    }

    std::optional<GameServer> server;
};

TEST_F(HomeTest, NewPlayersNicknamePersists) {
    ComeToTheHangar();
    const int id = Get<IProfile>().ID();
    EXPECT_GT(id, 0);
    ASSERT_EQ(WindowName(), "NickNameWindow");
    Write("Al");
    Press(Key::Return);
    ASSERT_TRUE(IsTold("lblBadNickName"));
    Press(Key::Return);
    EXPECT_EQ(Message(), "");
    ASSERT_EQ(WindowName(), "NickNameWindow");
    Write("ice");
    Press(Key::Return);
    ASSERT_TRUE(WindowCloses());
    EXPECT_EQ(Name(), "Alice");

    errors.clear();
    ComeToTheHangar();
    EXPECT_EQ(Get<IProfile>().ID(), id);
    EXPECT_EQ(Name(), "Alice");
    EXPECT_EQ(WindowName(), "MainMenu");
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(HomeTest, NicknameChangeIsBoughtFromStatistics) {
    ComeToTheHangar();
    Write("Alice");
    Press(Key::Return);
    ASSERT_TRUE(WindowCloses());
    const int gold = Get<IProfile>().Gold();
    Tap("Player");
    Tap("NickName");
    ASSERT_EQ(WindowName(), "NickNameWindow");
    Write("Mallow");
    Press(Key::Return);
    ASSERT_TRUE(RunUntil([&] { return WindowName() == "StatisticsWindow"; }));
    EXPECT_EQ(Window().FindDeep("Name")->Get<engine::Label>()->GetText(), "Mallow");
    EXPECT_EQ(Get<IProfile>().Gold(), gold - 10);
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(HomeTest, PostponedNicknameIsNotAskedForAgain) {
    ComeToTheHangar();
    Press(Key::Escape);  // only ends writing
    EXPECT_EQ(WindowName(), "NickNameWindow");
    Press(Key::Escape);
    ASSERT_TRUE(WindowCloses());
    ComeToTheHangar();
    EXPECT_EQ(WindowName(), "MainMenu");
}

TEST_F(HomeTest, AnAccountBringsThePlayerToAnotherDevice) {
    // Alice comes at a time when newcomers get more.
    const std::string generous = folder.Path() + "/generous";
    std::filesystem::copy(TrainedCatalogue(folder.Path()), generous,
                          std::filesystem::copy_options::recursive);
    engine::Value newcomer = engine::ParseJson(engine::ReadFile(generous + "/player.json"));
    newcomer.Set("Tanks", engine::Value::List({1, 3}));
    newcomer.Set("CurrentTank", 3);
    newcomer.Set("Silver", 7000);
    engine::WriteFile(generous + "/player.json", engine::WriteJson(newcomer));
    Serve(generous);
    UseDevice("phone");
    ComeToTheHangar();
    Write("Alice");
    Press(Key::Return);
    ASSERT_TRUE(WindowCloses());
    const int id = Get<IProfile>().ID();

    Frame().ShowScreen("AccountWindow");
    const engine::UIRect& email = *engine::UIRect::Of(*Window().FindDeep("Email"));
    const engine::Vector2 place = email.AnchoredPosition();
    Tap("LogIn");
    EXPECT_NE(email.AnchoredPosition(), place) << "an empty field shakes";
    Frames(20);
    EXPECT_EQ(email.AnchoredPosition(), place);
    Tap("Email");
    Write("alice@example.org");
    Tap("Register");
    ASSERT_TRUE(IsTold("successfulRegistrationMessage"));
    Press(Key::Return);
    ASSERT_TRUE(WindowCloses());
    Frame().ShowScreen("AccountWindow");
    Tap("Recovery");
    auto page = engine::WebRequest::Get(OpenedPage());
    page.Send();
    ASSERT_TRUE(RunUntil([&] { return page.IsDone(); }));
    EXPECT_THAT(page.Body(), HasSubstr("name=\"password\""));
    engine::WebForm form;
    form.Add("token", page.Url().substr(page.Url().find("token=") + 6));
    form.Add("password", "looking glass");
    auto saved = engine::WebRequest::Post(page.Url().substr(0, page.Url().find('?')), form);
    saved.Send();
    ASSERT_TRUE(RunUntil([&] { return saved.IsDone(); }));
    EXPECT_THAT(saved.Body(), HasSubstr("Saved"));

    Serve(TrainedCatalogue(folder.Path()));
    UseDevice("tablet");
    ComeToTheHangar();
    EXPECT_EQ(Vehicle(), 1);
    Tap("Later");
    ASSERT_TRUE(WindowCloses());
    EXPECT_NE(Get<IProfile>().ID(), id);
    Frame().ShowScreen("AccountWindow");
    Tap("Email");
    Write("alice@example.org");
    Press(Key::Tab);
    Write("looking");
    Press(Key::Return);
    ASSERT_TRUE(IsTold("serverErrCode_1000"));
    Press(Key::Return);
    Tap("Password");
    Write(" glass");
    Tap("LogIn");
    ASSERT_TRUE(WindowCloses());
    for (const bool isAfterRestart : {false, true}) {
        if (isAfterRestart) ComeToTheHangar();
        EXPECT_EQ(Get<IProfile>().ID(), id);
        EXPECT_EQ(Name(), "Alice");
        EXPECT_EQ(Get<IProfile>().Silver(), 7000);
        EXPECT_EQ(Vehicle(), 3);
    }
}

TEST_F(HomeTest, PlayerChoicesSurviveARestart) {
    const auto save = [this] {
        bool isSaved = false;
        Get<IProfile>().SaveToServer([&](Http::IResponse*, bool success) { isSaved = success; });
        return RunUntil([&] { return isSaved; });
    };
    ComeToTheHangar();
    auto& profile = Get<IProfile>();
    profile.SetControlOption(ControlOption::Gyroscope);
    profile.SetAvatarOption(AvatarOption::ShowOnlyFlags);
    profile.SetIsInvert(true);
    profile.SetIsSliderControl(false);
    profile.SetFireOnDoubleTap(true);
    profile.SetIsHideMyFlag(true);
    profile.SetIsVoiceDisabled(true);
    profile.SetIsPushForDailyBonus(false);
    profile.SetIsPushForUpgrade(false);
    profile.SetIsPushForFuel(false);
    profile.SetAutoAimingType(0);
    profile.SetLanguageIndex(static_cast<int>(LocalizationLanguage::German));
    profile.SetInitialAcceleration({0.1f, -0.7f, 0});
    profile.SetLastMapId(1403);
    profile.SetSuperWeaponsInventoryPanelItems({7});
    profile.AccomplishedTutorials().Set("later", true);
    profile.SavedAchievements().Set("Survivor", true);
    profile.SetCruiseControl(false);
    GameData::Instance->SetMode(GameData::GameMode::Team);
    Get<IBattleStatistics>().SetOverallBattleStatsDictionary(R"({"BattlesCount": 12})");
    ASSERT_TRUE(save());

    // What the next session saves is what it has read.
    ComeToTheHangar();
    EXPECT_FALSE(Get<IProfile>().CruiseControl());
    ASSERT_TRUE(save());
    SignedClient device(server->Url());
    device.device = Get<IProfile>().AppGuid();
    ASSERT_TRUE(device.Start());
    const engine::Value stored = device.Profile();
    const engine::Value chosen = engine::ParseJson(R"({
        "CompletedTutorials": {"battleTutorial": true, "enterNickName": true, "vehicleUpgrade": true,
            "buyCamouflage": true, "goToBattle": true, "later": true},
        "InitialAcceleration": {"x": 0.1, "y": -0.7, "z": 0},
        "OverallBattleStatisticsJson": "{\"BattlesCount\":12}",
        "LaunchesCount": 2, "TutorialIndex": 6, "Achievements": {"Survivor": true, "Newbie": true},
        "SuperWeaponsInventoryPanelItems": [7],
        "Invert": true, "SliderControl": false, "FireOnDoubleTap": true, "HideMyFlag": true,
        "PushForDailyBonus": false, "PushForUpgrade": false, "PushForFuel": false, "VoiceDisabled": true,
        "AvatarOption": "ShowOnlyFlags", "ControlOption": "Gyroscope", "AutoAimingType": 0,
        "LanguageIndex": 3, "GameMode": 2, "LastMapId": 1403, "LastSessionVipStatus": false
    })");
    for (const auto& [key, value] : chosen.Members())
        EXPECT_EQ(engine::WriteJson(stored[key]), engine::WriteJson(value)) << key;
    EXPECT_THAT(errors, IsEmpty());
}

}  // namespace
