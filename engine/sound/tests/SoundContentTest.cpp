/*
 * Follows sound data from files to playing sources, then tests the parts of that path alone: the
 * gains of a mixer, the WAV and OGG coders, and packed clips. The content tests pack small files,
 * load them through Content and place templates in a World. The damage tests cut or overwrite
 * bytes that were valid, and expect an Error or, in a playing source, silence.
 */
#include <gmock/gmock.h>

#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "engine/base/tests/LogRecorder.h"
#include "engine/content/Template.h"
#include "engine/content/tests/SmallContent.h"
#include "engine/sound/tests/SoundTest.h"

namespace engine {
namespace {

using testing::HasSubstr;

std::string FileOf(const Wave& wave) {
    const std::vector<std::byte> file = EncodeWav(wave);
    return std::string(AsText(file));
}

TEST(SoundContent, SoundsAndGroupsComeFromFiles) {
    SmallContent files = {
        {"resources/shot.wav", FileOf(Tone(400, 0.5f))},
        {"resources/main.mixer.json",
         R"({"groups": [{"name": "All", "volume": "all"}, {"name": "Music", "parent": "All", "decibels": -6}]})"},
        {"resources/Radio.template.json",
         R"({"components": {"SoundSource": {"clip": "shot", "group": "main:Music", "playOnEnable": true,
             "rolloff": "Custom", "rolloffCurve": [[0, 1], [1, 0]]}}})"}};
    World world;
    Content content;
    const auto mixer = content.Resource<SoundMixer>("main");
    ASSERT_TRUE(mixer);
    SceneObject& radio = content.Resource<Template>("Radio")->Copy().Place();
    const SoundSource& source = *radio.Get<SoundSource>();
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_FLOAT_EQ(source.clip->Length(), 0.5f);
    // "main:Music" names the mixer resource before the colon and the group in it after the colon.
    EXPECT_EQ(source.group, mixer->Group("Music"));
    EXPECT_EQ(source.rolloffCurve.Keys().size(), 2u);
}

TEST(SoundContent, AClipOfAClosedBundleIsSilence) {
    SmallContent files = {
        {"songs.bundle/march.wav", FileOf(Tone(400, 0.5f))},
        {"props.bundle/Radio.template.json", R"({"components": {"SoundSource": {"clip": "/songs/march"}}})"}};
    World world;
    Content content;
    // Opens the props alone. The bundle with the march stays closed, so the template's clip path
    // leads nowhere and the source gets a clip of length 0.
    const auto props = WaitFor(content.OpenFile(files.Folder("packed/Android/props")));
    const auto radios = WaitFor(props->LoadAll<Template>());
    ASSERT_EQ(radios.size(), 1u);
    EXPECT_EQ(radios[0]->Copy().Place().Get<SoundSource>()->clip->Length(), 0);
}

TEST(SoundContent, RejectsInvalidFiles) {
    SmallContent files;
    files.Write("resources/broken.wav", "RIFF....WAVEfmt ");
    files.Write("resources/main.mixer.json", R"({"groups": [{"name": "Music", "parent": "All"}]})");
    std::string errors;
    // Packing goes on after a bad file, so one run reports both the broken wave and the undeclared
    // parent.
    for (const std::string& error : files.Pack().errors)
        errors += error + "\n";
    EXPECT_THAT(errors, HasSubstr("broken.wav"));
    EXPECT_THAT(errors, HasSubstr("no group \"All\" is declared before \"Music\""));
}

TEST(SoundMixer, MultipliesTheGainsOfNestedGroups) {
    SoundMixer mixer({{.name = "All", .volume = "all"},
                      {.name = "Music", .parent = "All", .volume = "musicVolume"},
                      {.name = "Voice", .decibels = -20}});
    const auto music = mixer.Group("Music");
    EXPECT_EQ(music->Gain(), 1);
    EXPECT_TRUE(mixer.SetVolume("musicVolume", -20));
    EXPECT_TRUE(mixer.SetVolume("all", -20));
    EXPECT_FLOAT_EQ(mixer.Volume("musicVolume"), -20);
    // -20 dB is a gain of 10^(-20 / 20) = 0.1, and the group's own gain is multiplied by its
    // parent's: 0.1 * 0.1 = 0.01.
    EXPECT_NEAR(music->Gain(), 0.01f, 1e-5f);
    EXPECT_NEAR(mixer.Group("Voice")->Gain(), 0.1f, 1e-5f);
    mixer.SetVolume("all", -80);
    // By the formula -80 dB would still leave 0.0001; it counts as full silence instead.
    EXPECT_EQ(music->Gain(), 0);
    EXPECT_FALSE(mixer.SetVolume("sfxVolume", 0) || mixer.SetVolume("", 0) || mixer.Group("Engine"));
}

TEST(Wave, RoundTrips) {
    for (const int channels : {1, 2}) {
        const Wave wave = Tone(300, 0.1f, channels);
        const Wave read = DecodeWave(EncodeWav(wave));
        EXPECT_EQ(read.rate, wave.rate);
        EXPECT_EQ(read.channels, channels);
        ASSERT_EQ(read.samples.size(), wave.samples.size());
        // One step of 16 bits is about 0.00003, so the tolerance leaves room for rounding and
        // little else.
        EXPECT_NEAR(read.samples[57], wave.samples[57], 1e-4f);
    }
    const ClipData song = MakeClipData(Tone(300, 7));
    EXPECT_NEAR(DecodeWave(song.bytes).Seconds(), 7, 0.001f) << "an OGG file of its own";
    EXPECT_EQ(MakeClipData(Tone(300, 7)).bytes, song.bytes) << "packing the same gives the same";
}

TEST(Wave, RefusesDamagedFiles) {
    std::vector<std::byte> wav = EncodeWav(Tone(300, 0.1f));
    ClipData song = MakeClipData(Tone(300, 7));
    // 11 bytes are one short of the RIFF header, 12 are that header without a chunk, and 30 end
    // within the format chunk.
    for (const std::size_t size : {0u, 11u, 12u, 30u, 40u})
        EXPECT_THROW(DecodeWave(std::span(wav).first(size)), Error) << size;
    wav[22] = std::byte{9};  // channels
    EXPECT_THROW(DecodeWave(wav), Error);
    EXPECT_THROW(DecodeWave(std::span(song.bytes).first(100)), Error);

    ByteWriter packed;
    WriteClip(packed, song);
    EXPECT_EQ(ReadClip(packed.bytes).frames, song.frames);
    packed.bytes.resize(packed.bytes.size() / 2);
    EXPECT_THROW(ReadClip(packed.bytes), Error);
}

using BrokenSong = SoundTest;

TEST_F(BrokenSong, GivesOneLineAndSilence) {
    const LogRecorder errors(LogLevel::Error);
    ClipData damaged = MakeClipData(Tone(300, 7));
    // Only the bytes are spoiled, not the other fields of the clip data. The damage shows when the
    // clip is played, and the second Play() must not log it again.
    std::fill(damaged.bytes.begin(), damaged.bytes.end(), std::byte{7});
    SoundSource& source = AddSource(Wave());
    source.clip = std::make_shared<SoundClip>(damaged);
    source.Play();
    EXPECT_EQ(Rms(Record(0.3f)), 0);
    source.Play();
    Record(0.1f);
    EXPECT_EQ(errors.Lines().size(), 1u);
}

}  // namespace
}  // namespace engine
