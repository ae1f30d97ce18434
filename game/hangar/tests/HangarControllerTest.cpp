// The hangar's start, in the real game.
#include <gtest/gtest.h>

#include "game/hangar/HangarController.h"
#include "game/model/GameData.h"
#include "game/playtest/Playtest.h"

namespace {

TEST(HangarControllerTest, RefuelsForTheTimeAwayUpToAFullTank) {
    playtest::Playtest test;
    // One unit of fuel takes 600 seconds, so 30 minutes add 3 to the 1 at the start. The upper
    // bound of 5 leaves room for the time the test itself takes.
    test.Run("player Fuel 1\ndata options HangarController/refuellingTime 600\nstart");
    test.Run("skip 30 minutes\nrestart\nexpect fuel >= 4\nexpect fuel < 5");
    test.Run("skip 2 days\nrestart\nexpect fuel = 10");
    // A negative amount must not drain the tank.
    HangarController::Instance->RefuelByTime(-0.5);
    test.Run("expect fuel = 10");
}

TEST(HangarControllerTest, AnImportantUpdateStopsTheStartAtItsWindow) {
    playtest::Playtest test;
    test.Run("player EULA true\nlaunch");
    // The flag has to be set once the controller exists but before its start has finished.
    ASSERT_TRUE(test.Host().RunUntil([] { return bool(HangarController::Instance); }));
    GameData::Instance->SetImportantUpdate(true);
    test.Run("wait window = UpdateWindow\nwait 3\nlook update\nexpect no Battle");
    EXPECT_FALSE(HangarController::Instance->IsInitialized());
}

}  // namespace
