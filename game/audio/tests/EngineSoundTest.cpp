/*
 * Sets engine speeds by hand and checks how loud and how fast the two loops play, then checks in a
 * battle that the idle loop stops on death and returns after the respawn.
 */
#include "engine/services/Container.h"
#include "game/audio/tests/AudioTest.h"
#include "game/audio/vehicle/EngineSound.h"

namespace {

using EngineSoundTest = AudioTest;

TEST_F(EngineSoundTest, CrossfadesItsLoopsWithTheEngineSpeed) {
    test.Run("start");
    auto& sound =
        test.Host().Get<engine::Container>().Add<EngineSound>(engine::SceneObject::Create("Engine"));
    sound.clips = {Clip("loop low"), Clip("loop high")};
    // The wait lets the sound take over the new speed. Looking up the clip throws when it is not
    // playing, so a loop faded to 0 must keep running.
    const auto mixAt = [&](float rpm, const char* clip) {
        sound.RPM = rpm;
        Wait(0.1);
        const engine::SoundSource& source = *Playing(clip).at(0);
        return std::pair(source.volume, source.pitch);
    };
    const auto [full, natural] = mixAt(720, "loop low");
    EXPECT_GT(full, 0);
    EXPECT_FLOAT_EQ(natural, 1);
    EXPECT_EQ(mixAt(720, "loop high").first, 0);

    // Between the loops, at 840, the low one is sped up and the high one slowed down, so that both
    // match the same engine speed.
    EXPECT_NEAR(mixAt(840, "loop high").first, full / 2, 1e-3f) << "halfway through its fade-in";
    EXPECT_LT(mixAt(840, "loop high").second, 1);
    EXPECT_GT(mixAt(840, "loop low").second, 1);
    EXPECT_NEAR(mixAt(975, "loop low").first, full / 2, 1e-3f) << "halfway through its fade-out";
    EXPECT_EQ(mixAt(1200, "loop low").first, 0);

    sound.SetPitch(0.4f);
    EXPECT_FLOAT_EQ(sound.RPM, 720);
    sound.Stop();
    EXPECT_FALSE(IsPlaying("loop"));
}

TEST_F(EngineSoundTest, RunsAgainAfterARespawn) {
    test.Run("data options GameData/respawnTime 2\nstart\ninclude parts/enter-battle\nwait 1");
    ASSERT_TRUE(IsPlaying("Idle"));
    test.Run("hit 100\nwait alive = 0");
    EXPECT_FALSE(IsPlaying("Idle"));
    test.Run("wait alive = 1\nwait 0.5");
    EXPECT_TRUE(IsPlaying("Idle")) << "also when it stood still";
}

}  // namespace
