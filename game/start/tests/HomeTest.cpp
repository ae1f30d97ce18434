// The game and the server for play at home, over the network.
#include <gmock/gmock.h>
#include <sys/stat.h>

#include "engine/interface/UIRect.h"
#include "engine/system/tests/ScopedSetting.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/playtest/Playtest.h"
#include "game/playtest/Screen.h"
#include "game/ports/IBattleStatistics.h"
#include "game/server/IManager.h"
#include "game/ui/localization/Localizer.h"
#include "servers/game/tests/SignedClient.h"

using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// A browser that only reports the page which the game opens.
class TestBrowser {
public:
    // The script writes its first argument, the address, into a named pipe. It waits there for a
    // reader, and the reader waits for the script, so neither has to come first. As printf adds no
    // line break, the address is read exactly as it was passed.
    TestBrowser() {
        engine::WriteFile(program, "#!/bin/sh\nprintf %s \"$1\" >'" + page + "'\n");
        chmod(program.c_str(), 0700);
        mkfifo(page.c_str(), 0600);
    }
    /// Waits for it.
    std::string OpenedUrl() const { return engine::ReadFile(page); }

private:
    // The order matters: the paths are made from the folder, and the setting from the program's
    // path. The setting is also destroyed first, before the folder goes.
    const engine::TemporaryFolder folder;
    const std::string program = folder.Path() + "/browser", page = folder.Path() + "/page";
    const ScopedSetting setting{"VELLOA_BROWSER", program};
};

class HomeTest : public testing::Test {
protected:
    // Without a chosen nickname the start ends in NickNameWindow instead of the main menu. This
    // has to be set before a test starts the game.
    HomeTest() { test.Run("player NickEntered false"); }

    void StartAsAlice() { test.Run("start\ntype Alice\npress Return\nwait window = MainMenu"); }

    playtest::Playtest test;
    playtest::Client& client = test.Host();
};

TEST_F(HomeTest, NewPlayersNicknamePersists) {
    // The second Return closes the message. Al is still in the field then, so typing ice completes
    // it to Alice. The id is compared across the restart to show that the same player returns, not
    // a new one with the same name.
    test.Run(R"(
        start
        remember id id
        expect id > 0
        expect window = NickNameWindow
        allow "InternalInvalidNickname"
        type Al
        press Return
        wait message = @lblBadNickName
        press Return
        expect no MessageBox/Ok
        expect window = NickNameWindow
        type ice
        press Return
        wait window = MainMenu
        expect text:MainMenu/Player/Name = Alice

        restart
        expect id = $id
        expect window = MainMenu
        expect text:MainMenu/Player/Name = Alice
    )");
}

// The gold is remembered after the first naming, so the 10 are the price of the change alone.
TEST_F(HomeTest, NicknameChangeIsBoughtFromStatistics) {
    StartAsAlice();
    test.Run(R"(
        remember before gold
        tap MainMenu/Player
        tap NickName
        expect window = NickNameWindow
        type Mallow
        press Return
        wait window = StatisticsWindow
        expect text:StatisticsWindow/Name = Mallow
        expect gold = $before - 10
    )");
}

TEST_F(HomeTest, PostponedNicknameIsNotAskedForAgain) {
    test.Run(R"(
        start
        press Escape  # only ends writing
        expect window = NickNameWindow
        press Escape
        wait window = MainMenu
        restart
        expect window = MainMenu
    )");
}

TEST_F(HomeTest, AnAccountBringsThePlayerToAnotherDevice) {
    const TestBrowser browser;
    // These values differ from those of the tablet below, vehicle 3 against 1 and 7000 silver
    // against 1000, so the end of the test can tell whose profile was loaded.
    test.Run("language German\nplayer Tanks [1, 3]\nplayer CurrentTank 3\nplayer Silver 7000");
    StartAsAlice();
    const std::string id = test.Evaluate("id");

    test.Run("tap MainMenu/Player\ntap Account\nwait 1");
    const engine::UIRect& email = *engine::UIRect::Of(*playtest::FindElements("AccountWindow/Email").at(0));
    // Taken after the wait above, when the window has come to rest. The shake is seen directly
    // after the tap, and a second later the field must be back exactly here.
    const engine::Vector2 place = email.AnchoredPosition();
    test.Run("tap LogIn");
    EXPECT_NE(email.AnchoredPosition(), place) << "an empty field shakes";
    test.Run("wait 1");
    EXPECT_EQ(email.AnchoredPosition(), place);
    test.Run(R"(
        tap Email
        type alice@example.org
        tap Register
        wait message = @successfulRegistrationMessage
        press Return
        wait window = AccountWindow
        tap Recovery
        wait 0.5
    )");
    Browser page;
    // Waits until the game has opened the recovery page. The password is first set there, as
    // registering took only the e-mail address.
    page.Open(browser.OpenedUrl());
    page.Submit({{"password", "looking glass"}});
    EXPECT_THAT(page.page, HasSubstr("Gespeichert"))
        << "in the game's language, although she has chosen none";

    test.Run(
        "quit\nplayer Tanks [1]\nplayer CurrentTank 1\nplayer Silver 1000\nas tablet\nstart\nremember "
        "alice " +
        id);
    // The tablet begins with a player of its own. The word looking is refused as the password but
    // stays in the field, so the rest completes it; the quotes keep the leading space.
    test.Run(R"(
        expect vehicle = 1
        expect id != $alice
        tap Later
        tap MainMenu/Player
        tap Account
        tap Email
        type alice@example.org
        press Tab
        type looking
        press Return
        wait message = @serverErrCode_1000
        press Return
        tap Password
        type " glass"
        tap LogIn
        wait window != AccountWindow
    )");
    for (const char* step : {"wait 1", "restart"}) {
        test.Run(step);
        test.Run("expect id = $alice\nexpect name = Alice\nexpect silver = 7000\nexpect vehicle = 3", step);
    }
}

TEST_F(HomeTest, PlayerChoicesSurviveARestart) {
    // The callback writes to a local variable, so this waits for it before returning. A refused
    // save leaves the variable false, and the result is then false too.
    const auto save = [this] {
        bool isSaved = false;
        client.Get<IProfile>().SaveToServer([&](Http::IResponse*, bool success) { isSaved = success; });
        return client.RunUntil([&] { return isSaved; });
    };
    test.Run("start");
    auto& profile = client.Get<IProfile>();
    profile.Settings().controlOption = ControlOption::Gyroscope;
    profile.Settings().avatarOption = AvatarOption::ShowOnlyFlags;
    profile.Settings().invert = true;
    profile.Settings().sliderControl = false;
    profile.Settings().fireOnDoubleTap = true;
    profile.Settings().hideMyFlag = true;
    profile.Settings().voiceDisabled = true;
    profile.Settings().pushForDailyBonus = false;
    profile.Settings().pushForUpgrade = false;
    profile.Settings().pushForFuel = false;
    profile.Settings().autoAimingType = 0;
    profile.SetLanguageIndex(static_cast<int>(LocalizationLanguage::German));
    profile.SetInitialAcceleration({0.1f, -0.7f, 0});
    profile.SetLastMapId(1403);
    profile.SetSuperWeaponsInventoryPanelItems({7});
    profile.AccomplishedTutorials().Set("later", true);
    profile.SavedAchievements().Set("Survivor", true);
    // This one isn't among the server's keys compared below. It is checked through the client
    // after the restart instead.
    profile.SetSettingsOfDevice({.cruiseControl = false});
    GameData::Instance->SetMode(GameData::GameMode::Team);
    client.Get<IBattleStatistics>().SetOverallBattleStatsDictionary(R"({"BattlesCount": 12})");
    ASSERT_TRUE(save());

    // What the next session saves is what it has read.
    test.Run("restart");
    EXPECT_FALSE(client.Get<IProfile>().CruiseControl());
    ASSERT_TRUE(save());
    SignedClient device(test.GetServers().GameServerUrl(), playtest::Servers::kKey);
    // With the game's own device id the server takes this client for the same player, so the test
    // reads the stored profile without going through the game's profile code.
    device.device = client.Get<IProfile>().AppGuid();
    ASSERT_TRUE(device.Start());
    const engine::Value stored = device.Profile();
    // The two launches are the start and the restart. The statistics are a text inside the JSON;
    // the space after the colon in the text set above is gone, because they are parsed and written
    // anew.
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
    // Only the listed keys are compared, so the stored profile may hold more. Written as JSON,
    // nested values can be compared as text.
    for (const auto& [key, value] : chosen.Members())
        EXPECT_EQ(engine::WriteJson(stored[key]), engine::WriteJson(value)) << key;
    EXPECT_THAT(client.TakeErrors(), IsEmpty());
}

}  // namespace
