// The game and the server for play at home, over the network.
#include "game/model/IProfile.h"
#include "game/server/EULAController.h"
#include "game/start/tests/GameTest.h"
#include "servers/game/GameServer.h"

namespace {

class HomeTest : public GameTest {
protected:
    HomeTest() : server({.file = folder.Path() + "/players", .catalogue = CATALOGUE, .key = "key"}) {
        engine::WriteFile(
            engine::DataFolder() + "/settings.json",
            engine::Format(R"({{"game_server": "{0}", "authentication_key": "key"}})", server.Url()));
    }
    void Start() {
        game.reset();
        game.emplace();
        game->Start();
    }

    GameServer server;
};

TEST_F(HomeTest, ANewPlayerAcceptsTheLicenceAndIsKnownTheNextTime) {
    Start();
    EULAController* licence = nullptr;
    ASSERT_TRUE(RunUntil([&] { return licence = game->World().Find<EULAController>(); }));
    licence->OnBtnAcceptClick();
    ASSERT_TRUE(ComesTo("scnh_vl2_standart"));
    const int id = Get<IProfile>().ID();
    EXPECT_GT(id, 0);

    Start();
    ASSERT_TRUE(ComesTo("scnh_vl2_standart"));
    EXPECT_EQ(Get<IProfile>().ID(), id);
    EXPECT_THAT(errors, testing::IsEmpty());
}

}  // namespace
