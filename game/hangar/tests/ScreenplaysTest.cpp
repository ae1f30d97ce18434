/*
 * Drives ScreenplaysSwitcher through its static operations and watches which sets are active and
 * which sources play. The game under test is not the title that uses screenplays, so one test
 * confirms that nothing happens, and the other installs the instance by hand. The waits let
 * OnStart run and the fades finish.
 */
#include <gmock/gmock.h>

#include "engine/services/Container.h"
#include "game/hangar/stage/Screenplays.h"
#include "game/playtest/Playtest.h"

namespace {

using namespace engine;

struct ScreenplaysTest : testing::Test {
    /// Three sets that last 10, 20 and 30; the second is for VIP players.
    ScreenplaysSwitcher& AddSwitcher() {
        test.Run("start");
        auto& switcher =
            test.Host().Get<Container>().Add<ScreenplaysSwitcher>(SceneObject::Create("Switcher"));
        for (const int time : {10, 20, 30}) {
            sets.emplace_back(SceneObject::Create("Set"));
            // The samples are silent. Each set has its own clip object, by which a test can find
            // the matching source.
            const auto clip = std::make_shared<SoundClip>(Wave{8000, 1, std::vector<float>(8000)});
            switcher.Screenplays.push_back(
                {.sceneObject = sets.back(), .isVip = time == 20, .time = time, .audioClip = clip});
        }
        return switcher;
    }
    std::vector<bool> Shown() const {
        return {sets[0]->IsActive(), sets[1]->IsActive(), sets[2]->IsActive()};
    }
    static std::vector<bool> Playing() {
        std::vector<bool> playing;
        for (const SoundSource* source :
             World::Current().Find<ScreenplaysAudio>()->GetObject().GetAllInChildren<SoundSource>())
            playing.push_back(source->IsPlaying());
        return playing;
    }

    playtest::Playtest test;
    std::vector<Handle<SceneObject>> sets;
};

TEST_F(ScreenplaysTest, DoNothingInThisTitle) {
    AddSwitcher();
    test.Run("wait 0.1");
    ScreenplaysSwitcher::SwitchScreenplay();
    // No switcher became the instance, so the count is 0, the switch returns early and the sets
    // stay as they were created.
    EXPECT_EQ(ScreenplaysSwitcher::CountSp(), 0);
    EXPECT_EQ(Shown(), (std::vector{true, true, true}));
}

TEST_F(ScreenplaysTest, FollowEachOtherWithACrossFadeAndSkipThoseForVipPlayers) {
    ScreenplaysSwitcher& switcher = AddSwitcher();
    // Must come before the first wait, because OnStart leaves at once when the switcher is not the
    // instance.
    ScreenplaysSwitcher::instance = switcher;  // as in their own title
    switcher.isLoop = true;
    test.Run("wait 0.1");
    EXPECT_EQ(Shown(), (std::vector{true, false, false}));

    ScreenplaysSwitcher::SwitchScreenplay();
    // Index 1 of the filtered list is the third set, since the VIP one was taken out. That also
    // explains the delay of 30 and just two sources.
    EXPECT_EQ(Shown(), (std::vector{false, false, true}));
    EXPECT_EQ(ScreenplaysSwitcher::Delay(), 30);
    // Right after the switch the old track is still fading, so both play. The default fade of 1
    // second is over within the wait of 2.
    EXPECT_EQ(Playing(), (std::vector{true, true}));
    test.Run("wait 2");
    EXPECT_EQ(Playing(), (std::vector{false, true}));

    // The index reaches 2, the count of the filtered list, and the loop takes it back to 0.
    ScreenplaysSwitcher::SwitchScreenplay();
    EXPECT_EQ(Shown(), (std::vector{true, false, false}));
    for (const SoundSource* source : World::Current().FindAll<SoundSource>()) {
        if (source->clip == switcher.Screenplays[0].audioClip)
            EXPECT_EQ(source->volume, 1) << "it had faded out";
    }

    ScreenplaysSwitcher::End();
    // The closing fade defaults to 3 seconds, or 150 frames, after which the audio object destroys
    // itself.
    test.Run("wait 6");
    EXPECT_EQ(World::Current().Find<ScreenplaysAudio>(), nullptr);
}

}  // namespace
