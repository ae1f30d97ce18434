// A playtest that can't fail is worth nothing: each way to fail is shown here.
#include <atomic>
#include <gmock/gmock.h>
#include <thread>

#include "engine/interface/Label.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Selectable.h"
#include "game/playtest/Playtest.h"
#include "game/playtest/Screen.h"
#include "game/playtest/battle/BattleRun.h"
#include "game/ui/localization/Localizer.h"

using namespace playtest;
using testing::HasSubstr;

namespace {

// Only engine::Error is caught; another exception ends the test. A script that passes gives "no
// failure", which none of the expected substrings match.
std::string FailureOf(Playtest& test, std::string_view script) {
    try {
        test.Run(script);
    } catch (const engine::Error& error) {
        return error.what();
    }
    return "no failure";
}

TEST(Playtest, FailsWhereAPlayerWould) {
    Playtest test;
    test.Run("player Silver 4321\nstart\nexpect silver = 4321\nexpect server:Silver = silver\nlook hangar");
    EXPECT_THAT(FailureOf(test, "\nexpect silver < 4000 + 321"),
                HasSubstr("script:2: expect silver < 4000 + 321: it is \"4321\""));
    // Both sides are the same misspelt name, so comparing them as plain text would pass.
    EXPECT_THAT(FailureOf(test, "expect silvr = silvr"), HasSubstr("no value silvr"));
    EXPECT_THAT(FailureOf(test, "tap Nothing"), HasSubstr("no such element"));

    engine::SceneObject& badge = *FindElements("MainMenu/Player").at(0);
    badge.Get<engine::Selectable>()->SetInteractable(false);
    EXPECT_THAT(FailureOf(test, "tap MainMenu/Player"), HasSubstr("disabled"));
    // Enabled again, so that the next tap can fail only because of the cover.
    badge.Get<engine::Selectable>()->SetInteractable(true);

    auto& cover = engine::UIRect::Create("Cover", *engine::UIRect::Of(*FindElements("MainMenu").at(0)));
    cover.Stretch();
    // The image has no sprite on purpose: it blocks the tap here and is one of the faults looked
    // for below.
    cover.GetObject().Add<engine::UIImage>();
    EXPECT_THAT(FailureOf(test, "tap MainMenu/Player"), HasSubstr("covered by"));

    auto& label = engine::UIRect::Create("Tiny", cover).GetObject().Add<engine::Label>();
    label.SetText(std::string(200, 'W'));
    engine::UIRect::Of(badge)->SetAnchoredPosition({-5000, 0});
    auto& list = engine::UIRect::Create("List", cover);
    list.GetObject().Add<engine::VerticalLayout>();
    auto& name = engine::UIRect::Create("Name", engine::UIRect::Create("Row", list));
    name.SetSizeDelta({100, 30});
    name.GetObject().Add<engine::Label>().SetText("Name");
    // The result is dropped; asking for the missing key is enough for the look to report it.
    Localizer::GetText("noSuchKey");
    // One look must report all five faults together, not stop at the first.
    EXPECT_THAT(FailureOf(test, "look faults"),
                testing::AllOf(HasSubstr("Cover has no sprite"), HasSubstr("overflows"),
                               HasSubstr("Row/Name is higher than its row"), HasSubstr("off the screen"),
                               HasSubstr("noSuchKey")));

    engine::LogError("expected");
    EXPECT_THAT(FailureOf(test, "wait 0"), HasSubstr("has logged: expected"));
}

TEST(Playtest, ABattleRepeatsWithItsSeedOnAnyLoad) {
    const auto play = [] {
        Playtest test({}, 5);
        const std::string figures = PlayBattle(test, {.seconds = 20});
        // Processor time differs between runs even with the same seed, so the figures are compared
        // only up to it.
        return figures.substr(0, figures.find("cpu_ms_per_s"));
    };
    const std::string figures = play();
    std::atomic<bool> isOver = false;
    std::vector<std::jthread> load;
    // Half the hardware threads are kept busy; with a count of 0 or 1 there is no load.
    for (unsigned i = 0; i < std::thread::hardware_concurrency() / 2; ++i)
        load.emplace_back([&] {
            while (!isOver) {
            }
        });
    EXPECT_EQ(play(), figures);
    // Must come before the end of the scope: the jthreads join there, and their loops watch only
    // this flag.
    isOver = true;
}

TEST(Playtest, GuestsArePlayersOfTheirOwnOnTheSameServer) {
    Playtest test;
    test.Run("start");
    const std::string host = test.Evaluate("id");
    // The gold is checked after a kill and a second start, so it must outlast the guest's first
    // session.
    test.Run("as guest\nstart\ngrant Gold 777\nkill\nstart\nexpect gold = 777");
    // The guest is still selected from the script above, while the host's id was read before the
    // switch.
    EXPECT_NE(test.Evaluate("id"), host);
    EXPECT_THAT(FailureOf(test, "expect gold = 1"), HasSubstr("777"));
    test.Run("as host\nexpect server:Gold != 777");
}

}  // namespace
