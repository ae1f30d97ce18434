// The game and the server for play at home, over the network.
#include <gmock/gmock.h>

#include "engine/base/Log.h"
#include "engine/scene/Workers.h"
#include "engine/system/Files.h"
#include "engine/system/WebRequest.h"
#include "game/model/IProfile.h"
#include "game/server/EULAController.h"
#include "game/start/Application.h"
#include "game/start/ISceneLauncher.h"
#include "servers/game/GameServer.h"

namespace {

class HomeTest : public testing::Test {
protected:
    HomeTest() : server({.file = folder.Path() + "/players", .catalogue = CATALOGUE, .key = "key"}) {
        engine::UseProfileFolder(folder.Path());
        engine::WriteFile(
            engine::DataFolder() + "/settings.json",
            engine::Format(R"({{"game_server": "{0}", "authentication_key": "key"}})", server.Url()));
        engine::AddLogListener({this, &HomeTest::Hear});
    }
    ~HomeTest() override {
        game.reset();
        engine::RemoveLogListener({this, &HomeTest::Hear});
        engine::UseProfileFolder("");
    }

    void Start() {
        game.reset();
        game.emplace();
        game->Start();
    }
    bool RunUntil(const std::function<bool()>& holds) {
        for (int frame = 0; frame < 2000; ++frame) {
            engine::FinishWork();
            engine::WaitForWeb(1);
            game->World().Step(0.05);
            if (holds()) return true;
        }
        return false;
    }
    bool ComesTo(std::string_view scene) {
        return RunUntil([&] { return game->World().ActiveScene().Name() == scene; });
    }
    void Hear(engine::LogLevel level, std::string_view text) {
        if (level == engine::LogLevel::Error) errors.emplace_back(text);
    }

    engine::TemporaryFolder folder;
    GameServer server;
    std::optional<Application> game;
    std::vector<std::string> errors;
};

TEST_F(HomeTest, ANewPlayerAcceptsTheLicenceAndIsKnownTheNextTime) {
    Start();
    EULAController* licence = nullptr;
    ASSERT_TRUE(RunUntil([&] { return licence = game->World().Find<EULAController>(); }));
    licence->OnBtnAcceptClick();
    ASSERT_TRUE(ComesTo("scnh_vl2_standart"));
    const int id = game->Services().Get<IProfile>().ID();
    EXPECT_GT(id, 0);

    Start();
    ASSERT_TRUE(ComesTo("scnh_vl2_standart"));
    EXPECT_EQ(game->Services().Get<IProfile>().ID(), id);
    EXPECT_THAT(errors, testing::IsEmpty());
}

}  // namespace
