#include "engine/recipes/SoundRecipe.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <tuple>
#include <utility>

#include "engine/base/Format.h"
#include "engine/recipes/RecipeText.h"
#include "engine/recipes/Synth.h"

namespace engine {
namespace {

constexpr std::string_view kOptions[] = {"to",     "over",      "for",     "at",    "volume", "pan",
                                         "attack", "decay",     "release", "pulse", "voices", "vibrato",
                                         "fm",     "resonance", "bright",  "every"};

/// A signal being built. The right channel is empty as long as it equals the left one.
struct Signal {
    Samples left, right;
    float end = 0;  // of the music, without what fades away after it

    bool IsStereo() const { return !right.empty(); }
    template <class Change>
    void ForEachChannel(Change change) {
        change(left, 0);
        if (IsStereo()) change(right, 1);
    }
    void Add(const Signal& other, float at, float volume, float pan) {
        if (pan != 0 || other.IsStereo()) MakeStereo();
        const float leftGain = volume * std::min(1.0f, 1 - pan), rightGain = volume * std::min(1.0f, 1 + pan);
        engine::Add(left, other.left, at, leftGain);
        if (IsStereo()) {
            engine::Add(right, other.IsStereo() ? other.right : other.left, at, rightGain);
            left.resize(std::max(left.size(), right.size()));
            right.resize(left.size());
        }
        end = std::max(end, other.end + at);
    }
    void MakeStereo() {
        if (left.empty()) left.resize(1);
        if (!IsStereo()) right = left;
    }
};

class SoundBuilder {
public:
    explicit SoundBuilder(const IncludedText& include) : include(include) {}

    Wave Build(const std::vector<RecipeLine>& lines) {
        Signal signal;
        Follow(lines, signal);
        signal.ForEachChannel([&](Samples& samples, int) { RemoveDcOffset(samples, loops); });
        if (loops && !signal.IsStereo()) StartAtZeroCrossing(signal.left);
        float peak = Peak(signal.left);
        if (signal.IsStereo()) peak = std::max(peak, Peak(signal.right));
        if (peak < 1e-4f) throw Error("the sound is silent");
        if (!loops)
            signal.ForEachChannel([&](Samples& samples, int) { CutSilence(samples, peak * 0.0005f); });
        const bool stereo = signal.IsStereo();
        Wave wave{kSoundRate, stereo ? 2 : 1, {}};
        const std::size_t frames = std::max(signal.left.size(), signal.right.size());
        signal.left.resize(frames);
        for (std::size_t i = 0; i < frames; ++i) {
            wave.samples.push_back(signal.left[i] * level / peak);
            if (stereo) wave.samples.push_back(i < signal.right.size() ? signal.right[i] * level / peak : 0);
        }
        return wave;
    }

private:
    struct Instrument {
        const RecipeLine* line;
        float volume = 1, pan = 0;
    };
    struct Pattern {
        struct Row {
            std::string instrument;
            std::vector<std::string> steps;
        };
        std::vector<Row> rows;
        std::size_t length = 0;
    };

    static void CutSilence(Samples& samples, float under) {
        while (!samples.empty() && std::abs(samples.back()) < under)
            samples.pop_back();
    }

    void Follow(const std::vector<RecipeLine>& lines, Signal& signal) {
        FollowLines(lines, file, [&](const RecipeLine& line) { Follow(line, signal); });
    }

    void Follow(const RecipeLine& line, Signal& signal) {
        const std::string& word = line.words.front();
        if (numbers.Let(line)) return;
        if (word == "include") {
            if (line.words.size() != 2 || !include) throw Error("\"include\" needs the name of a file");
            const std::string outer = std::exchange(file, line.words[1]);
            included.push_back(std::make_unique<std::vector<RecipeLine>>(ReadRecipe(include(file))));
            Follow(*included.back(), signal);
            file = outer;
            return;
        }
        if (word == "pattern") return AddPattern(line);
        if (word == "play") return Play(line, signal);
        const RecipeStep step(line, numbers, kOptions);
        if (word == "seed") {
            seed = static_cast<std::uint32_t>(step.Number(0));
            numbers.Seed(seed);
        } else if (word == "level") {
            level = Clamp(step.Number(0), 0.01f, 1);
        } else if (word == "tempo") {
            beat = 60 / Clamp(step.Number(0), 20, 400);
            stepsPerBeat = Clamp(step.Number(1, 4), 1, 16);
        } else if (word == "instrument") {
            if (line.words.size() < 2) throw Error("\"instrument\" needs a name");
            instruments[line.words[1]] = {&line, step.Option("volume", 1), step.Option("pan", 0)};
            notes.clear();
        } else if (word == "layer") {
            Signal layer;
            Follow(line.below, layer);
            signal.Add(layer, step.Option("at", 0), step.Option("volume", 1),
                       Clamp(step.Option("pan", 0), -1, 1));
        } else if (word == "repeat") {
            for (int i = 0, count = std::clamp(static_cast<int>(step.Number(0)), 0, 10000); i < count; ++i) {
                numbers.Set("i", static_cast<float>(i));
                Signal one;
                Follow(line.below, one);
                signal.Add(one, step.Option("at", 0) + step.Option("every", 0.1f) * static_cast<float>(i),
                           step.Option("volume", 1), 0);
            }
        } else if (!ApplyEffect(step, signal)) {
            Signal made;
            made.left = Generate(step);
            const float decay = word == "pluck" ? 0 : step.Option("decay", 0);  // a string fades by itself
            ApplyEnvelope(made.left, step.Option("attack", 0.002f), decay, step.Option("release", 0.01f));
            signal.Add(made, step.Option("at", 0), step.Option("volume", 1),
                       Clamp(step.Option("pan", 0), -1, 1));
        }
    }

    Glide GlideOf(const RecipeStep& step, float otherwiseOver) const {
        const float from = step.Number(0);
        return {from, step.Option("to", from), step.Option("over", otherwiseOver)};
    }

    /// Runs a generator.
    Samples Generate(const RecipeStep& step) {
        const std::string& word = step.Word();
        const float seconds = Clamp(step.Option("for", 1), 0, 120);
        if (word == "noise") return Noise(seconds, step.Number(0, 0), ++seed);
        if (word == "crackle") return Crackle(step.Number(0), seconds, ++seed);
        if (word == "pluck")
            return Pluck(step.Number(0), seconds, step.Option("decay", seconds), step.Option("bright", 0.5f),
                         ++seed);
        Tone tone;
        if (word == "sine")
            tone.form = Waveform::Sine;
        else if (word == "triangle")
            tone.form = Waveform::Triangle;
        else if (word == "saw")
            tone.form = Waveform::Saw;
        else if (word == "square")
            tone.form = Waveform::Square;
        else
            throw Error(Format("unknown command \"{0}\"", word));
        tone.seconds = seconds;
        tone.hertz = GlideOf(step, seconds);
        tone.pulse = Clamp(step.Option("pulse", 0.5f), 0.02f, 0.98f);
        tone.voices = static_cast<int>(step.Option("voices", 1));
        tone.cents = step.Option("voices", 15, 1);
        tone.vibratoHertz = step.Option("vibrato", 0);
        tone.vibratoCents = step.Option("vibrato", 0, 1);
        tone.fmRatio = step.Option("fm", 0);
        const float depth = step.Option("fm", 1, 1);
        tone.fmDepth = {depth, depth * 0.02f, step.Option("fm", 1e9f, 2)};
        return MakeTone(tone);
    }

    /// Applies an effect to the block so far; false when the word is not one.
    bool ApplyEffect(const RecipeStep& step, Signal& signal) {
        const std::string& word = step.Word();
        const auto each = [&](auto change) {
            signal.ForEachChannel([&](Samples& samples, int) { change(samples); });
            return true;
        };
        const auto filter = [&](FilterKind kind) {
            const Glide hertz = GlideOf(step, static_cast<float>(signal.left.size()) / kSoundRate);
            return each(
                [&](Samples& samples) { Filter(samples, kind, hertz, step.Option("resonance", 0.7f)); });
        };
        if (word == "lowpass") return filter(FilterKind::LowPass);
        if (word == "highpass") return filter(FilterKind::HighPass);
        if (word == "bandpass") return filter(FilterKind::BandPass);
        if (word == "drive") return each([&](Samples& samples) { Drive(samples, step.Number(0)); });
        if (word == "tremolo")
            return each([&](Samples& samples) { Tremolo(samples, step.Number(0), step.Number(1, 0.5f)); });
        if (word == "echo")
            return each([&](Samples& samples) { Echo(samples, step.Number(0), step.Number(1, 0.4f)); });
        if (word == "fade")
            return each([&](Samples& samples) { ApplyEnvelope(samples, step.Number(0), 0, step.Number(1)); });
        if (word == "wide") {
            signal.MakeStereo();
            return true;
        }
        if (word == "reverb") {
            signal.ForEachChannel([&](Samples& samples, int side) {
                Reverb(samples, step.Number(0), step.Number(1, 0.3f), side);
            });
            return true;
        }
        if (word == "loop") {
            loops = true;
            if (step.NumberCount() > 0)
                return each([&](Samples& samples) { CrossfadeLoop(samples, step.Number(0)); });
            if (signal.end <= 0) throw Error("\"loop\" needs the length of its cross-fade in seconds");
            return each([&](Samples& samples) { Wrap(samples, signal.end); });
        }
        return false;
    }

    // --- Music

    void AddPattern(const RecipeLine& line) {
        if (line.words.size() != 2) throw Error("\"pattern\" needs a name");
        Pattern pattern;
        for (const RecipeLine& row : line.below) {
            Pattern::Row read{row.words.front(), {}};
            for (std::size_t i = 1; i < row.words.size(); ++i) {
                if (row.words[i] != "|") read.steps.push_back(row.words[i]);
            }
            if (read.steps.empty()) throw Error(Format("{0} plays nothing", read.instrument));
            pattern.length = std::max(pattern.length, read.steps.size());
            pattern.rows.push_back(std::move(read));
        }
        patterns[line.words[1]] = std::move(pattern);
    }

    void Play(const RecipeLine& line, Signal& signal) {
        const float stepTime = beat / stepsPerBeat;
        float at = 0;
        Signal song;
        for (std::size_t i = 1; i < line.words.size(); ++i) {
            const auto pattern = patterns.find(line.words[i]);
            if (pattern == patterns.end()) throw Error(Format("there is no pattern \"{0}\"", line.words[i]));
            for (const Pattern::Row& row : pattern->second.rows)
                PlayRow(row, pattern->second.length, at, stepTime, song);
            at += static_cast<float>(pattern->second.length) * stepTime;
        }
        song.end = at;
        signal.Add(song, 0, 1, 0);
    }

    /// A short row begins again until the pattern ends.
    void PlayRow(const Pattern::Row& row, std::size_t length, float start, float stepTime, Signal& song) {
        const auto known = instruments.find(row.instrument);
        if (known == instruments.end()) throw Error(Format("there is no instrument \"{0}\"", row.instrument));
        const Instrument& instrument = known->second;
        const auto at = [&](std::size_t i) -> std::string_view { return row.steps[i % row.steps.size()]; };
        for (std::size_t i = 0; i < length; ++i) {
            std::string_view chord = at(i);
            if (chord == "." || chord == "-") continue;
            std::size_t steps = 1;
            while (i + steps < length && at(i + steps) == "-")
                ++steps;
            float velocity = 1;
            if (chord.ends_with('!')) velocity = 1.4f;
            if (chord.ends_with(',')) velocity = 0.55f;
            if (velocity != 1) chord.remove_suffix(1);
            while (!chord.empty()) {
                const std::string_view note = chord.substr(0, chord.find('+'));
                chord.remove_prefix(std::min(note.size() + 1, chord.size()));
                song.Add(
                    Note(row.instrument, instrument, PitchOf(note), static_cast<float>(steps) * stepTime),
                    start + static_cast<float>(i) * stepTime, instrument.volume * velocity, instrument.pan);
            }
        }
    }

    static float PitchOf(std::string_view note) {
        if (note == "x") return 0;
        constexpr int kSemitones[] = {9, 11, 0, 2, 4, 5, 7};  // from C: A B C D E F G
        if (note.size() < 2 || note[0] < 'A' || note[0] > 'G')
            throw Error(Format("\"{0}\" is not a note", note));
        int semitone = kSemitones[note[0] - 'A'];
        if (note[1] == '#') ++semitone;
        if (note[1] == 'b') --semitone;
        const char octave = note.back();
        if (octave < '0' || octave > '8' || note.size() != (note[1] == '#' || note[1] == 'b' ? 3u : 2u))
            throw Error(Format("\"{0}\" is not a note", note));
        return 440 * std::exp2(static_cast<float>(semitone - 9 + (octave - '4') * 12) / 12);
    }

    const Signal& Note(const std::string& name, const Instrument& instrument, float pitch, float length) {
        Signal& note = notes[{name, pitch, length}];
        if (note.left.empty()) {
            numbers.Set("pitch", pitch);
            numbers.Set("length", length);
            Follow(instrument.line->below, note);
            note.end = 0;
            if (note.left.empty()) note.left.resize(1);
        }
        return note;
    }

    const IncludedText& include;
    std::string file;
    std::vector<std::unique_ptr<std::vector<RecipeLine>>> included;  // instruments keep their lines
    RecipeNumbers numbers;
    std::uint32_t seed = 1;
    float level = 0.9f;
    bool loops = false;
    float beat = 0.5f, stepsPerBeat = 4;
    std::map<std::string, Instrument, std::less<>> instruments;
    std::map<std::string, Pattern, std::less<>> patterns;
    std::map<std::tuple<std::string, float, float>, Signal> notes;
};

}  // namespace

Wave BuildSound(std::string_view text, const IncludedText& include) {
    const std::vector<RecipeLine> lines = ReadRecipe(text);
    return SoundBuilder(include).Build(lines);
}

}  // namespace engine
