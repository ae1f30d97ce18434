// Oscillators, noise and effects. All signals are mono at kSoundRate.
#pragma once

#include <cstdint>
#include <vector>

namespace engine {

using Samples = std::vector<float>;
constexpr int kSoundRate = 44100;

/// A sweep between two values: exponential when both are positive, which suits pitch.
struct Glide {
    float from = 0, to = 0;
    float seconds = 0;  // from then on it stays
    float At(float time) const;
};

enum class Waveform { Sine, Triangle, Saw, Square };

struct Tone {
    Waveform form = Waveform::Sine;
    Glide hertz;
    float seconds = 1;
    float pulse = 0.5f;  // duty cycle of a square wave
    int voices = 1;      // unison voices,
    float cents = 0;     // detuned over this range
    float vibratoHertz = 0, vibratoCents = 0;
    float fmRatio = 0;  // frequency modulation: the modulator's ratio to the carrier
    Glide fmDepth;
};
Samples MakeTone(const Tone& tone);

/// A plucked string (Karplus-Strong). `bright` from 0 to 1; it fades within about `decay` seconds.
Samples Pluck(float hertz, float seconds, float decay, float bright, std::uint32_t seed);
/// White noise, low-pass filtered as `color` goes from 0 to 1.
Samples Noise(float seconds, float color, std::uint32_t seed);
/// Random impulses at this average rate.
Samples Crackle(float perSecond, float seconds, std::uint32_t seed);

/// Rises over `attack` seconds, dies away within `decay` (0: never), and ends over `release`.
void ApplyEnvelope(Samples& samples, float attack, float decay, float release);

enum class FilterKind { LowPass, HighPass, BandPass };  // what gets through
void Filter(Samples& samples, FilterKind kind, const Glide& hertz, float resonance);
/// Overdrive with soft clipping.
void Drive(Samples& samples, float amount);
void Tremolo(Samples& samples, float hertz, float depth);
/// Goes on until the echoes are gone.
void Echo(Samples& samples, float seconds, float wet);
/// Reverberation with a tail of `seconds`. The two `side`s are decorrelated, for stereo.
void Reverb(Samples& samples, float seconds, float amount, int side);
/// Crossfades the end into the beginning; the signal gets shorter by `seconds`.
void CrossfadeLoop(Samples& samples, float seconds);
/// Rotates a loop to its first zero crossing, so that it starts without a click.
void StartAtZeroCrossing(Samples& samples);
/// Mixes what lies beyond `end` seconds into the beginning.
void Wrap(Samples& samples, float end);

/// A signal that `loops` stays seamless.
void RemoveDcOffset(Samples& samples, bool loops);
void Add(Samples& to, const Samples& what, float at, float volume);
float Peak(const Samples& samples);

}  // namespace engine
