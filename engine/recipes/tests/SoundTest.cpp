/*
 * Renders recipes into waves and checks them by measurement instead of against stored samples.
 * Part cuts out a stretch of time, and Pitch and Peak measure its frequency and loudness, so a
 * test can tell which note sounds when. Further tests cover filters, takes, banks, loops, the
 * loudness of speech and the messages of errors.
 */
#include <algorithm>
#include <cmath>
#include <gmock/gmock.h>
#include <numeric>

#include "engine/base/Format.h"
#include "engine/recipes/SoundRecipe.h"
#include "engine/recipes/SpeechRecipe.h"

namespace engine {
namespace {

using testing::FloatNear;
using testing::HasSubstr;

// Copies the samples between two times in seconds. A wave that ends before the later time throws,
// so the iterators stay within the samples.
Wave Part(const Wave& wave, float from, float to) {
    if (wave.Seconds() < to) throw Error("the sound is too short");
    // Rounds down to a whole frame before multiplying by the channels, so that a cut never starts
    // in the middle of a frame.
    const auto at = [&](float seconds) {
        return wave.samples.begin() +
               static_cast<std::ptrdiff_t>(seconds * static_cast<float>(wave.rate)) * wave.channels;
    };
    return {wave.rate, wave.channels, {at(from), at(to)}};
}
float Peak(const Wave& wave) {
    float peak = 0;
    for (const float sample : wave.samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}
// Renders the recipe's takes and keeps the first one.
Wave BuildSound(const std::string& text) {
    return BuildTakes(text).front();
}
/// The frequency of the first channel, from its zero crossings.
float Pitch(const Wave& wave) {
    // Only upward crossings count, one for each period: 150 of them in 0.3 s are 500 Hz. Samples
    // of the channels alternate, so a step of that many stays in the first channel. One crossing
    // more or less in 0.3 s shifts the result by 3.3 Hz, hence the tolerances.
    const auto channels = static_cast<std::size_t>(wave.channels);
    int crossings = 0;
    for (std::size_t i = channels; i < wave.samples.size(); i += channels)
        crossings += wave.samples[i - channels] < 0 && wave.samples[i] >= 0;
    return static_cast<float>(crossings) / wave.Seconds();
}

TEST(Sounds, FollowTheirRecipe) {
    const Wave wave = BuildSound(R"(
let high 1000
sine 500 for 0.5 release 0
layer at 1 volume 0.5
    sine high for 0.5 release 0
level 0.8)");
    EXPECT_EQ(wave.channels, 1);
    EXPECT_THAT(wave.Seconds(), FloatNear(1.5f, 0.01f));
    EXPECT_THAT(Pitch(Part(wave, 0.1f, 0.4f)), FloatNear(500, 5));
    EXPECT_THAT(Pitch(Part(wave, 1.1f, 1.4f)), FloatNear(1000, 5));
    // The first tone ends at 0.5 s and the layer starts at 1 s, with silence between them.
    EXPECT_LT(Peak(Part(wave, 0.6f, 0.9f)), 0.01f);
    EXPECT_THAT(Peak(wave), FloatNear(0.8f, 0.001f));
    // The level scales the whole sound to a peak of 0.8, so the layer at half volume keeps 0.4.
    EXPECT_THAT(Peak(Part(wave, 1.1f, 1.4f)), FloatNear(0.4f, 0.01f));
    // Noise must come out the same each time a recipe is built.
    EXPECT_EQ(BuildSound("noise for 0.1").samples, BuildSound("noise for 0.1").samples);
}

TEST(Sounds, FiltersAttenuateTheirStopband) {
    const std::string both = "sine 100 for 1\nsine 5000 for 1 volume 0.5\n";
    EXPECT_THAT(Pitch(Part(BuildSound(both + "lowpass 300"), 0.2f, 0.8f)), FloatNear(100, 3));
    // Each filter is applied twice, here and below, for a steeper slope, as what is left of the
    // other frequencies would disturb the count of crossings.
    EXPECT_THAT(Pitch(Part(BuildSound(both + "highpass 4000\nhighpass 4000"), 0.2f, 0.8f)),
                FloatNear(5000, 30));
    EXPECT_THAT(Pitch(Part(BuildSound("noise for 1\nbandpass 1000 resonance 20\nbandpass 1000 resonance 20"),
                           0.2f, 0.8f)),
                FloatNear(1000, 40));
}

TEST(Sounds, PlayNotesInTime) {
    // A step lasts half a second, two to a beat at 60 beats a minute. A4 fills the steps from 0 to
    // 1 s, a rest follows, A5 starts at 1.5 s and C4 at 2 s; the bar line takes no time. The song
    // lasts 3 s and is played twice, hence 6 s.
    const Wave wave = BuildSound(R"(
tempo 60 2
instrument flute preset Sine_Wave pan -1
pattern song
    flute A4 - . A5 | C4 -
pattern high
    flute A6 -
play song high+song
loop)");
    EXPECT_EQ(wave.channels, 2);
    EXPECT_THAT(wave.Seconds(), FloatNear(6, 0.001f));
    EXPECT_THAT(Pitch(Part(wave, 0.2f, 0.8f)), FloatNear(440, 5));
    EXPECT_LT(Peak(Part(wave, 1.3f, 1.45f)), 0.05f);
    EXPECT_THAT(Pitch(Part(wave, 1.6f, 1.9f)), FloatNear(880, 8));
    EXPECT_THAT(Pitch(Part(wave, 2.2f, 2.8f)), FloatNear(261.6f, 5));
    // In the second pass the short pattern repeats beside the longer one. The song rests from 4 to
    // 4.5 s, so the A6 is heard alone.
    EXPECT_THAT(Pitch(Part(wave, 4.2f, 4.4f)), FloatNear(1760, 20)) << "again, while the song rests";
}

TEST(Sounds, HaveTakesThatDiffer) {
    const char* recipe = "takes 3\nnoise for 0.1\nsine 300+200*random() for 0.1";
    const std::vector<Wave> takes = BuildTakes(recipe);
    ASSERT_EQ(takes.size(), 3u);
    EXPECT_NE(takes[0].samples, takes[1].samples);
    EXPECT_NE(takes[1].samples, takes[2].samples);
    // Takes differ from one another, but building them again gives the same samples.
    EXPECT_EQ(BuildTakes(recipe)[2].samples, takes[2].samples);
}

TEST(Sounds, MakeABankOfTheirBlocks) {
    const auto bank = BuildBank(
        "let pitch 300\nsound Low\n    sine pitch for 0.4\n    loop 0.1\nsound High\n    sine pitch*3 for "
        "0.4");
    ASSERT_EQ(bank.size(), 2u);
    EXPECT_EQ(bank[1].first, "High");
    // The loop uses up 0.1 of the 0.4 s, which leaves 0.3. The variable set before the blocks is
    // visible in both of them.
    EXPECT_THAT(bank[0].second.Seconds(), FloatNear(0.3f, 0.001f));
    EXPECT_THAT(Pitch(Part(bank[1].second, 0.05f, 0.35f)), FloatNear(900, 10));
}

TEST(Sounds, PulsesComeAtTheirRate) {
    const Wave even = BuildSound("pulses 50 for 1 uneven 0 width 0.004");
    int pulses = 0;
    // Counts the passages upwards through 0.4, one for each pulse.
    for (std::size_t i = 1; i < even.samples.size(); ++i)
        pulses += even.samples[i - 1] < 0.4f && even.samples[i] >= 0.4f;
    EXPECT_EQ(pulses, 50);
}

TEST(Sounds, LoopWithoutASeam) {
    const Wave ring = BuildSound(
        "tempo 60 1\ninstrument bell preset Tubular_Bells\npattern one\n    bell A4\nplay one\nloop");
    EXPECT_THAT(ring.Seconds(), FloatNear(1, 0.001f));
    // The loop is one beat, 1 s, long. The bell rings beyond it, and this tail is added to the
    // start, where the note is loudest anyway.
    EXPECT_GT(Peak(Part(ring, 0.1f, 0.4f)), 1.5f * Peak(Part(ring, 0.6f, 0.9f))) << "the end rings on";
    const Wave hum = BuildSound("noise 1 for 1\nlowpass 200\nloop 0.2\nhighpass 60");
    EXPECT_THAT(hum.Seconds(), FloatNear(0.8f, 0.001f));
    // The last sample is followed by the first when the sound repeats, so a large step between
    // them would be heard as a click.
    EXPECT_THAT(hum.samples.front(), FloatNear(hum.samples.back(), 0.05f));
}

TEST(Speech, VoicesAreEquallyLoud) {
    const auto lines = BuildSpeech(
        "voice flite rms\nOne Missed!\nTwo Enemy ahead, commander.\n"
        "voice espeak-ng ru\nThree Мимо!\nFour Враг впереди, командир.");
    std::vector<double> powers;
    for (const auto& [name, wave] : lines) {
        const auto& samples = wave.samples;
        // The mean of the squared samples, so that long and short lines can be compared.
        powers.push_back(std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0) /
                         static_cast<double>(samples.size()));
    }
    EXPECT_LT(std::ranges::max(powers), 1.8 * std::ranges::min(powers)) << "2.5 dB";
}

TEST(Sounds, ErrorsNameTheirLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"sine 100\nhowl 3", "line 2: unknown command \"howl\""},
        {"layer\n    sine", "line 2: \"sine\" needs 1 numbers"},
        {"pattern a\n    horn A4\nplay a", "line 3: there is no instrument \"horn\""},
        {"instrument horn preset Trumpet\npattern a\n    horn H4\nplay a", "\"H4\" is not a note"},
        {"sample Vuvuzela", "line 1: no sound font has a preset \"Vuvuzela\""},
        {"play a", "there is no pattern \"a\""},
        {"sine 100\nloop", "line 2: \"loop\" needs"},
        {"let a 1", "the sound is silent"},
        {"include horns", "needs the name of a file"},
    };
    // Patterns are resolved when they are played, so an unknown instrument is reported at the line
    // of "play", not at the note.
    for (const auto& [recipe, message] : cases) {
        try {
            BuildSound(recipe);
            ADD_FAILURE() << recipe;
        } catch (const Error& error) {
            EXPECT_THAT(error.what(), HasSubstr(message));
        }
    }
}

}  // namespace
}  // namespace engine
