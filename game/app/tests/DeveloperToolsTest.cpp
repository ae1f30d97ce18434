#include <gmock/gmock.h>

#include "engine/content/Template.h"
#include "game/app/developer/DebugPanel.h"
#include "game/playtest/Playtest.h"

TEST(DebugPanel, ShowsMessagesLoggedAfterCreation) {
    playtest::Playtest test;
    test.Run("start");
    DebugPanel::Log("lost");
    EXPECT_THAT(test.Host().TakeErrors(), testing::ElementsAre("Instance = NULL. Cant Log to DebugPanel!"));

    test.Host().Get<engine::Container>().Create(
        *engine::Content::Current().Resource<engine::Template>("Developer/DebugPanel"));
    DebugPanel::Log("kept");
    test.Run(R"(
        wait text:DebugPanel/Lines = "kept*"
        tap DebugPanel/Clear
        expect text:DebugPanel/Lines = ""
        tap DebugPanel/Toggle
        expect no DebugPanel/Clear
    )");
}
