#include "game/app/VequorTimer.h"
#include "game/model/IProfile.h"
#include "game/ports/IBattleController.h"
#include "game/ports/IHangarController.h"
#include "game/start/tests/GameTest.h"
#include "game/ui/windows/SplashScreen.h"

using testing::IsEmpty;

namespace {

using ApplicationTest = ServedGameTest;

TEST_F(ApplicationTest, StartsChangesScenesAHundredTimesAndEndsWithoutATrace) {
    const std::size_t handlersBefore = Dispatcher::HandlerCount();
    Start();
    ASSERT_TRUE(ComesTo("scnh_vl2_standart"));
    EXPECT_TRUE(RunUntil([&] { return !Get<SplashScreen>().IsShown(); }));
    EXPECT_TRUE(IHangarController::Instance->IsInitialized());
    EXPECT_EQ(Get<IProfile>().ID(), 77);
    EXPECT_TRUE(VequorTimer::Instance);

    std::size_t handlers = 0;
    for (int round = 0; round < 50; ++round) {
        Get<ISceneLauncher>().EnterBattle(MapId::scnb_vl2_1);
        ASSERT_TRUE(ComesTo("scnb_vl2_1"));
        EXPECT_TRUE(IBattleController::PlayerInBattle);
        Get<ISceneLauncher>().ReturnToHangar();
        ASSERT_TRUE(ComesTo("scnh_vl2_standart"));
        EXPECT_FALSE(IBattleController::Instance);
        if (round == 0) handlers = Dispatcher::HandlerCount();
    }
    EXPECT_EQ(Dispatcher::HandlerCount(), handlers);

    game.reset();
    EXPECT_EQ(Dispatcher::HandlerCount(), handlersBefore);
    EXPECT_THAT(errors, IsEmpty());
}

}  // namespace
