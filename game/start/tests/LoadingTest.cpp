#include "engine/system/Preferences.h"
#include "game/battle/matchmaking/HelpCallMatchMaker.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/battle/matchmaking/PlatoonMatchMaker.h"
#include "game/loading/DownloadNewerVersion.h"
#include "game/loading/Loading.h"
#include "game/loading/SceneLauncher.h"
#include "game/model/IProfile.h"
#include "game/ports/IHangarController.h"
#include "game/server/BattleServer.h"
#include "game/social/platoons/RoomPlatoonPlayersCounter.h"
#include "game/start/tests/GameTest.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/SplashScreen.h"

using engine::Container;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class LoadingTest : public ServedGameTest {
protected:
    void StartInHangar() {
        Start();
        ASSERT_TRUE(ComesTo("scnh_vl2_standart"));
    }
    /// The start ends before the hangar, and the player reads why.
    void ExpectFailure(const std::string& message) {
        Start();
        EXPECT_TRUE(RunUntil([&] { return MessageBox::IsShown(); }));
        EXPECT_THAT(Get<MessageBox>().Text(), HasSubstr(message));
        EXPECT_FALSE(Get<SplashScreen>().IsWaiting());
        EXPECT_EQ(Scene(), "LoadingScene");
    }
    template <class T>
    bool Exists() {
        return game->World().Find<T>(true) != nullptr;
    }
};

TEST_F(LoadingTest, ShowsAnAdviceOnlyAfterTheFirstTime) {
    Start();
    ASSERT_TRUE(ComesTo("LoadingScene"));
    ASSERT_TRUE(RunUntil([&] { return Get<SplashScreen>().IsShown(); }));
    EXPECT_EQ(Get<SplashScreen>().Advice(), "");
    ASSERT_TRUE(ComesTo("scnh_vl2_standart"));
    RunUntil([&] { return IHangarController::Instance && !Get<SplashScreen>().IsShown(); });

    Get<ISceneLauncher>().GotoLoadingScene();
    ASSERT_TRUE(ComesTo("LoadingScene"));
    ASSERT_TRUE(RunUntil([&] { return !Get<SplashScreen>().Advice().empty(); }));
    EXPECT_TRUE(ComesTo("scnh_vl2_standart"));
    EXPECT_EQ(Loading::PreviousScene, "");
}

TEST_F(LoadingTest, HandlesRequestsMadeWhileLoading) {
    StartInHangar();
    Get<ISceneLauncher>().GotoLoadingScene();
    Get<ISceneLauncher>().GotoLoadingScene();
    ASSERT_TRUE(ComesTo("LoadingScene"));
    Loading::LoadScene("scnb_vl2_1");
    EXPECT_TRUE(ComesTo("scnb_vl2_1"));
    EXPECT_EQ(Get<ISceneLauncher>().CurrentMap(), MapId::scnb_vl2_1);
    EXPECT_FALSE(RunUntil([&] { return Scene() != "scnb_vl2_1"; }, 100));
}

TEST_F(LoadingTest, VipsHaveTheirOwnHangar) {
    PlayerData().Set("VipExpiration", 2100000000);
    Start();
    EXPECT_TRUE(ComesTo("scnh_vl2_premium"));
}

TEST_F(LoadingTest, NewPlayersGoIntoTheBattleTutorialFirst) {
    PlayerData().Set("CompletedTutorials", engine::Value::Table({{"battle", false}}));
    options.replace(options.find("\"mapId\": 1402"), 13, "\"mapId\": 1401");
    Start();
    ASSERT_TRUE(ComesTo("scnb_vl2_1"));
    EXPECT_TRUE(engine::RoomClient::Current().IsOffline());
    EXPECT_TRUE(Get<IProfile>().ConsumableInventory().IsEmpty());
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(LoadingTest, AForcedUpdateEndsTheStart) {
    needsUpdate = true;
    Start();
    ASSERT_TRUE(RunUntil([&] { return Exists<DownloadNewerVersion>(); }));
    EXPECT_FALSE(RunUntil([&] { return Scene() != "LoadingScene"; }, 100));
    EXPECT_FALSE(Get<SplashScreen>().IsShown());
    EXPECT_THAT(server.requests, IsEmpty());
}

TEST_F(LoadingTest, ShowsAnErrorWhenTheProfileIsRejected) {
    server.knowsPlayer = false;
    ExpectFailure("Server data error");
}

TEST_F(LoadingTest, ShowsAnErrorWhenContentIsMissing) {
    engine::TemporaryFolder content;
    engine::WriteFile(content.Path() + "/resources", engine::ReadFile("content:base/resources"));
    engine::UseContentFolder(content.Path());
    ExpectFailure("its content is missing");
    engine::UseContentFolder("");
}

TEST_F(LoadingTest, TheHangarWaitsForTheReportOfTheBattle) {
    StartInHangar();
    engine::Preferences::Current().SetText("UnsentBattle", R"({"battleId": 5, "events": ["{}"]})");
    Get<BattleServer>().PrepareToBattle();  // tells of that one first
    Get<ISceneLauncher>().ReturnToHangar();
    ASSERT_TRUE(ComesTo("LoadingScene"));
    EXPECT_FALSE(RunUntil([&] { return Scene() != "LoadingScene"; }, 100));
    server.refuseBattle();
    EXPECT_TRUE(ComesTo("scnh_vl2_standart"));
}

TEST_F(LoadingTest, BattlesHaveTheMatchmakerOfTheirCaller) {
    StartInHangar();
    const auto enter = [this](ISceneLauncher::ExtraBindings bindings) {
        Get<ISceneLauncher>().EnterBattle(MapId::scnb_vl2_1, bindings);
        ASSERT_TRUE(ComesTo("LoadingScene"));
        ASSERT_TRUE(ComesTo("scnb_vl2_1"));
    };
    enter([](Container& battle) { battle.Bind<IMatchMaker>().To<MatchMaker>(); });
    EXPECT_FALSE(Exists<RoomPlatoonPlayersCounter>());
    enter([](Container& battle) { battle.Bind<IMatchMaker>().To<HelpCallMatchMaker>(); });
    EXPECT_FALSE(Exists<RoomPlatoonPlayersCounter>());

    enter([](Container& battle) { battle.Bind<IMatchMaker>().To<PlatoonMatchMaker>(); });
    EXPECT_TRUE(Exists<RoomPlatoonPlayersCounter>());
    EXPECT_THAT(errors, IsEmpty());
}

}  // namespace
