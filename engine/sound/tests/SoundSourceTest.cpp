/*
 * Plays sources and judges them by what comes out: the level, the pitch, or the amplitude of one
 * frequency. Tests on the fixture advance world and device together through Record(), 0.02 seconds
 * at a time, so the recorded seconds add up to a position in the clip. RecordSettled() discards
 * 0.1 seconds first, and these count toward that position too. The last tests step the world
 * themselves, with a device that plays into nowhere or with none at first.
 */
#include <set>
#include <thread>

#include "engine/sound/Voices.h"
#include "engine/sound/tests/SoundTest.h"

namespace engine {
namespace {

using testing::FloatNear;

using SoundSourceTest = SoundTest;

TEST_F(SoundSourceTest, PlaysAClipOnceAndAtItsPitch) {
    SoundSource& source = AddSource(Tone(400, 0.5f));
    EXPECT_EQ(Rms(Record(0.1f)), 0);
    EXPECT_TRUE(source.Play() && source.IsPlaying());
    const Wave recorded = Record(0.4f);
    EXPECT_THAT(Frequency(recorded), FloatNear(400, 10));
    EXPECT_GT(Rms(recorded), 0.1f);
    Record(0.2f);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(Rms(Record(0.1f)), 0);

    source.loop = true;
    // Twice the pitch is half the length: one pass takes 0.25 seconds, so only looping keeps the
    // source playing through the 0.6 seconds below.
    source.pitch = 2;
    source.Play();
    world.SetTimeScale(0);  // the game stands still, its sounds don't
    Record(0.6f);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_THAT(Frequency(Record(0.4f)), FloatNear(800, 20));
    source.Stop();
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_LT(Rms(RecordSettled(0.1f)), 0.001f);

    // The frame before it was longer than the clip: that is no reason to leave it out.
    source.loop = false;
    source.Play();
    world.Step(1);
    EXPECT_GT(Rms(device.Record(0.1f)), 0.1f);
}

TEST_F(SoundSourceTest, NeverClicks) {
    // A clip of 8 seconds is streamed from compressed data, so its fades are checked as well as
    // those of a short clip.
    for (const float seconds : {1.0f, 8.0f}) {
        SoundSource& source = AddSource(Tone(130, seconds));
        source.loop = true;
        Wave recorded{44100, 2, {}};
        const auto record = [&](float forSeconds) {
            const Wave next = Record(forSeconds);
            recorded.samples.insert(recorded.samples.end(), next.samples.begin(), next.samples.end());
        };
        const auto play = [&] { source.Play(), record(0.26f); };
        play();
        source.Stop();
        record(0.1f);
        play();
        for (const float volume : {0.0f, 1.0f}) {
            source.volume = volume;
            record(0.14f);
        }
        play();
        source.SetEnabled(false);
        record(0.2f);
        float steepest = 0;
        // The recording is interleaved stereo, so i - 2 is the same channel one frame earlier. A
        // gain that jumps makes a far larger step there than the gentle slope of a 130 Hz tone.
        for (std::size_t i = 2; i < recorded.samples.size(); ++i)
            steepest = std::max(steepest, std::abs(recorded.samples[i] - recorded.samples[i - 2]));
        EXPECT_LT(steepest, 0.012f) << "the tone alone has 0.006; a clip of " << seconds << " seconds";
    }
}

TEST_F(SoundSourceTest, LoopingCanChangeDuringPlayback) {
    for (const float seconds : {0.5f, 7.0f}) {
        SoundSource& source = AddSource(Tone(400, seconds));
        source.loop = true;
        source.Play();
        Record(0.1f);
        source.loop = false;
        Record(seconds + 0.5f);
        EXPECT_FALSE(source.IsPlaying());
        source.Play();
        Record(0.1f);
        // Switched on in mid-pass, this must carry the sound over the end of the clip, or the last
        // recording would be silent.
        source.loop = true;
        Record(seconds + 0.5f);
        EXPECT_GT(Rms(Record(0.1f)), 0.1f);
        source.Stop();
        Record(0.2f);
    }
}

TEST_F(SoundSourceTest, EndsAlsoWhenTheDeviceHangs) {
    SoundSource& source = AddSource(Tone(400, 0.5f));
    source.Play();
    // Runs 4 seconds of game time for a clip of 0.5. The device's position stands still, so the
    // end has to come from the world's clock.
    for (int i = 0; i < 200; ++i)
        world.Step(0.02);  // and nothing is taken from the device
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundSourceTest, PlayFailsWhileDisabledOrInactive) {
    SoundSource& source = AddSource(Tone(400, 1));
    source.GetObject().SetActive(false);
    EXPECT_FALSE(source.Play() || source.PlayOnce(source.clip));
    source.GetObject().SetActive(true);
    // Set when the source is already enabled, so it does nothing until SetEnabled(true) below.
    source.playOnEnable = true;
    EXPECT_FALSE(source.IsPlaying());
    source.SetEnabled(false);
    EXPECT_FALSE(source.Play());
    source.SetEnabled(true);
    EXPECT_TRUE(source.IsPlaying());
    Record(0.1f);
    source.GetObject().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_LT(Rms(RecordSettled(0.1f)), 0.001f);

    SoundSource& silent = AddSource(Wave());
    EXPECT_TRUE(silent.Play()) << "a source without a sound plays silence";
    // Without a clip Play() still succeeds, but nothing counts as playing afterwards.
    silent.clip = nullptr;
    EXPECT_TRUE(silent.Play());
    EXPECT_FALSE(silent.IsPlaying());
    silent.Play();
    silent.GetObject().DestroyNow();
    Record(0.1f);
}

TEST_F(SoundSourceTest, IsSpatializedAtItsObject) {
    SoundSource& source = AddSource(Tone(400, 1), {-5, 0, 0});
    source.loop = true;
    source.spatialBlend = 1;
    // At 5 units the source is right at its minimum distance and heard in full, which makes it the
    // reference for the falloff below.
    source.minDistance = 5;
    source.Play();
    const Wave left = RecordSettled(0.2f);
    EXPECT_GT(Rms(left, 0), 4 * Rms(left, 1));
    listener.SetRotation(Quaternion::Euler(0, 180, 0));
    const Wave right = RecordSettled(0.2f);
    EXPECT_GT(Rms(right, 1), 4 * Rms(right, 0));
    // Four times as far: the gain is minDistance / distance = 5 / 20 = 0.25.
    source.GetObject().SetPosition({-20, 0, 0});
    EXPECT_THAT(Rms(RecordSettled(0.2f)) / Rms(right), FloatNear(0.25f, 0.03f));
    listener.DestroyNow();
    EXPECT_LT(Rms(RecordSettled(0.1f)), 0.001f) << "nobody hears it";
    source.spatialBlend = 0;
    const Wave everywhere = RecordSettled(0.2f);
    EXPECT_THAT(Rms(everywhere, 0), FloatNear(Rms(everywhere, 1), 0.001f));
}

TEST_F(SoundSourceTest, IsPannedInMonoAndStereo) {
    for (const int channels : {1, 2}) {
        SoundSource& source = AddSource(Tone(400, 1, channels));
        source.pan = 1;
        source.Play();
        const Wave right = RecordSettled(0.2f);
        EXPECT_GT(Rms(right, 1), 0.1f);
        EXPECT_GT(Rms(right, 1), 10 * Rms(right, 0)) << channels << " channels";
        source.GetObject().DestroyNow();
        Record(0.1f);
    }
}

TEST_F(SoundSourceTest, HasADopplerShift) {
    SoundSource& source = AddSource(Tone(1000, 1), {0, 0, 200});
    source.loop = true;
    source.spatialBlend = 1;
    // The whole path lies within the minimum distance, so the level stays the same and only the
    // pitch changes.
    source.minDistance = 1000;
    source.Play();
    SoundSource& between = AddSource(Tone(400, 10));
    between.volume = 0;
    between.Play();
    source.PlayOnce(std::make_shared<SoundClip>(Wave{8000, 1, std::vector<float>(16000)}));
    Wave coming{44100, 2, {}};
    for (int i = 0; i < 100; ++i) {
        // Each step covers 0.686 units in 0.02 seconds, or 34.3 per second toward the listener, a
        // tenth of the speed of sound. The pitch rises to 1000 / (1 - 0.1) = 1111 Hz.
        source.GetObject().SetPosition({0, 0, 200 - static_cast<float>(i) * 0.02f * 34.3f});
        const Wave next = Record(0.02f);
        if (i >= 50) coming.samples.insert(coming.samples.end(), next.samples.begin(), next.samples.end());
    }
    EXPECT_THAT(Frequency(coming), FloatNear(1111, 15));
    // A jump of more than 300 units within a frame. Its effect on the pitch must be gone after a
    // second of standing still.
    source.GetObject().SetPosition({0, 0, -200});
    Record(1);
    EXPECT_THAT(Frequency(Record(0.5f)), FloatNear(1000, 5));

    // Where it was when it last sounded tells no speed.
    source.Stop();
    Record(0.5f);
    // If these 2 units counted as the movement of one frame, they would be 100 per second and
    // raise the pitch to about 1400 Hz.
    source.GetObject().SetPosition({0, 0, -198});
    source.Play();
    EXPECT_THAT(Frequency(Record(0.1f)), FloatNear(1000, 25));
}

TEST(SoundSettings, FadeWithTheDistance) {
    SoundSettings settings;
    settings.minDistance = 10;
    settings.maxDistance = 50;
    const Curve half = Curve::Linear(0, 1, 1, 0.5f);
    // With distances 10 and 50, logarithmic gives 10 / 20 = 0.5 and stops falling at 10 / 50 =
    // 0.2. Linear gives (50 - 30) / (50 - 10) = 0.5. A custom curve is read at distance /
    // maxDistance: 25 / 50 = 0.5 gives 0.75, and beyond 1 its last value holds.
    struct {
        SoundRolloff rolloff;
        float distance, gain;
    } const cases[] = {
        {SoundRolloff::Logarithmic, 5, 1},      {SoundRolloff::Logarithmic, 20, 0.5f},
        {SoundRolloff::Logarithmic, 500, 0.2f}, {SoundRolloff::Linear, 10, 1},
        {SoundRolloff::Linear, 30, 0.5f},       {SoundRolloff::Linear, 500, 0},
        {SoundRolloff::Custom, 25, 0.75f},      {SoundRolloff::Custom, 500, 0.5f},
    };
    settings.GetCurve(SoundCurve::CustomRolloff) = half;
    for (const auto& one : cases) {
        settings.rolloff = one.rolloff;
        EXPECT_FLOAT_EQ(settings.GainAt(one.distance), one.gain)
            << NameOf(one.rolloff) << " at " << one.distance;
    }
    settings.spatialBlend = 1;
    EXPECT_EQ(settings.SpatialBlendAt(50), 1);
    settings.GetCurve(SoundCurve::SpatialBlend) = half;
    settings.GetCurve(SoundCurve::Spread) = half;
    EXPECT_EQ(settings.SpatialBlendAt(50), 0.5f);
    // The curve's value is a share of the full circle: 1 at distance 0 makes 360 degrees.
    EXPECT_EQ(settings.SpreadAt(0), 360);
}

TEST_F(SoundSourceTest, MixesOneShotsWithItsClip) {
    SoundSource& source = AddSource(Tone(400, 1));
    source.Play();
    const auto click = std::make_shared<SoundClip>(Tone(400, 0.3f));
    // The same tone started in the same frame is in phase with the clip, so the amplitudes add up
    // to 1 + 0.5 = 1.5 times the clip alone.
    source.PlayOnce(click, 0.5f);
    const float both = Rms(RecordSettled(0.1f));
    Record(0.3f);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_THAT(both / Rms(Record(0.1f)), FloatNear(1.5f, 0.1f));
}

TEST_F(SoundSourceTest, EachPlayIsAnotherTakeAtAnotherPitch) {
    SoundSource& source = AddSource(Wave());
    std::vector<ClipData> takes;
    for (const float hertz : {300.0f, 600.0f, 1200.0f})
        takes.push_back(MakeClipData(Tone(hertz, 0.2f)));
    source.clip = std::make_shared<SoundClip>(takes);
    source.pitchVariation = 0.1f;
    std::set<int> octaves, pitches;
    int last = -1;
    for (int i = 0; i < 12; ++i) {
        source.Play();
        const float pitch = Frequency(RecordSettled(0.1f));
        // The takes of 300, 600 and 1200 Hz give 0, 1 and 2. Rounding absorbs the variation, as a
        // tenth of the pitch is only about 0.14 octaves.
        const int octave = static_cast<int>(std::lround(std::log2(pitch / 300)));
        EXPECT_NE(octave, last) << "the same take twice in a row";
        // Counting crossings over 0.1 seconds is exact to about 10 Hz, or 3% of 300, which adds to
        // the variation of 0.1.
        EXPECT_THAT(pitch / (300 * std::exp2(static_cast<float>(octave))), FloatNear(1, 0.13f));
        octaves.insert(last = octave);
        pitches.insert(static_cast<int>(pitch));
    }
    EXPECT_EQ(octaves.size(), 3u);
    EXPECT_GT(pitches.size(), 6u);
}

TEST_F(SoundSourceTest, DistanceDullsASoundAndSoDoesBeingBehind) {
    Wave both = Tone(300, 1);
    // Tone() makes 8000 samples per second, which can't hold anything above 4 kHz; the 9 kHz part
    // needs a higher rate.
    both.rate = 44100;
    both.samples.resize(44100);
    for (std::size_t i = 0; i < both.samples.size(); ++i)
        both.samples[i] =
            0.3f * (std::sin(static_cast<float>(i) * 0.0427f) + std::sin(static_cast<float>(i) * 1.282f));
    SoundSource& source = AddSource(both, {0, 0, 2});  // 300 Hz and 9 kHz
    source.loop = true;
    source.spatialBlend = 1;
    source.minDistance = 1000;
    source.Play();
    // A ratio within one recording, so a change of the overall level cancels out and only the
    // filtering shows.
    const auto treble = [&] {
        const Wave heard = RecordSettled(0.2f);
        return AmplitudeAt(heard, 9000) / AmplitudeAt(heard, 300);
    };
    const float near = treble();
    source.GetObject().SetPosition({0, 0, -2});
    EXPECT_LT(treble(), near * 0.4f);
    source.GetObject().SetPosition({0, 0, 130});
    EXPECT_LT(treble(), near * 0.35f);
    source.bypassListenerEffects = true;
    EXPECT_THAT(treble() / near, FloatNear(1, 0.1f));
}

TEST_F(SoundSourceTest, AZoneReverberates) {
    auto& zone = SceneObject::Create("hall").Add<ReverbZone>();
    zone.reverb = {.gain = 1, .decay = 3, .damping = 0, .delay = 0.01f};
    SoundSource& source = AddSource(Tone(400, 0.2f));
    // The clip is over after 0.2 seconds, so the level taken from 0.5 to 0.7 seconds is the reverb
    // alone. The last 6 seconds let it die away before the next measurement.
    const auto tail = [&] {
        source.Play();
        Record(0.5f);
        const float level = Rms(Record(0.2f));
        Record(6);
        return level;
    };
    const float full = tail();
    EXPECT_GT(full, 0.002f);
    source.reverbMix = 0.25f;
    EXPECT_THAT(tail() / full, FloatNear(0.25f, 0.08f));
    source.bypassReverbZones = true;
    EXPECT_LT(tail(), full / 50);
    source.bypassReverbZones = false;
    listener.SetPosition({0, 0, 40});
    EXPECT_LT(tail(), full / 50) << "outside of it";
}

TEST_F(SoundSourceTest, MusicStepsBackForTheVoice) {
    const SoundMixer mixer({{.name = "Voice"}, {.name = "Music", .duckedBy = "Voice"}});
    SoundSource& music = AddSource(Tone(300, 1));
    music.group = mixer.Group("Music");
    music.loop = true;
    music.Play();
    const float alone = AmplitudeAt(RecordSettled(0.2f), 300);
    SoundSource& voice = AddSource(Tone(1000, 1));
    voice.group = mixer.Group("Voice");
    voice.Play();
    Record(0.5f);
    EXPECT_THAT(AmplitudeAt(Record(0.2f), 300) / alone, FloatNear(0.5f, 0.05f));
    // The voice ended 1 second after its start, so by the next check the music has had over a
    // second to come back.
    Record(1.5f);
    EXPECT_THAT(AmplitudeAt(Record(0.2f), 300) / alone, FloatNear(1, 0.05f));
}

TEST_F(SoundSourceTest, VoicesGoToTheHighestPriority) {
    const auto tone = std::make_shared<SoundClip>(Tone(200, 1));
    for (int i = 0; i < 300; ++i) {
        SoundSource& other = AddSource(Wave());
        other.clip = tone;
        other.volume = 0.02f;
        other.loop = true;
        other.Play();
    }
    SoundSource& voice = AddSource(Tone(1000, 1));
    voice.volume = 0.01f;  // quieter than all others
    voice.loop = true;
    voice.Play();
    // Among equal priorities the louder sources win the voices, so this one isn't heard. The
    // others play at 200 Hz and don't disturb the measurement at 1000.
    EXPECT_LT(AmplitudeAt(RecordSettled(0.2f), 1000), 0.0005f);
    voice.priority = 0;
    EXPECT_GT(AmplitudeAt(RecordSettled(0.2f), 1000), 0.002f);
}

TEST_F(SoundSourceTest, LongClipsAreStreamed) {
    Wave music = Tone(300, 7, 2);
    const Wave end = Tone(900, 1, 2);
    music.samples.insert(music.samples.end(), end.samples.begin(), end.samples.end());
    SoundSource& source = AddSource(music);
    ASSERT_TRUE(source.clip->Data()->compressed);
    // As 16-bit PCM each sample would take 2 bytes, so this asks for less than an eighth of that
    // size.
    EXPECT_LT(source.clip->Data()->bytes.size(), music.samples.size() / 4);
    source.loop = true;
    source.Play();
    // Ends 6.6 seconds into the clip, just before the change to 900 Hz at 7. The next recording
    // starts at 7.1 and ends at 7.9, and the last one starts at 8.1, after the loop.
    EXPECT_THAT(Frequency(RecordSettled(6.5f)), FloatNear(300, 3));
    Record(0.5f);
    EXPECT_THAT(Frequency(Record(0.8f)), FloatNear(900, 10));
    Record(0.2f);
    EXPECT_THAT(Frequency(Record(1)), FloatNear(300, 5)) << "from the start again";
    source.loop = false;
    source.Play();
    Record(8.5f);
    EXPECT_FALSE(source.IsPlaying());
}

// OpenAL's device that plays into nowhere, for machines without a sound card.
const int nowhere = setenv("ALSOFT_DRIVERS", "null", 1);

TEST(SoundThroughSpeakers, StreamsOnItsOwnThread) {
    World world;
    SoundDevice device;
    ASSERT_TRUE(device.IsOpen());
    SoundSource& source = SceneObject::Create("thing").Add<SoundSource>();
    for (const float seconds : {7.0f, 0.5f}) {
        source.clip = std::make_shared<SoundClip>(Tone(400, seconds));
        source.Play();
        for (int i = 0; i < 10; ++i)
            world.Step(0.001);
        EXPECT_TRUE(source.IsPlaying());
    }
    world.Pause(true);
    world.Pause(false);
}

TEST(SoundThroughSpeakers, GoesOnAfterTheOutputVanished) {
    World world;
    SoundDevice device;
    SoundSource& source = SceneObject::Create("thing").Add<SoundSource>();
    source.clip = std::make_shared<SoundClip>(Tone(400, 7));
    source.Play();
    world.Step(0.02);
    // Acts as if the output were lost. The next step drops the voices, and later steps have to
    // open new ones.
    Voices::Current()->Abandon();
    world.Step(0.02);
    EXPECT_FALSE(Voices::Current());
    // At most 4 seconds of game time pass here, so the 7-second clip can't have ended before the
    // check.
    for (int i = 0; i < 200 && !Voices::Current(); ++i) {
        world.Step(0.02);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    ASSERT_TRUE(Voices::Current());
    world.Step(0.02);
    EXPECT_TRUE(source.IsPlaying());
}

TEST(SoundWithoutDevice, TakesTheSameTime) {
    World world;
    SoundSource& source = SceneObject::Create("thing").Add<SoundSource>();
    source.clip = std::make_shared<SoundClip>(Tone(400, 1));
    source.Play();
    // 49 steps make 0.98 seconds, just short of the clip's end; 3 more make 1.04, just past it.
    for (int i = 0; i < 49; ++i)
        world.Step(0.02);
    EXPECT_TRUE(source.IsPlaying());
    for (int i = 0; i < 3; ++i)
        world.Step(0.02);
    EXPECT_FALSE(source.IsPlaying());
    source.loop = true;
    source.Play();
    SoundDevice device(SoundOutput::Memory);  // what plays goes on through a device that comes later
    world.Step(0.02);
    EXPECT_GT(Rms(device.Record(0.1f)), 0.1f);
}

}  // namespace
}  // namespace engine
