/*
 * Checks how the game gets from the loading screen into the hangar or a battle, and how a start
 * that can't go on ends. The launch command leaves the start under way, so a test can wait for a
 * certain moment and interfere there, while start takes the game to a playable scene. What follows
 * is judged by the scene's name, the splash screen and the message shown. Services are asked for
 * again after a change of scene, since the same interface can then have another implementation.
 */
#include <gmock/gmock.h>

#include "engine/rooms/RoomClient.h"
#include "engine/system/Preferences.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/hud/BattleGUI.h"
#include "game/loading/DownloadNewerVersion.h"
#include "game/loading/Loading.h"
#include "game/loading/SceneLauncher.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/playtest/Playtest.h"
#include "game/ports/LoadingState.h"
#include "game/server/BattleServer.h"
#include "game/social/helpcalls/HelpCallMatchMaker.h"
#include "game/social/platoons/PlatoonMatchMaker.h"
#include "game/start/Application.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/SplashScreen.h"

using engine::Container;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class LoadingTest : public testing::Test {
protected:
    bool ComesTo(std::string_view scene) {
        return client.RunUntil([&] { return client.SceneName() == scene; });
    }
    // True only after 5 seconds of game time without another scene. It is false at once if the
    // named scene isn't the current one.
    bool StaysIn(std::string_view scene) {
        return !client.RunUntil([&] { return client.SceneName() != scene; }, 5);
    }
    /// Stops in the frame in which the server's options have arrived, before the profile is requested.
    void LaunchUntilServerData() {
        test.Run("launch");
        // A failed assertion leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(client.RunUntil([] { return GameData::ServerDataReceived(); }));
    }
    /// The start ends before the hangar, and the player reads why.
    void ExpectFailure(const std::string& message) {
        EXPECT_TRUE(client.RunUntil([&] { return !client.Message().empty(); }));
        EXPECT_THAT(client.Message(), HasSubstr(message));
        EXPECT_FALSE(Get<SplashScreen>().IsWaiting());
        EXPECT_EQ(client.SceneName(), "LoadingScene");
        // The game quits only when the player has answered the message.
        MessageBox::Instance->OnButtonPressed(true);
        EXPECT_TRUE(client.Game().World().IsQuitting());
    }
    template <class T>
    T& Get() {
        return client.Get<T>();
    }
    template <class T>
    bool Exists() {
        return client.Game().World().Find<T>(true) != nullptr;
    }

    playtest::Playtest test;
    playtest::Client& client = test.Host();
};

TEST_F(LoadingTest, ShowsAnAdviceOnlyAfterTheFirstTime) {
    test.Run("launch");
    ASSERT_TRUE(ComesTo("LoadingScene"));
    ASSERT_TRUE(client.RunUntil([&] { return Get<SplashScreen>().IsShown(); }));
    EXPECT_EQ(Get<SplashScreen>().Advice(), "");
    // Lets the first start finish, so that the next loading screen is no longer the first.
    test.Run("loaded");

    Get<ISceneLauncher>().GotoLoadingScene();
    ASSERT_TRUE(ComesTo("LoadingScene"));
    EXPECT_TRUE(Get<SplashScreen>().IsShown()) << "a frame without the old scene would be black";
    ASSERT_TRUE(client.RunUntil([&] { return !Get<SplashScreen>().Advice().empty(); }));
    EXPECT_TRUE(ComesTo("scnh_vl2_standart"));
    EXPECT_EQ(Get<LoadingState>().PreviousScene, "");
}

TEST_F(LoadingTest, HandlesRequestsMadeWhileLoading) {
    test.Run("start");
    Get<ISceneLauncher>().GotoLoadingScene();
    Get<ISceneLauncher>().GotoLoadingScene();
    ASSERT_TRUE(ComesTo("LoadingScene"));
    // A destination named during the loading wins over the hangar. The two requests above must
    // count as one: a second loading would lead out of the battle again, which the last check
    // would notice.
    Loading::LoadScene(Get<ISceneLauncher>(), Get<LoadingState>(), "scnb_vl2_1");
    EXPECT_TRUE(ComesTo("scnb_vl2_1"));
    EXPECT_EQ(Get<ISceneLauncher>().CurrentMap(), MapId::scnb_vl2_1);
    EXPECT_TRUE(StaysIn("scnb_vl2_1"));
}

TEST_F(LoadingTest, TheLoadingScreenEndsThoughTheHudIsHidden) {
    test.Run("start\ntap Battle");
    ASSERT_TRUE(client.RunUntil([] { return BattleGUI::Instance != nullptr; }));
    client.Run(0.04);
    ASSERT_TRUE(Get<SplashScreen>().IsShown());
    // The HUD is hidden while the loading screen is still up. If the screen needed an active HUD
    // to end, it would stay.
    BattleGUI::Instance->GetObject().SetActive(false);
    EXPECT_TRUE(client.RunUntil([&] { return !Get<SplashScreen>().IsShown(); }, 10));
}

TEST_F(LoadingTest, VipsHaveTheirOwnHangar) {
    test.Run("player VipExpiration 2100000000\nstart\nexpect scene = scnh_vl2_premium");
}

TEST_F(LoadingTest, NewPlayersGoIntoTheBattleTutorialFirst) {
    test.Run("newcomer\nstart");
    EXPECT_EQ(client.SceneName(), engine::NameOf(GameData::GetTutorialMapId().value()));
    EXPECT_TRUE(engine::RoomClient::Current().IsOffline());
    EXPECT_TRUE(Get<IProfile>().ConsumableInventory().IsEmpty());
    EXPECT_THAT(client.TakeErrors(), IsEmpty());
}

TEST_F(LoadingTest, AForcedUpdateEndsTheStart) {
    LaunchUntilServerData();
    // Set between the arrival of the options and the request for the profile, which it has to
    // prevent.
    GameData::Instance->SetImportantUpdate(true);
    ASSERT_TRUE(client.RunUntil([&] { return Exists<DownloadNewerVersion>(); }));
    EXPECT_TRUE(StaysIn("LoadingScene"));
    EXPECT_FALSE(Get<SplashScreen>().IsShown());
    test.Run("expect silver != server:Silver");  // the profile was not requested
}

TEST_F(LoadingTest, ShowsAnErrorWhenTheProfileIsRejected) {
    LaunchUntilServerData();
    // The options have arrived by now, so it is the answer with the profile that gets lost.
    test.GetServers().Inject(Fault::LostResponses);
    ExpectFailure("didn't arrive intact");
}

TEST_F(LoadingTest, ShowsAnErrorWhenContentIsMissing) {
    engine::TemporaryFolder content;
    // With this single file the start gets far enough to notice that others are missing. It is
    // copied before the folder is changed, while the content path still leads to the full content.
    engine::WriteFile(content.Path() + "/resources", engine::ReadFile("content:base/resources"));
    engine::UseContentFolder(content.Path());
    test.Run("launch");
    ExpectFailure("Some of its files are missing");
    // The content folder counts for the whole process, so it is set back before the temporary one
    // is deleted.
    engine::UseContentFolder("");
}

TEST_F(LoadingTest, TheHangarWaitsForTheReportOfTheBattle) {
    test.Run("start");
    engine::Preferences::Current().SetText("UnsentBattle1", R"({"battleId": 5, "events": ["{}"]})");
    // The game runs inside the server's callback below, so no answer can come before that returns.
    // The client must therefore go on without waiting for one.
    client.maxWebWait = 0;
    // The server responds to nothing meanwhile.
    test.OnServer([&](Call&, Player&) {
        Get<BattleServer>().PrepareToBattle();  // tells of that one first
        Get<ISceneLauncher>().ReturnToHangar();
        EXPECT_TRUE(ComesTo("LoadingScene"));
        EXPECT_TRUE(StaysIn("LoadingScene"));
    });
    client.maxWebWait = 1;
    // Once the callback has returned, the server can take the report, and the way to the hangar is
    // free.
    EXPECT_TRUE(ComesTo("scnh_vl2_standart"));
}

TEST_F(LoadingTest, BattlesHaveTheMatchmakerOfTheirCaller) {
    test.Run("start");
    const auto enter = [this](ISceneLauncher::ExtraBindings bindings) {
        Get<ISceneLauncher>().EnterBattle(MapId::scnb_vl2_1, bindings);
        // The loading scene has to be seen first. From the second battle on, the old scene has the
        // same name as the new one, so the next check alone would be true at once.
        ASSERT_TRUE(ComesTo("LoadingScene"));
        ASSERT_TRUE(ComesTo("scnb_vl2_1"));
    };
    enter([](Container& battle) { battle.Bind<IMatchMaker>().To<MatchMaker>(); });
    EXPECT_FALSE(dynamic_cast<HelpCallMatchMaker*>(&Get<IMatchMaker>()));
    enter([](Container& battle) { battle.Bind<IMatchMaker>().To<HelpCallMatchMaker>(); });
    EXPECT_TRUE(dynamic_cast<HelpCallMatchMaker*>(&Get<IMatchMaker>()));

    enter([](Container& battle) { battle.Bind<IMatchMaker>().To<PlatoonMatchMaker>(); });
    EXPECT_TRUE(dynamic_cast<PlatoonMatchMaker*>(&Get<IMatchMaker>()));
    EXPECT_THAT(client.TakeErrors(), IsEmpty());
}

}  // namespace
