// Records what a player hears in a battle. VELLOA_MIX_FILE=/tmp/mix.wav keeps the recording.
#include <cmath>
#include <numeric>

#include "engine/base/Bytes.h"
#include "engine/sound/SoundDevice.h"
#include "engine/system/Settings.h"
#include "game/audio/tests/AudioTest.h"
#include "game/audio/voice/VoiceEventKey.h"
#include "game/vehicle/tests/shared/ProvingGround.h"

using namespace engine;

namespace {

// The sum starts from 0.0 and so runs in double, which keeps a long recording precise. An empty
// wave gives NaN.
float Rms(const Wave& wave) {
    const auto& samples = wave.samples;
    return std::sqrt(std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0) /
                     samples.size());
}

// The largest absolute sample, or 0 for an empty wave.
float Peak(const Wave& wave) {
    float peak = 0;
    for (const float sample : wave.samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

/// A click is an audible step between two samples, far larger than the steps around it.
int CountClicks(const Wave& wave) {
    constexpr std::size_t kWindow = 64;
    // Samples are interleaved in pairs, so this compares the first channel of a frame with that of
    // the frame before and needs a frame of at least 1.
    const auto step = [&](std::size_t frame) {
        return std::abs(wave.samples[2 * frame] - wave.samples[2 * frame - 2]);
    };
    int clicks = 0;
    // The bounds keep the whole window inside the wave: the earliest step looked at is that of
    // frame 1, the latest that of the last frame.
    for (std::size_t frame = kWindow + 1; frame + kWindow < wave.Frames(); ++frame) {
        if (step(frame) < 0.02f) continue;
        float around = 0;
        for (std::size_t i = 1; i <= kWindow; ++i)
            around = std::max({around, step(frame - i), step(frame + i)});
        // A step of 0.1 among steps of up to 0.02 counts, being above 0.08; among steps of 0.03 it
        // does not, as the threshold is then 0.12.
        if (step(frame) > 4 * around) ++clicks;
    }
    return clicks;
}

/// Runs the game for that time and records what it plays.
Wave RecordGame(SoundDevice& device, playtest::Client& client, double seconds) {
    // An empty recording brings the device's format, and the frames are appended to its samples.
    Wave mix = device.Record(0);
    // Game and device advance in turn, a frame at a time, so that each piece holds what the game
    // has just started.
    for (double time = 0; time < seconds; time += playtest::Client::kFrameSeconds) {
        client.Run(playtest::Client::kFrameSeconds / 2);  // one frame
        const Wave frame = device.Record(playtest::Client::kFrameSeconds);
        mix.samples.insert(mix.samples.end(), frame.samples.begin(), frame.samples.end());
    }
    return mix;
}

class MixTest : public AudioTest {
protected:
    void EnterBattle() {
        test.Run("start\ninclude parts/enter-battle");
        device.emplace(SoundOutput::Memory);
        ASSERT_TRUE(device->IsOpen());
    }

    Wave Record(double seconds) { return RecordGame(*device, test.Host(), seconds); }

    std::optional<SoundDevice> device;
};

struct GunnerMixTest : ProvingGround {};

}  // namespace

TEST_F(GunnerMixTest, TheOwnHitIsHeardAtAnyDistance) {
    EnterBattle();
    test.Host().Get<AudioDispatcher>().SetMusicVolume(0);
    SoundDevice device(SoundOutput::Memory);
    const auto loudnessOfHit = [&](float distance) {
        TankControllerVL& enemy = AddEnemy(At(0, 0, distance), 90);
        // So much armor keeps the enemy alive, and no explosion gets into the recording.
        enemy.SetMaxArmor(100000);
        Run(6);
        const int armor = enemy.Armor();
        EXPECT_TRUE(Mine().TargetAimed());
        Mine().DoPrimaryFireAsync();
        // Recording starts when the armor drops, so the longer flight to a far enemy does not
        // shift the measured 0.4 s.
        EXPECT_TRUE(test.Host().RunUntil([&] { return enemy.Armor() < armor; }));
        const float loudness = Rms(RecordGame(device, test.Host(), 0.4));
        // The near enemy has to be gone before the far one is placed on the same line.
        enemy.GetObject().DestroyNow();
        return loudness;
    };
    const float near = loudnessOfHit(25), far = loudnessOfHit(110);
    EXPECT_GT(far, 0.9f * near) << near << "; the engine alone makes three quarters of that";
}

TEST_F(MixTest, ABattleNeitherClipsNorClicks) {
    EnterBattle();
    test.Run("autopilot 80");
    const Wave mix = Record(60);
    if (const std::string file = Setting("mix_file"); !file.empty()) {
        const std::vector<std::byte> wav = EncodeWav(mix);
        WriteFile(file, engine::AsText(wav));
    }
    EXPECT_GT(Rms(mix), 0.02f);
    EXPECT_LE(Peak(mix), 1.001f);
    // Fewer than one sample in a thousand may exceed 0.9.
    EXPECT_LT(std::ranges::count_if(mix.samples, [](float sample) { return std::abs(sample) > 0.9f; }),
              std::ssize(mix.samples) / 1000)
        << "the limiter has little to do";
    EXPECT_EQ(CountClicks(mix), 0);
}

TEST_F(MixTest, TheEngineFollowsTheThrottleAndTheVoiceIsAboveIt) {
    // Set before the battle starts, so that no other tanks add to the loudness measured here.
    test.Run("data options GameData/maxPlayers 1");
    EnterBattle();
    Audio().SetMusicVolume(0);
    Record(6);  // the greeting
    const float idle = Rms(Record(1));
    Dispatcher::Send(EventId::VoiceRequired, VoiceEvent{VoiceEventKey::BattleEndTimeouted});
    const float voice = Rms(Record(1));
    // Thrown away, so that the voice line does not count towards the driving noise; the first
    // second of driving is dropped likewise.
    Record(2);
    test.Run("hold W");
    Record(1);
    const float driving = Rms(Record(1));

    EXPECT_GT(idle, 0.005f);
    EXPECT_GT(driving, idle * 1.3f);
    EXPECT_GT(voice, driving * 0.7f) << "for which the engine steps back by half";
}
