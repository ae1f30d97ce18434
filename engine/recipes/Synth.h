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

/// What an engine's cylinders or a track's links do: pulses at a rate, in a pattern that repeats every `cylinders`.
struct PulseTrain {
    Glide hertz;
    float seconds = 1;
    int cylinders = 1;
    float uneven = 0.2f;   // how much they differ, from one another and from time to time
    float width = 0.005f;  // seconds
    float rough = 0;       // 0: smooth pulses; 1: bursts of noise
};
Samples MakePulses(const PulseTrain& train, std::uint32_t seed);
/// White noise, low-pass filtered as `color` goes from 0 to 1.
Samples Noise(float seconds, float color, std::uint32_t seed);
/// Random impulses at this average rate.
Samples Crackle(float perSecond, float seconds, std::uint32_t seed);

/// Rises over `attack` seconds, dies away within `decay` (0: never), and ends over `release`.
void ApplyEnvelope(Samples& samples, float attack, float decay, float release);

enum class FilterKind { LowPass, HighPass, BandPass };  // what gets through
void Filter(Samples& samples, FilterKind kind, const Glide& hertz, float resonance);
/// Overdrive with soft clipping, of a signal that reaches up to `peak`; the result reaches up to 1.
void Drive(Samples& samples, float amount, float peak);
void Tremolo(Samples& samples, float hertz, float depth);
/// A tremolo without a rhythm, as wind and fire have.
void Flutter(Samples& samples, float hertz, float depth, std::uint32_t seed);
/// What a body of steel or wood sounds like when the signal strikes it (modal synthesis): `modes` partials from `hertz`
/// upwards, of which the lowest falls by 60 dB within `decay` seconds. `bright` from 0 to 1 is the share of the high ones.
/// The result is as loud as the signal was.
void Resonate(Samples& samples, float hertz, float decay, int modes, float bright, std::uint32_t seed);
/// Adds `count` echoes from woods and buildings within `seconds`; the later, the duller.
void Reflect(Samples& samples, int count, float seconds, float wet, std::uint32_t seed);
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
/// By ITU-R BS.1770, in LUFS.
float Loudness(Samples samples);

}  // namespace engine
