/*
 * Makes a wave from each line of text, as if it came over a radio. An external program speaks the
 * sentence; the result is brought to kSoundRate, cleaned, distorted, filtered, mixed with noise
 * and thinned out to a third of that rate. Speaking may be repeated once for the pace, and the
 * radio effect several times for the loudness. A "voice" line holds for the lines after it until
 * the next one, and is all that they share.
 */
#include "engine/recipes/SpeechRecipe.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdlib>

#include "engine/base/Format.h"
#include "engine/recipes/RecipeText.h"
#include "engine/recipes/Synth.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

// Level divides the rate by this as an integer and keeps one sample in so many, so kSoundRate must
// be a multiple of it or the pitch would shift.
constexpr int kDecimation = 3;  // the radio's band fits into a third of kSoundRate
constexpr float kPeak = 0.9f;

struct Voice {
    std::string program, name;
};

Voice ReadVoice(const RecipeLine& line) {
    if (line.words.size() != 3 || (line.words[1] != "flite" && line.words[1] != "espeak-ng"))
        throw Error("\"voice\" needs flite or espeak-ng, and the name of one of its voices");
    // The name goes into a shell command.
    const auto isSafe = [](unsigned char c) { return std::isalnum(c) || c == '-' || c == '+'; };
    // The name stands in the command without quotes, so only letters, digits, "-" and "+" may
    // pass. The unsigned parameter matters because std::isalnum is undefined for negative values.
    if (!std::all_of(line.words[2].begin(), line.words[2].end(), isSafe)) throw Error("invalid voice name");
    return {line.words[1], line.words[2]};
}

constexpr float kWordsPerMinute = 160;

// The sentence reaches the program through a file, so its quotes and other special characters
// never meet the shell. Only espeak-ng is given the speed.
Wave Synthesize(const Voice& voice, std::string_view sentence, float wordsPerMinute = kWordsPerMinute) {
    const TemporaryFolder folder;
    const std::string input = folder.Path() + "/line.txt", output = folder.Path() + "/line.wav";
    WriteFile(input, sentence);
    const std::string command = voice.program == "flite"
                                    ? "flite -voice " + voice.name + " -f '" + input + "' -o '" + output + "'"
                                    : Format("espeak-ng -s {0} -p 30 -v ", std::lround(wordsPerMinute)) +
                                          voice.name + " -f '" + input + "' -w '" + output + "'";
    if (std::system(command.c_str()) != 0) throw Error(voice.program + " (the package of that name) failed");
    const std::string bytes = ReadFile(output);
    return DecodeWave(std::as_bytes(std::span(bytes)));
}

/// Linear interpolation; the radio's low-pass filter removes its images.
Samples Upsampled(const Wave& mono) {
    const double step = static_cast<double>(mono.rate) / kSoundRate;
    Samples samples;
    // The interpolation needs a sample after `at`, so the loop stops before the last one: 4
    // samples at a step of 0.5 give 6. A wave of one sample or none gives nothing.
    for (double at = 0; at + 1 < static_cast<double>(mono.samples.size()); at += step) {
        const auto index = static_cast<std::size_t>(at);
        samples.push_back(
            std::lerp(mono.samples[index], mono.samples[index + 1], static_cast<float>(at - std::floor(at))));
    }
    return samples;
}

void Normalize(Samples& samples, float peak) {
    // The lower bound avoids a division by zero for silence.
    const float gain = peak / std::max(Peak(samples), 1e-6f);
    for (float& sample : samples)
        sample *= gain;
}

// The threshold is absolute, so the peak should have been brought to 1 before.
void TrimSilence(Samples& samples) {
    const auto isAudible = [](float sample) { return std::abs(sample) > 0.02f; };
    // base() points just behind the last audible sample. When there is none it is the beginning,
    // and everything is erased.
    samples.erase(std::find_if(samples.rbegin(), samples.rend(), isAudible).base(), samples.end());
    samples.erase(samples.begin(), std::find_if(samples.begin(), samples.end(), isAudible));
}

// The order matters: rumble must be gone before the peak is measured, and the peak must be 1
// before TrimSilence compares with its threshold.
Samples Clean(const Wave& spoken) {
    Samples speech = Upsampled(spoken);
    Filter(speech, FilterKind::HighPass, {200, 200}, 0.8f);
    Normalize(speech, 1);
    TrimSilence(speech);
    if (speech.empty()) throw Error("the sound is silent");
    return speech;
}

/// espeak-ng hurries through short sentences: those are spoken again, slower.
Samples Speak(const Voice& voice, std::string_view sentence) {
    constexpr float kLettersPerSecond = 11;
    Samples speech = Clean(Synthesize(voice, sentence));
    if (voice.program != "espeak-ng") return speech;
    // In UTF-8 the first byte of a longer character is at least 0xC0, and the bytes after it are
    // lower, so each such character counts once.
    const auto letters = std::ranges::count_if(sentence, [](char c) {  // of any alphabet, in UTF-8
        const auto byte = static_cast<unsigned char>(c);
        return byte >= 0xC0 || std::isalpha(byte);
    });
    const float pace = static_cast<float>(letters) * kSoundRate / static_cast<float>(speech.size());
    if (pace <= kLettersPerSecond) return speech;
    // 44 letters in 2 seconds are a pace of 22, twice the limit, so the sentence is spoken again
    // at 80 words per minute instead of 160.
    return Clean(Synthesize(voice, sentence, kWordsPerMinute * kLettersPerSecond / pace));
}

/// Band-limits and compresses the voice, and adds the carrier's hiss and the squelch tail.
Samples ThroughRadio(Samples speech, float drive) {
    constexpr float kLeadIn = 0.05f, kSquelch = 0.09f;  // seconds
    Drive(speech, drive, 1);

    // One second of speech starts at 0.05, the hiss ends at 1.09, and the squelch follows until
    // 1.18.
    const float end = kLeadIn + static_cast<float>(speech.size()) / kSoundRate + 0.04f;
    // Fixed seeds make the noise the same on every run.
    Samples mix, squelch = Noise(kSquelch, 0, 2);
    ApplyEnvelope(squelch, 0.004f, kSquelch * 1.5f, 0.01f);
    Add(mix, Noise(end, 0, 1), 0, 0.006f);
    Add(mix, speech, kLeadIn, 1);
    Add(mix, squelch, end, 0.25f);
    Filter(mix, FilterKind::HighPass, {140, 140}, 0.7f);
    // Two passes make the slope steeper. Level then drops two of three samples, and whatever
    // remained above half the new rate would fold back into the voice.
    for (int pass = 0; pass < 2; ++pass)
        Filter(mix, FilterKind::LowPass, {5500, 5500}, 0.8f);
    ApplyEnvelope(mix, 0.005f, 0, 0.01f);
    Normalize(mix, kPeak);
    return mix;
}

/// All lines of all voices are equally loud: those with high peaks are compressed more.
Wave Level(const Samples& speech) {
    constexpr float kLoudness = -17;  // LUFS
    Samples mix;
    // Each pass starts from the untouched speech with a fifth more drive, until it is loud enough
    // or the drive reaches 10, which is 13 passes at most.
    for (float drive = 1; drive < 10 && (mix.empty() || Loudness(mix) < kLoudness); drive *= 1.2f)
        mix = ThroughRadio(speech, drive);
    // Only turns down: -14 LUFS gives a factor of about 0.71. A voice that is still too quiet
    // stays so, since its peak is already at kPeak.
    const float gain = std::min(1.0f, std::pow(10.0f, (kLoudness - Loudness(mix)) / 20));

    Wave wave{kSoundRate / kDecimation, 1, {}};
    for (std::size_t i = 0; i < mix.size(); i += kDecimation)
        wave.samples.push_back(mix[i] * gain);
    return wave;
}

}  // namespace

std::vector<NamedWave> BuildSpeech(std::string_view text) {
    std::vector<NamedWave> lines;
    Voice voice;
    FollowLines(ReadRecipe(text), {}, [&](const RecipeLine& line) {
        if (line.words.front() == "voice") {
            voice = ReadVoice(line);
            return;
        }
        if (voice.program.empty()) throw Error("a \"voice\" must come before the first line");
        if (line.words.size() < 2) throw Error("a line needs a name and its text");
        std::string sentence;
        // The words are joined by single spaces, so the spacing of the recipe is lost.
        for (const std::string& word : std::span(line.words).subspan(1))
            sentence += word + " ";
        lines.emplace_back(line.words.front(), Level(Speak(voice, sentence)));
    });
    return lines;
}

}  // namespace engine
