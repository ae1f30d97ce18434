/*
 * Turns the lines of a text recipe into waves. A line adds generated samples to the current
 * signal, changes what that signal holds so far, or sets something for the lines after it. Blocks
 * are followed by recursion on a fresh signal, so an effect reaches only what stands above it in
 * its own block. Random numbers, level, looping, tempo, instruments and patterns belong to the
 * builder instead, and carry over from block to block. At the end a signal loses its offset, is
 * scaled by its peak and is interleaved into a wave.
 */
#include "engine/recipes/SoundRecipe.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "engine/base/Format.h"
#include "engine/recipes/RecipeText.h"
#include "engine/recipes/SoundFont.h"
#include "engine/recipes/Synth.h"

namespace engine {
namespace {

// The option words that the steps below look up. All commands share the one list, so it does not
// tell which option belongs to which command.
constexpr std::string_view kSoundOptions[] = {"to",      "over",  "for",       "at",     "volume", "pan",
                                              "attack",  "decay", "release",   "every",  "pulse",  "voices",
                                              "vibrato", "fm",    "resonance", "bright", "modes",  "force",
                                              "preset",  "key",   "cylinders", "uneven", "width",  "rough"};

/// A signal being built. The right channel is empty as long as it equals the left one.
struct Signal {
    Samples left, right;
    // Add keeps the latest end, moved by where the part starts: a part with an end of 4 that is
    // added at 2 makes it 6.
    float end = 0;  // of the music, without what fades away after it

    bool IsStereo() const { return !right.empty(); }
    // Calls `change` once for a mono signal and twice for stereo. The number is 0 for the left and
    // 1 for the right side; only the reverb passes it on.
    template <class Change>
    void ForEachChannel(Change change) {
        change(left, 0);
        if (IsStereo()) change(right, 1);
    }
    // Mixes `other` in at that time. The side towards which the sound is panned keeps its full
    // volume and the other one fades: a pan of 0.5 gives gains of 0.5 left and 1 right. The signal
    // becomes stereo only when it has to.
    void Add(const Signal& other, float at, float volume, float pan) {
        if (pan != 0 || other.IsStereo()) MakeStereo();
        const float leftGain = volume * std::min(1.0f, 1 - pan), rightGain = volume * std::min(1.0f, 1 + pan);
        engine::Add(left, other.left, at, leftGain);
        if (IsStereo()) {
            engine::Add(right, other.IsStereo() ? other.right : other.left, at, rightGain);
            // Both sides are padded to the longer one, so they stay equally long.
            left.resize(std::max(left.size(), right.size()));
            right.resize(left.size());
        }
        end = std::max(end, other.end + at);
    }
    void MakeStereo() {
        // An empty right channel means mono, so a copy of an empty left one would not count as
        // stereo. One silent sample prevents that.
        if (left.empty()) left.resize(1);
        if (!IsStereo()) right = left;
    }
};

// Holds what the lines of a recipe share. One builder makes a single take or a whole bank, and a
// new take needs a new builder, because settings and random numbers are not reset.
class SoundBuilder {
public:
    /// Another `take` is the same sound with other random numbers.
    SoundBuilder(const IncludedText& include, int take) : include(include), take(take) { Seed(1); }

    // Meaningful after Build, since a `takes` line in the recipe sets it.
    int Takes() const { return takes; }

    Wave Build(const std::vector<RecipeLine>& lines) {
        Signal signal;
        Follow(lines, signal);
        return Finish(signal);
    }

    // Each "sound" block puts its own wave into the bank while the lines are followed. The signal
    // around the blocks must stay empty; only settings may stand there. The bank is moved out, so
    // this works once per builder.
    std::vector<NamedWave> BuildBank(const std::vector<RecipeLine>& lines) {
        Signal between;
        Follow(lines, between);
        if (!between.left.empty()) throw Error("a sound stands outside of the \"sound\" blocks");
        return std::move(bank);
    }

private:
    struct Instrument {
        std::string preset;
        float volume = 1, pan = 0;
        float key = 60;  // of an "x"
    };
    struct Pattern {
        struct Row {
            std::string instrument;
            std::vector<std::string> steps;
        };
        std::vector<Row> rows;
        float stepTime = 0.125f;
        float length = 0;        // seconds
        float from = 0, to = 0;  // the force at its beginning and end
    };

    // Scales the signal so that its peak becomes `level`: with a peak of 2 and a level of 0.9, a
    // sample of 1 becomes 0.45.
    Wave Finish(Signal& signal) const {
        signal.ForEachChannel([&](Samples& samples, int) { RemoveDcOffset(samples, loops); });
        // The two sides of a stereo loop cross zero at different places, and moving each by itself
        // would shift them against each other.
        if (loops && !signal.IsStereo()) StartAtZeroCrossing(signal.left);
        // One peak for both sides keeps the balance between them.
        float peak = Peak(signal.left);
        if (signal.IsStereo()) peak = std::max(peak, Peak(signal.right));
        if (peak < 1e-4f) throw Error("the sound is silent");
        // A loop keeps its quiet end, because a shorter one would repeat too early. Otherwise what
        // lies 66 dB below the peak is cut off.
        if (!loops)
            signal.ForEachChannel([&](Samples& samples, int) { CutSilence(samples, peak * 0.0005f); });
        const bool stereo = signal.IsStereo();
        Wave wave{kSoundRate, stereo ? 2 : 1, {}};
        const std::size_t frames = std::max(signal.left.size(), signal.right.size());
        // CutSilence shortens each side by itself, so their lengths can differ here. The left one
        // is padded now, the right one in the loop below.
        signal.left.resize(frames);
        for (std::size_t i = 0; i < frames; ++i) {
            wave.samples.push_back(signal.left[i] * level / peak);
            if (stereo) wave.samples.push_back(i < signal.right.size() ? signal.right[i] * level / peak : 0);
        }
        return wave;
    }

    // Cuts at the end only; silence at the beginning is part of the timing.
    static void CutSilence(Samples& samples, float under) {
        while (!samples.empty() && std::abs(samples.back()) < under)
            samples.pop_back();
    }

    void Follow(const std::vector<RecipeLine>& lines, Signal& signal) {
        FollowLines(lines, file, [&](const RecipeLine& line) { Follow(line, signal); });
    }

    void Follow(const RecipeLine& line, Signal& signal) {
        const std::string& word = line.words.front();
        // A line that Let takes is done and must not be searched for a command.
        if (numbers.Let(line)) return;
        if (word == "include") {
            if (line.words.size() != 2 || !include) throw Error("\"include\" needs the name of a file");
            // The included lines work on the same signal and settings as if they stood here.
            // `file` gets the outer name back afterwards, as includes may nest.
            const std::string outer = std::exchange(file, line.words[1]);
            Follow(ReadRecipe(include(file)), signal);
            file = outer;
            return;
        }
        // The words after "play" are names of patterns, so the line is not read as a step with
        // numbers and options.
        if (word == "play") return Play(line, signal);
        const RecipeStep step(line, numbers, kSoundOptions);
        if (word == "sound") {
            if (line.words.size() != 2) throw Error("\"sound\" needs a name");
            Signal one;
            // Every sound of a bank decides for itself whether it loops. Level, tempo and the
            // other settings stay as the sounds before left them.
            loops = false;
            Follow(line.below, one);
            bank.emplace_back(line.words[1], Finish(one));
        } else if (word == "pattern") {
            AddPattern(step);
        } else if (word == "seed") {
            Seed(static_cast<std::uint32_t>(step.Number(0)));
        } else if (word == "takes") {
            takes = std::clamp(static_cast<int>(step.Number(0)), 1, 16);
        } else if (word == "level") {
            level = Clamp(step.Number(0), 0.01f, 1);
        } else if (word == "tempo") {
            // A tempo of 120 makes a beat of 0.5 seconds, and 4 steps per beat make steps of
            // 0.125. A pattern takes its step time when it is defined, so the tempo must stand
            // above it.
            beat = 60 / Clamp(step.Number(0), 20, 400);
            stepsPerBeat = Clamp(step.Number(1, 4), 0.125f, 16);
        } else if (word == "instrument") {
            if (line.words.size() < 2 || !step.Has("preset"))
                throw Error("\"instrument\" needs a name and a preset");
            // A pattern refers to instruments by name and they are looked up when it is played, so
            // an instrument may follow the pattern but must come before "play".
            instruments[line.words[1]] = {std::string(step.Text("preset")), step.Option("volume", 1),
                                          step.Option("pan", 0), step.Option("key", 60)};
        } else if (word == "layer") {
            Signal layer;
            Follow(line.below, layer);
            signal.Add(layer, step.Option("at", 0), step.Option("volume", 1),
                       Clamp(step.Option("pan", 0), -1, 1));
        } else if (word == "repeat") {
            // Every repetition is built anew instead of copied, so `i` and the random numbers can
            // make each one different. With "at 1 every 0.5" the third one, where `i` is 2, starts
            // at 2 seconds. A repeat inside another one sets the same `i`.
            for (int i = 0, count = std::clamp(static_cast<int>(step.Number(0)), 0, 10000); i < count; ++i) {
                numbers.Set("i", static_cast<float>(i));
                Signal one;
                Follow(line.below, one);
                signal.Add(one, step.Option("at", 0) + step.Option("every", 0.1f) * static_cast<float>(i),
                           step.Option("volume", 1), 0);
            }
        } else if (!ApplyEffect(step, signal)) {
            // What is no effect must be a generator; Generate throws on a word that it does not
            // know either.
            Signal made;
            made.left = Generate(step);
            // The short default attack and release keep a sound from starting or ending with a
            // click.
            ApplyEnvelope(made.left, step.Option("attack", 0.002f), step.Option("decay", 0),
                          step.Option("release", 0.01f));
            signal.Add(made, step.Option("at", 0), step.Option("volume", 1),
                       Clamp(step.Option("pan", 0), -1, 1));
        }
    }

    // Without `to` the value stays constant. "140 to 35 over 0.25" glides from 140 to 35 in a
    // quarter of a second; without `over` the glide takes the time that the caller gives.
    Glide GlideOf(const RecipeStep& step, float otherwiseOver) const {
        const float from = step.Number(0);
        return {from, step.Option("to", from), step.Option("over", otherwiseOver)};
    }

    /// Runs a generator.
    Samples Generate(const RecipeStep& step) {
        const std::string& word = step.Word();
        const float seconds = Clamp(step.Option("for", 1), 0, 120);
        // Every random generator gets the next seed, so two equal lines of noise differ while the
        // recipe as a whole can be repeated. A new line that draws a seed therefore changes the
        // random sounds below it.
        if (word == "noise") return Noise(seconds, step.Number(0, 0), ++seed);
        if (word == "crackle") return Crackle(step.Number(0), seconds, ++seed);
        if (word == "sample") return Sample(step, seconds);
        if (word == "pulses") {
            return MakePulses(
                {GlideOf(step, seconds), seconds, static_cast<int>(step.Option("cylinders", 1)),
                 step.Option("uneven", 0.2f), step.Option("width", 0.005f), step.Option("rough", 0)},
                ++seed);
        }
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
        // The second number after `voices` is the detuning, as in "voices 3 15".
        tone.cents = step.Option("voices", 15, 1);
        tone.vibratoHertz = step.Option("vibrato", 0);
        tone.vibratoCents = step.Option("vibrato", 0, 1);
        tone.fmRatio = step.Option("fm", 0);
        const float depth = step.Option("fm", 1, 1);
        // The depth falls to a fiftieth within the time of the third number: a depth of 5 ends at
        // 0.1. The enormous default time keeps it practically constant.
        tone.fmDepth = {depth, depth * 0.02f, step.Option("fm", 1e9f, 2)};
        return MakeTone(tone);
    }

    /// A recorded noise or instrument, in mono.
    static Samples Sample(const RecipeStep& step, float seconds) {
        const SampledNote note{std::string(step.Text("")), 0, seconds, step.Number(0, 60),
                               step.Option("force", 0.8f)};
        StereoSamples sound = PlayNotes({&note, 1}, 0);
        // The right side is added onto the left one without halving the sum; Finish scales the
        // whole sound later.
        Add(sound.left, sound.right, 0, 1);
        return std::move(sound.left);
    }

    /// Applies an effect to the block so far; false when the word is not one.
    bool ApplyEffect(const RecipeStep& step, Signal& signal) {
        const std::string& word = step.Word();
        // Changes each channel and returns true, so that an effect is applied and reported in one
        // statement.
        const auto each = [&](auto change) {
            signal.ForEachChannel([&](Samples& samples, int) { change(samples); });
            return true;
        };
        const auto filter = [&](FilterKind kind) {
            // Without `over` the filter glides for as long as the signal is at this point of the
            // recipe.
            const Glide hertz = GlideOf(step, static_cast<float>(signal.left.size()) / kSoundRate);
            return each([&](Samples& samples) {
                // A loop's end runs through the filter first, or there would be a click at the seam.
                const std::ptrdiff_t lead =
                    loops ? std::min<std::ptrdiff_t>(std::ssize(samples), kSoundRate / 2) : 0;
                // Up to half a second from the end is put in front, filtered along and dropped
                // again. This needs `loops`, so "wrap" or "loop" must stand above the filter in
                // the recipe.
                Samples longer(samples.end() - lead, samples.end());
                longer.insert(longer.end(), samples.begin(), samples.end());
                Filter(longer, kind, hertz, step.Option("resonance", 0.7f));
                samples.assign(longer.begin() + lead, longer.end());
            });
        };
        if (word == "lowpass") return filter(FilterKind::LowPass);
        if (word == "highpass") return filter(FilterKind::HighPass);
        if (word == "bandpass") return filter(FilterKind::BandPass);
        if (word == "drive") {
            // Both sides are measured by the same peak, so they are distorted alike. The lower
            // bound covers a silent signal.
            const float peak = std::max({Peak(signal.left), Peak(signal.right), 1e-6f});
            return each([&](Samples& samples) { Drive(samples, step.Number(0), peak); });
        }
        if (word == "tremolo")
            return each([&](Samples& samples) { Tremolo(samples, step.Number(0), step.Number(1, 0.5f)); });
        // The seed advances for each channel, so the two sides of a stereo signal get different
        // random numbers.
        if (word == "flutter")
            return each(
                [&](Samples& samples) { Flutter(samples, step.Number(0), step.Number(1, 0.5f), ++seed); });
        if (word == "body") {
            const std::uint32_t partials = ++seed;  // the same in both channels
            return each([&](Samples& samples) {
                Resonate(samples, step.Number(0), step.Number(1), static_cast<int>(step.Option("modes", 20)),
                         step.Option("bright", 0.5f), partials);
            });
        }
        // Each channel draws its own seed here too, unlike in "body".
        if (word == "reflect")
            return each([&](Samples& samples) {
                Reflect(samples, static_cast<int>(step.Number(0)), step.Number(1), step.Number(2, 0.3f),
                        ++seed);
            });
        if (word == "echo")
            return each([&](Samples& samples) { Echo(samples, step.Number(0), step.Number(1, 0.4f)); });
        if (word == "fade")
            return each([&](Samples& samples) { ApplyEnvelope(samples, step.Number(0), 0, step.Number(1)); });
        if (word == "wide") {
            // The right side is only a copy at first. It lets later effects that depend on the
            // side or draw a seed per channel treat the two differently; a mono signal would pass
            // through them once.
            signal.MakeStereo();
            return true;
        }
        if (word == "reverb") {
            signal.ForEachChannel([&](Samples& samples, int side) {
                Reverb(samples, step.Number(0), step.Number(1, 0.3f), side);
            });
            return true;
        }
        if (word == "wrap") {
            // This also tells Finish to leave the quiet end alone, and the filters further down to
            // run in.
            loops = true;
            return each([&](Samples& samples) { Wrap(samples, step.Number(0)); });
        }
        if (word == "loop") {
            loops = true;
            if (step.NumberCount() > 0)
                return each([&](Samples& samples) { CrossfadeLoop(samples, step.Number(0)); });
            // Without a number the loop is as long as the music. Its end must be known by then, so
            // "loop" has to follow "play".
            if (signal.end <= 0) throw Error("\"loop\" needs the length of its cross-fade in seconds");
            return each([&](Samples& samples) { Wrap(samples, signal.end); });
        }
        return false;
    }

    // --- Music

    void AddPattern(const RecipeStep& step) {
        const RecipeLine& line = step.Line();
        if (line.words.size() < 2) throw Error("\"pattern\" needs a name");
        Pattern pattern{.stepTime = beat / stepsPerBeat, .from = step.Option("force", 0.7f)};
        pattern.to = step.Option("to", pattern.from);
        for (const RecipeLine& row : line.below) {
            Pattern::Row read{row.words.front(), {}};
            for (std::size_t i = 1; i < row.words.size(); ++i) {
                // A "|" only divides the row for the reader and takes no time.
                if (row.words[i] != "|") read.steps.push_back(row.words[i]);
            }
            if (read.steps.empty()) throw Error(Format("{0} plays nothing", read.instrument));
            // The longest row sets the length: 16 steps of 0.125 seconds make 2 seconds.
            pattern.length =
                std::max(pattern.length, static_cast<float>(read.steps.size()) * pattern.stepTime);
            pattern.rows.push_back(std::move(read));
        }
        patterns[line.words[1]] = std::move(pattern);
    }

    /// "play verse verse+drums": one after the other, and what "+" joins at the same time.
    void Play(const RecipeLine& line, Signal& signal) {
        float at = 0;
        std::vector<SampledNote> notes;
        for (std::string_view names : std::span(line.words).subspan(1)) {
            std::vector<const Pattern*> together;
            float length = 0;
            while (!names.empty()) {
                // Takes "verse" from "verse+drums", then "drums". For the last name find returns
                // npos, which takes the rest, and the min below keeps the prefix within the text.
                const std::string_view name = names.substr(0, names.find('+'));
                names.remove_prefix(std::min(name.size() + 1, names.size()));
                const auto pattern = patterns.find(name);
                if (pattern == patterns.end()) throw Error(Format("there is no pattern \"{0}\"", name));
                together.push_back(&pattern->second);
                // Patterns played together last as long as the longest of them; PlayRow repeats
                // the shorter ones.
                length = std::max(length, pattern->second.length);
            }
            for (const Pattern* pattern : together) {
                for (const Pattern::Row& row : pattern->rows)
                    PlayRow(row, *pattern, at, length, notes);
            }
            at += length;
        }
        constexpr float kTail = 3;  // seconds in which the last notes fade away
        StereoSamples sound = PlayNotes(notes, kTail);
        // Starts where the music so far ends, so that a second "play" follows the first and
        // overlaps its fading tail. The tail is not counted in the new end.
        signal.Add({std::move(sound.left), std::move(sound.right), at}, signal.end, 1, 0);
    }

    /// A short row begins again until `length` is over. Time and force vary a little, as they do when people play.
    void PlayRow(const Pattern::Row& row, const Pattern& pattern, float start, float length,
                 std::vector<SampledNote>& notes) {
        const auto known = instruments.find(row.instrument);
        if (known == instruments.end()) throw Error(Format("there is no instrument \"{0}\"", row.instrument));
        const Instrument& instrument = known->second;
        const auto at = [&](std::size_t i) -> std::string_view { return row.steps[i % row.steps.size()]; };
        // Half a step is added because the division may come out slightly below a whole number,
        // which would lose the last step.
        const auto count = static_cast<std::size_t>(length / pattern.stepTime + 0.5f);
        for (std::size_t i = 0; i < count; ++i) {
            std::string_view chord = at(i);
            // A "." is a rest. A "-" prolongs the note before it and has been counted with that
            // note.
            if (chord == "." || chord == "-") continue;
            std::size_t steps = 1;
            while (i + steps < count && at(i + steps) == "-")
                ++steps;
            // Force changes evenly over the steps but stops just short of `to`: from 0.5 to 0.9 in
            // 16 steps, the last one has 0.875.
            float force = Lerp(pattern.from, pattern.to, static_cast<float>(i) / static_cast<float>(count));
            // The mark stands at the end of the whole chord, so "C4+E4!" accents both notes.
            if (chord.ends_with('!')) force *= 1.3f;
            if (chord.ends_with(',')) force *= 0.6f;
            if (chord.ends_with('!') || chord.ends_with(',')) chord.remove_suffix(1);
            while (!chord.empty()) {
                const std::string_view note = chord.substr(0, chord.find('+'));
                chord.remove_prefix(std::min(note.size() + 1, chord.size()));
                // Each note of a chord draws its own delay and force. Braces evaluate from left to
                // right, so the draws keep their order and a take stays the same. A note of 3
                // steps of 0.125 seconds sounds for about 0.356, which leaves a small gap.
                notes.push_back({instrument.preset,
                                 start + static_cast<float>(i) * pattern.stepTime + 0.012f * numbers.Random(),
                                 static_cast<float>(steps) * pattern.stepTime * 0.95f,
                                 note == "x" ? instrument.key : KeyOf(note),
                                 force * (0.9f + 0.2f * numbers.Random()), instrument.volume,
                                 instrument.pan});
            }
        }
    }

    /// The MIDI number.
    static float KeyOf(std::string_view note) {
        constexpr int kSemitones[] = {9, 11, 0, 2, 4, 5, 7};  // from C: A B C D E F G
        if (note.size() < 2 || note[0] < 'A' || note[0] > 'G')
            throw Error(Format("\"{0}\" is not a note", note));
        // A4 is 9 + (4 + 1) * 12 = 69, and Cb4 is -1 + 60 = 59, below the C of its octave.
        int semitone = kSemitones[note[0] - 'A'];
        if (note[1] == '#') ++semitone;
        if (note[1] == 'b') --semitone;
        const char octave = note.back();
        if (octave < '0' || octave > '8' || note.size() != (note[1] == '#' || note[1] == 'b' ? 3u : 2u))
            throw Error(Format("\"{0}\" is not a note", note));
        return static_cast<float>(semitone + (octave - '0' + 1) * 12);
    }

    // Takes lie 1000 seeds apart, because each random generator or effect adds one: "seed 5" gives
    // 5 for take 0 and 1005 for take 1. It also restarts the numbers that recipe lines draw.
    void Seed(std::uint32_t value) {
        seed = value + static_cast<std::uint32_t>(take) * 1000;
        numbers.Seed(seed);
    }

    // Kept by reference, so it must outlive the builder.
    const IncludedText& include;
    const int take;
    int takes = 1;
    std::string file;
    RecipeNumbers numbers;
    std::uint32_t seed = 1;
    float level = 0.9f;
    bool loops = false;
    float beat = 0.5f, stepsPerBeat = 4;
    std::vector<NamedWave> bank;
    // The transparent comparison lets Play and PlayRow search with any kind of string, without
    // making a std::string first.
    std::map<std::string, Instrument, std::less<>> instruments;
    std::map<std::string, Pattern, std::less<>> patterns;
};

}  // namespace

std::vector<Wave> BuildTakes(std::string_view text, const IncludedText& include) {
    const std::vector<RecipeLine> lines = ReadRecipe(text);
    std::vector<Wave> takes;
    // The number of takes is known only once the first is built. "takes 3" raises the count from 1
    // to 3 after the first pass, and two more builders follow.
    for (int count = 1; std::ssize(takes) < count;) {
        SoundBuilder builder(include, static_cast<int>(takes.size()));
        takes.push_back(builder.Build(lines));
        count = builder.Takes();
    }
    return takes;
}

// Makes one take only; a `takes` line has no effect on a bank.
std::vector<NamedWave> BuildBank(std::string_view text, const IncludedText& include) {
    return SoundBuilder(include, 0).BuildBank(ReadRecipe(text));
}

}  // namespace engine
