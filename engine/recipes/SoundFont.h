// Recorded instruments and noises, played by FluidSynth from the free sound fonts that Debian packages.
#pragma once

#include <span>
#include <string>

#include "engine/recipes/Synth.h"

namespace engine {

struct SampledNote {
    std::string preset;  // "French_Horns": a preset's name, with underscores for what is no letter or digit
    float at = 0, length = 1;  // seconds
    float key = 60;            // a MIDI note number; fractions are between the semitones
    float force = 0.7f;        // 0..1: how hard it is played, which also changes the timbre
    float volume = 1, pan = 0;
};

struct StereoSamples {
    Samples left, right;
};

/// Plays the notes and lets them fade away for `tail` seconds. Throws an Error that names a missing package or preset.
StereoSamples PlayNotes(std::span<const SampledNote> notes, float tail);

}  // namespace engine
