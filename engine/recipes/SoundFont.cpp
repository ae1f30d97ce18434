/*
 * Renders a list of notes to stereo samples with a FluidSynth instance that lives for one call.
 * PlayNotes turns each note into a start and an end, sorts these by time, and alternates between
 * rendering up to the next event and applying it. The Player gives each combination of preset,
 * volume and pan its own channel, because these are settings of a channel and not of a note.
 */
#include "engine/recipes/SoundFont.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <fluidsynth.h>
#include <map>
#include <memory>
#include <tuple>

#include "engine/base/Format.h"
#include "engine/base/Math.h"
#include "engine/base/Object.h"

namespace engine {
namespace {

struct Font {
    const char *package, *path;
};
// The order is a priority: when both fonts have a preset, SelectPreset takes it from the first.
// Both have to be installed, even if only one is used.
constexpr Font kFonts[] = {
    {"musescore-general-soundfont-small", "/usr/share/sounds/sf3/MuseScore_General_Lite.sf3"},
    {"fluid-soundfont-gs", "/usr/share/sounds/sf2/FluidR3_GS.sf2"},
};

constexpr int kChannels = 128;

class Player {
public:
    // The settings come before new_fluid_synth because the synth reads most of them when it is
    // made.
    Player() {
        fluid_set_log_function(FLUID_WARN, nullptr, nullptr);  // such as its limits on loudness
        fluid_settings_setnum(settings.get(), "synth.sample-rate", kSoundRate);
        fluid_settings_setint(settings.get(), "synth.midi-channels", kChannels);
        fluid_settings_setint(settings.get(), "synth.polyphony", 2048);
        // Loads only the samples of presets that are selected, not whole fonts.
        fluid_settings_setint(settings.get(), "synth.dynamic-sample-loading", 1);
        fluid_settings_setint(settings.get(), "synth.reverb.active", 0);
        fluid_settings_setint(settings.get(), "synth.chorus.active", 0);
        fluid_settings_setnum(settings.get(), "synth.gain", 1);
        synth.reset(new_fluid_synth(settings.get()));
        for (const Font& font : kFonts) {
            if (fluid_synth_sfload(synth.get(), font.path, 0) == FLUID_FAILED)
                throw Error(Format("{0} is missing: install the package {1}", font.path, font.package));
        }
    }

    /// The channel that plays this preset at this place; the first call makes it.
    int ChannelOf(const SampledNote& note) {
        // The size is taken before the insertion, so channels are numbered 0, 1, 2 and so on. The
        // floats are compared exactly: the slightest difference in volume or pan takes another
        // channel.
        const auto [found, isNew] =
            channels.try_emplace({note.preset, note.volume, note.pan}, static_cast<int>(channels.size()));
        const int channel = found->second;
        if (!isNew) return channel;
        if (channel >= kChannels) throw Error("too many instruments");
        SelectPreset(channel, note.preset);
        // The volume controller is quadratic.
        Control(channel, 7, std::sqrt(Clamp01(note.volume)));
        // Maps -1, 0 and 1 to the controller values 0, 64 and 127; 64 is the centre in MIDI.
        Control(channel, 10, (Clamp(note.pan, -1, 1) + 1) / 2);
        return channel;
    }

    void Start(int channel, const SampledNote& note) {
        const int key = KeyOf(note);
        const float semitones = note.key - static_cast<float>(key);  // the wheel's range is 2 up and down
        if (semitones != 0)
            fluid_synth_pitch_bend(synth.get(), channel, static_cast<int>(8192 + semitones * 4096));
        // Force 0 becomes velocity 1 and force 1 becomes 127. It must not reach 0, which MIDI
        // treats as the end of a note.
        fluid_synth_noteon(synth.get(), channel, key, static_cast<int>(1 + Clamp01(note.force) * 126));
    }
    void End(int channel, const SampledNote& note) { fluid_synth_noteoff(synth.get(), channel, KeyOf(note)); }

    // Appends sound up to the absolute sample `until`. The synth's time advances only here, so
    // events that fall on the same sample take effect together.
    void Render(StereoSamples& sound, std::size_t until) {
        const std::size_t from = sound.left.size();
        if (until <= from) return;
        sound.left.resize(until);
        sound.right.resize(until);
        fluid_synth_write_float(synth.get(), static_cast<int>(until - from), sound.left.data() + from, 0, 1,
                                sound.right.data() + from, 0, 1);
    }

private:
    // Start and End both use this, so that a note is ended on the very key that it started on.
    static int KeyOf(const SampledNote& note) {
        return static_cast<int>(std::lround(Clamp(note.key, 0, 127)));
    }
    void Control(int channel, int controller, float value) {
        fluid_synth_cc(synth.get(), channel, controller, static_cast<int>(std::lround(value * 127)));
    }

    // Compares character by character, so the lengths must agree too: "French_Horns" finds "French
    // Horns". An underscore stands for exactly one character.
    void SelectPreset(int channel, const std::string& name) {
        const auto isSame = [](char a, char b) {
            return a == b || (b == '_' && !std::isalnum(static_cast<unsigned char>(a)));
        };
        // FluidSynth numbers its fonts from the one loaded last, so counting down begins with the
        // first of kFonts.
        for (int i = fluid_synth_sfcount(synth.get()); i-- > 0;) {
            fluid_sfont_t* font = fluid_synth_get_sfont(synth.get(), static_cast<unsigned>(i));
            fluid_sfont_iteration_start(font);
            while (fluid_preset_t* preset = fluid_sfont_iteration_next(font)) {
                if (!std::ranges::equal(std::string_view(fluid_preset_get_name(preset)), name, isSame))
                    continue;
                // Names the font as well, since both fonts may use the same bank and program
                // numbers.
                fluid_synth_program_select(synth.get(), channel, fluid_sfont_get_id(font),
                                           fluid_preset_get_banknum(preset), fluid_preset_get_num(preset));
                return;
            }
        }
        throw Error(Format("no sound font has a preset \"{0}\"", name));
    }

    struct Delete {
        void operator()(fluid_settings_t* one) const { delete_fluid_settings(one); }
        void operator()(fluid_synth_t* one) const { delete_fluid_synth(one); }
    };
    // Declared before the synth and thus destroyed after it, as the synth needs its settings until
    // it is deleted.
    std::unique_ptr<fluid_settings_t, Delete> settings{new_fluid_settings()};
    std::unique_ptr<fluid_synth_t, Delete> synth;
    std::map<std::tuple<std::string, float, float>, int> channels;
};

}  // namespace

StereoSamples PlayNotes(std::span<const SampledNote> notes, float tail) {
    struct Event {
        float at;
        bool isStart;  // what ends comes first, so that a repeated note sounds again
        const SampledNote* note;
    };
    std::vector<Event> events;
    for (const SampledNote& note : notes) {
        // A negative start is moved to 0 and the end moves along, so the note keeps its length.
        events.push_back({std::max(note.at, 0.0f), true, &note});
        events.push_back({std::max(note.at, 0.0f) + note.length, false, &note});
    }
    // false sorts before true, which puts ends first at equal times; otherwise equal events keep
    // the order of the notes.
    std::ranges::stable_sort(events, {},
                             [](const Event& event) { return std::pair(event.at, event.isStart); });

    Player player;
    StereoSamples sound;
    float end = 0;
    for (const Event& event : events) {
        end = event.at;
        // The sound up to the event has to be rendered before the event changes the synth.
        // Positions come from absolute times, so rounding errors do not add up.
        player.Render(sound, static_cast<std::size_t>(end * kSoundRate));
        const int channel = player.ChannelOf(*event.note);
        if (event.isStart)
            player.Start(channel, *event.note);
        else
            player.End(channel, *event.note);
    }
    // Counts from the last event, usually the end of a note. Without notes this gives `tail`
    // seconds of silence.
    player.Render(sound, static_cast<std::size_t>((end + tail) * kSoundRate));
    return sound;
}

}  // namespace engine
