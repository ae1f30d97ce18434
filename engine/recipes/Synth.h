// Waves, noises and what can be done to them. Everything has one channel and kSoundRate samples a second.
#pragma once

#include <cstdint>
#include <vector>

namespace engine {

using Samples = std::vector<float>;
constexpr int kSoundRate = 44100;

/// A value on its way: both ends above 0 are reached by equal ratios, as ears expect of pitches.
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
    float pulse = 0.5f;  // the upper part of a square wave
    int voices = 1;      // so many at once,
    float cents = 0;     // spread over that much
    float vibratoHertz = 0, vibratoCents = 0;
    float fmRatio = 0;  // another wave, that many times as fast, bends this one
    Glide fmDepth;
};
Samples MakeTone(const Tone& tone);

/// A string that is struck. `bright` from 0 to 1; it fades within about `decay` seconds.
Samples Pluck(float hertz, float seconds, float decay, float bright, std::uint32_t seed);
/// White noise; `color` from 0 to 1 takes its heights away.
Samples Noise(float seconds, float color, std::uint32_t seed);
/// Single clicks, so many a second at random.
Samples Crackle(float perSecond, float seconds, std::uint32_t seed);

/// Rises over `attack` seconds, dies away within `decay` (0: never), and ends over `release`.
void ApplyEnvelope(Samples& samples, float attack, float decay, float release);

enum class FilterKind { LowPass, HighPass, BandPass };  // what gets through
void Filter(Samples& samples, FilterKind kind, const Glide& hertz, float resonance);
/// Louder, but bent where it would go over the edge.
void Drive(Samples& samples, float amount);
void Tremolo(Samples& samples, float hertz, float depth);
/// Goes on until the echoes are gone.
void Echo(Samples& samples, float seconds, float share);
/// The walls around: they are heard for `seconds`. Different `side`s go together as left and right.
void Reverb(Samples& samples, float seconds, float share, int side);
/// The end goes over into the beginning; it gets shorter by `seconds`.
void CrossfadeLoop(Samples& samples, float seconds);
/// What lies beyond `end` seconds sounds at the beginning.
void Wrap(Samples& samples, float end);

/// Around 0, where loudspeakers rest. What `loops` keeps its seam.
void RemoveDcOffset(Samples& samples, bool loops);
void Add(Samples& to, const Samples& what, float at, float volume);
float Peak(const Samples& samples);

}  // namespace engine
