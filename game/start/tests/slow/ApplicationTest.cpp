/*
 * Takes the scripted game into and out of ten battles and checks that the number of event handlers
 * stays put between them and returns to its start after quitting.
 */
#include <gmock/gmock.h>

#include "game/app/Dispatcher.h"
#include "game/app/VequorTimer.h"
#include "game/battle/BattleController.h"
#include "game/playtest/Playtest.h"
#include "game/ports/IBattleController.h"

TEST(ApplicationTest, EntersAndLeavesBattlesWithoutLeaks) {
    playtest::Playtest test;
    const std::size_t handlersBefore = Dispatcher::HandlerCount();
    test.Run("data maps */fuelRequired 0\nstart");
    EXPECT_TRUE(VequorTimer::Instance);

    std::size_t handlers = 0;
    for (int round = 0; round < 10; ++round) {
        test.Run("include parts/enter-battle\nwait 2");
        EXPECT_TRUE(IBattleController::PlayerInBattle);
        test.Run("include parts/leave-battle");
        EXPECT_FALSE(BattleController::Instance);
        // The first round sets the measure, so handlers that are added once and kept don't count
        // as leaks.
        if (round == 0) handlers = Dispatcher::HandlerCount();
    }
    EXPECT_EQ(Dispatcher::HandlerCount(), handlers);

    test.Run("quit");
    EXPECT_EQ(Dispatcher::HandlerCount(), handlersBefore);
}
