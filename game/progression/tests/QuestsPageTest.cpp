// The quests window without data binding, put into the real hangar.
#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/content/Template.h"
#include "game/playtest/Playtest.h"
#include "game/playtest/Screen.h"

// The amount of 0 makes the quest complete from the start, so its reward can be claimed without
// playing.
TEST(QuestsPage, ClaimsEachRewardOnceAndAgainAfterAFailure) {
    playtest::Playtest test;
    test.Run(R"(
        data quests groups [[{"action": "Play", "amount": 0, "reward": {"currency": "Silver", "value": 500}}]]
        start
        remember silver silver
        remember gold gold
    )");
    test.Host().Get<engine::Container>().Create(
        *engine::Content::Current().Resource<engine::Template>("Progression/QuestsPage"),
        playtest::FindElements("MainMenu").at(0));
    // The badge begins at 2, one waiting reward and one unseen quest, and falls to 1 once MarkSeen
    // has run. The second tap on the row works only if the failed request led to an enabled button
    // again.
    test.Run(R"(
        wait text:QuestsPage/Badge/Text = 2
        wait text:QuestsPage/Badge/Text = 1
        game-server off
        tap Rows/Claim
        wait 1
        game-server on
        tap Rows/Claim
        wait silver = $silver + 500
        tap All/Claim
        wait gold = $gold + 3
        wait no QuestsPage/Badge
    )");
    // Rebuild sets the buttons from the models, so claimed rewards must leave them disabled.
    for (engine::SceneObject* button : playtest::FindElements("QuestsPage/Claim"))
        EXPECT_EQ(playtest::WhyNotTappable(*button), "it is disabled");
}
