/*
 * Creates mono signals as float vectors and reshapes them in place. A generator returns a new
 * vector; an effect takes one by reference and may change its length. Durations become sample
 * counts through SampleCount, and sweeps come from Glide::At. Random functions build their own
 * Xorshift from the caller's seed, so no state outlives a call and equal arguments repeat the same
 * sound; adding or reordering draws alters the results. For a seamless loop, effects that append a
 * tail, such as Echo and Reverb, belong before Wrap, which folds that tail back into the
 * beginning.
 */
#include "engine/recipes/Synth.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>
#include <utility>

namespace engine {
namespace {

constexpr float kTwoPi = 6.28318531f;

// Rounds to the nearest sample; 0.4 s gives 17640. Negative times count as 0, because converting a
// negative float to an unsigned type is undefined.
std::size_t SampleCount(float seconds) {
    return static_cast<std::size_t>(std::max(seconds, 0.0f) * kSoundRate + 0.5f);
}

class Xorshift {
public:
    // Adding 1 gives seed 0 the state 1, since a state of 0 would stay 0 through the shifts and
    // XORs.
    explicit Xorshift(std::uint32_t seed) : state(seed * 2654435761u + 1) {}
    float Next() {  // -1..1
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return static_cast<float>(static_cast<std::int32_t>(state)) * 0x1p-31f;
    }

private:
    std::uint32_t state;
};

/// PolyBLEP: band-limits the discontinuity at phase 0, which would alias.
float PolyBlep(float phase, float step) {
    // Just after the jump the correction rises from -1 to 0, and just before it from 0 to 1, so
    // subtracting it from a saw makes both sides meet at 0. With a step of 0 neither branch is
    // taken, which also avoids dividing by it.
    if (phase < step) {
        const float t = phase / step;
        return t + t - t * t - 1;
    }
    if (phase > 1 - step) {
        const float t = (phase - 1) / step;
        return t * t + t + t + 1;
    }
    return 0;
}

float Oscillator(Waveform form, float phase, float step, float pulse) {
    switch (form) {
        case Waveform::Sine:
            return std::sin(phase * kTwoPi);
        case Waveform::Triangle:
            return 4 * std::abs(phase - 0.5f) - 1;
        case Waveform::Saw:
            return 2 * phase - 1 - PolyBlep(phase, step);
        case Waveform::Square: {
            // The falling edge lies at phase == pulse. This shifts it to 0, where PolyBlep looks
            // for it: with a pulse of 0.25, phase 0.25 becomes 1 and wraps to 0.
            float other = phase + 1 - pulse;
            other -= std::floor(other);
            return (phase < pulse ? 1.0f : -1.0f) + PolyBlep(phase, step) - PolyBlep(other, step);
        }
    }
    return 0;
}

}  // namespace

// Halfway from 100 to 400 the exponential sweep gives 200, where a linear one would give 250.
// Without a duration the end value holds from the start.
float Glide::At(float time) const {
    if (time >= seconds || seconds <= 0) return to;
    const float part = std::max(time, 0.0f) / seconds;
    return from > 0 && to > 0 ? from * std::pow(to / from, part) : from + (to - from) * part;
}

Samples MakeTone(const Tone& tone) {
    Samples samples(SampleCount(tone.seconds));
    const int voices = std::clamp(tone.voices, 1, 16);
    for (int voice = 0; voice < voices; ++voice) {
        // Spreads the voices evenly around the pitch: three voices over 20 cents get -10, 0 and
        // +10.
        const float cents =
            voices > 1 ? tone.cents * (static_cast<float>(voice) / static_cast<float>(voices - 1) - 0.5f) : 0;
        const float detune = std::exp2(cents / 1200);
        double phase = voice * 0.381966, modulatorPhase = 0;
        float step = 0;
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const float time = static_cast<float>(i) / kSoundRate;
            if (i % 16 == 0) {  // control rate
                float hertz = tone.hertz.At(time) * detune;
                if (tone.vibratoCents != 0)
                    hertz *=
                        std::exp2(tone.vibratoCents * std::sin(time * tone.vibratoHertz * kTwoPi) / 1200);
                // Staying below 0.5 keeps the pitch under half the sample rate and PolyBlep's two
                // ranges apart.
                step = std::clamp(hertz / kSoundRate, 0.0f, 0.49f);
            }
            double at = phase;
            if (tone.fmRatio > 0) {
                // The modulator shifts only the phase that is read, so the carrier keeps its own
                // pace. Dividing by 2 pi makes fmDepth an angle in radians.
                at += tone.fmDepth.At(time) * std::sin(static_cast<float>(modulatorPhase) * kTwoPi) / kTwoPi;
                modulatorPhase += step * tone.fmRatio;
                modulatorPhase -= std::floor(modulatorPhase);
            }
            at -= std::floor(at);
            samples[i] += Oscillator(tone.form, static_cast<float>(at), step, tone.pulse);
            phase += step;
            phase -= std::floor(phase);
        }
    }
    // Voices out of step add up in power rather than amplitude, so four of them are halved, not
    // quartered.
    const float gain = 1 / std::sqrt(static_cast<float>(voices));
    for (float& sample : samples)
        sample *= gain;
    return samples;
}

Samples MakePulses(const PulseTrain& train, std::uint32_t seed) {
    Xorshift random(seed);
    struct Cylinder {
        float level, delay;  // the delay in periods
    };
    std::vector<Cylinder> cylinders(static_cast<std::size_t>(std::clamp(train.cylinders, 1, 64)));
    for (Cylinder& cylinder : cylinders)
        cylinder = {1 + train.uneven * random.Next(), train.uneven * 0.15f * random.Next()};

    const float width = std::max(train.width, 0.0002f);
    const std::size_t size = SampleCount(width) + 1;
    Samples samples(SampleCount(train.seconds));
    float at = 0;
    for (std::size_t i = 0; at < train.seconds; ++i) {
        const Cylinder& cylinder = cylinders[i % cylinders.size()];
        // The floor of 0.1 Hz keeps the period finite; the loop ends because at grows by it each
        // time.
        const float period = 1 / std::max(train.hertz.At(at), 0.1f);
        const float delay = cylinder.delay + train.uneven * 0.1f * random.Next();
        const float level = cylinder.level * (1 + train.uneven * random.Next());
        // The delay shifts this pulse but isn't added to at, so irregularities don't pile up. A
        // pulse that would start before 0 starts at 0.
        const std::size_t start = SampleCount(at + delay * period);
        for (std::size_t k = 0; k < size && start + k < samples.size(); ++k) {
            const float part = static_cast<float>(k) / static_cast<float>(size);
            const float smooth = 0.5f - 0.5f * std::cos(part * kTwoPi);
            const float burst = random.Next() * std::exp(-5 * part);
            samples[start + k] += level * std::lerp(smooth, burst, train.rough);
        }
        at += period;
    }
    return samples;
}

Samples Noise(float seconds, float color, std::uint32_t seed) {
    Samples samples(SampleCount(seconds));
    Xorshift random(seed);
    const float smoothing = std::pow(0.005f, std::clamp(color, 0.0f, 1.0f));
    // Smoothing scales the variance of white noise by smoothing / (2 - smoothing). This gain
    // restores it, so colours are equally strong; at 0.005 it is about 20.
    const float gain = std::sqrt((2 - smoothing) / smoothing);
    float last = 0;
    for (float& sample : samples) {
        last += (random.Next() - last) * smoothing;
        sample = last * gain;
    }
    return samples;
}

Samples Crackle(float perSecond, float seconds, std::uint32_t seed) {
    Samples samples(SampleCount(seconds));
    Xorshift random(seed);
    const float probability = perSecond / kSoundRate;
    for (float& sample : samples) {
        if ((random.Next() + 1) / 2 < probability) sample = random.Next();
    }
    return samples;
}

void ApplyEnvelope(Samples& samples, float attack, float decay, float release) {
    // The factor per sample that multiplies up to 0.001, or -60 dB, after decay seconds.
    const float fade = decay > 0 ? std::pow(0.001f, 1 / (decay * kSoundRate)) : 1;
    const auto rise = static_cast<float>(SampleCount(attack)),
               fall = static_cast<float>(SampleCount(release));
    const auto size = static_cast<float>(samples.size());
    float level = 1;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const auto at = static_cast<float>(i);
        float gain = level;
        // The decay waits until the attack is over, so the signal reaches full level first.
        if (at < rise)
            gain *= at / rise;
        else
            level *= fade;
        if (size - at < fall) gain *= (size - at) / fall;
        samples[i] *= gain;
    }
}

// A state-variable filter: a and b carry its two integrators from sample to sample, and all three
// kinds of output are read from the same step. It starts from silence on each call.
void Filter(Samples& samples, FilterKind kind, const Glide& hertz, float resonance) {
    const float damping = 1 / std::max(resonance, 0.5f);
    float a = 0, b = 0, g = 0, one = 0, two = 0;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        if (i == 0 || (i % 16 == 0 && hertz.from != hertz.to)) {
            const float at =
                std::clamp(hertz.At(static_cast<float>(i) / kSoundRate), 5.0f, kSoundRate * 0.45f);
            g = std::tan(kTwoPi / 2 * at / kSoundRate);
            one = 1 / (1 + g * (g + damping));
            two = g * one;
        }
        const float in = samples[i], high = in - b;
        const float band = one * a + two * high, low = b + g * band;
        a = 2 * band - a;
        b = 2 * low - b;
        // Multiplying by damping brings the band-pass to a gain of 1 at its centre, whatever the
        // resonance.
        samples[i] = kind == FilterKind::LowPass    ? low
                     : kind == FilterKind::BandPass ? band * damping
                                                    : in - damping * band - low;
    }
}

void Drive(Samples& samples, float amount, float peak) {
    amount = std::max(amount, 0.01f);
    // Makes an input at peak come out as 1. With an amount of 2, half the peak comes out at about
    // 0.79.
    const float scale = 1 / std::tanh(amount);
    for (float& sample : samples)
        sample = std::tanh(sample * amount / peak) * scale;
}

void Tremolo(Samples& samples, float hertz, float depth) {
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] *=
            1 - depth * (0.5f + 0.5f * std::sin(static_cast<float>(i) * hertz * kTwoPi / kSoundRate));
}

void Flutter(Samples& samples, float hertz, float depth, std::uint32_t seed) {
    Xorshift random(seed);
    float from = random.Next(), to = random.Next(), part = 0;
    for (float& sample : samples) {
        part += hertz * 2 / kSoundRate;
        if (part >= 1) {
            part -= 1;
            from = std::exchange(to, random.Next());
        }
        const float smooth = part * part * (3 - 2 * part);
        sample *= 1 - depth * (0.5f + 0.5f * std::lerp(from, to, smooth));
    }
}

void Resonate(Samples& samples, float hertz, float decay, int modes, float bright, std::uint32_t seed) {
    Xorshift random(seed);
    Samples ringing(samples.size() + SampleCount(decay));
    samples.resize(ringing.size());
    float at = std::max(hertz, 20.0f);
    for (int mode = 0; mode < std::clamp(modes, 1, 200) && at < kSoundRate * 0.45f; ++mode) {
        const float ratio = at / hertz;
        const float level = std::pow(ratio, bright - 1) * (0.6f + 0.4f * random.Next());
        const float fall = decay / std::sqrt(ratio) * (0.7f + 0.3f * random.Next());
        const float radius = std::pow(0.001f, 1 / (std::max(fall, 0.001f) * kSoundRate));
        const float angle = kTwoPi * at / kSoundRate;
        // Each mode is a two-pole resonator: radius sets how fast it dies, angle its pitch. The
        // sine in gain cancels the 1 / sin(angle) of its response, so low modes don't come out
        // louder.
        const float a = 2 * radius * std::cos(angle), b = -radius * radius, gain = level * std::sin(angle);
        float last = 0, before = 0;
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const float out = samples[i] * gain + a * last + b * before;
            before = std::exchange(last, out);
            ringing[i] += out;
        }
        at += hertz * (0.55f + 0.5f * random.Next());  // a plate's modes are equally dense everywhere
    }
    const float gain = Peak(samples) / std::max(Peak(ringing), 1e-6f);
    for (float& sample : ringing)
        sample *= gain;
    samples = std::move(ringing);
}

void Reflect(Samples& samples, int count, float seconds, float wet, std::uint32_t seed) {
    Xorshift random(seed);
    std::vector<float> delays(static_cast<std::size_t>(std::clamp(count, 1, 100)));
    for (float& delay : delays)  // most come early
        delay = std::pow(0.5f + 0.5f * random.Next(), 1.6f);
    // Ascending order is required: dull is filtered again for each echo, so an echo has passed the
    // filters of all earlier ones.
    std::ranges::sort(delays);
    Samples dull = samples;
    for (const float delay : delays) {
        const float hertz = std::lerp(9000.0f, 900.0f, delay);
        Filter(dull, FilterKind::LowPass, {hertz, hertz}, 0.5f);
        Add(samples, dull, 0.01f + delay * seconds,
            wet * std::exp(-4 * delay) * (0.6f + 0.4f * random.Next()));
    }
}

void Echo(Samples& samples, float seconds, float wet) {
    const std::size_t delay = std::max<std::size_t>(SampleCount(seconds), 1);
    wet = std::clamp(wet, 0.0f, 0.95f);
    if (wet < 0.001f) return;
    // How many echoes it takes to fall to 0.3 %: about 8.4 for a wet of 0.5. The signal grows by
    // that many delays.
    const float times = std::log(0.003f) / std::log(wet);
    samples.resize(samples.size() + static_cast<std::size_t>(times * static_cast<float>(delay)));
    // Runs front to back in place, so the sample read already contains earlier echoes and they
    // repeat, weaker each time.
    for (std::size_t i = delay; i < samples.size(); ++i)
        samples[i] += samples[i - delay] * wet;
}

void Reverb(Samples& samples, float seconds, float amount, int side) {
    constexpr int kCombs[] = {1557, 1617, 1491, 1422, 1277, 1356, 1188, 1116};
    constexpr int kPasses[] = {556, 441, 341, 225};
    samples.resize(samples.size() + SampleCount(seconds));
    Samples wet(samples.size());
    for (const int comb : kCombs) {
        Samples line(static_cast<std::size_t>(comb + side * 23));
        // Each trip round the line loses level in proportion to its length, in decibels, so lines
        // of different lengths all reach -60 dB after the same time.
        const float back =
            std::pow(0.001f, static_cast<float>(line.size()) / (std::max(seconds, 0.05f) * kSoundRate));
        float lowPassed = 0;
        std::size_t at = 0;
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const float out = line[at];
            lowPassed = out * 0.75f + lowPassed * 0.25f;
            line[at] = samples[i] + lowPassed * back;
            wet[i] += out;
            at = at + 1 < line.size() ? at + 1 : 0;
        }
    }
    for (const int pass : kPasses) {
        Samples line(static_cast<std::size_t>(pass + side * 23));
        std::size_t at = 0;
        for (float& sample : wet) {
            // Feeding forward -0.5 and back 0.5 makes this an all-pass: it blurs the echoes in
            // time while each frequency keeps its level.
            const float out = line[at] - sample * 0.5f;
            line[at] = sample + out * 0.5f;
            sample = out;
            at = at + 1 < line.size() ? at + 1 : 0;
        }
    }
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] += wet[i] * amount * 0.12f;
}

void CrossfadeLoop(Samples& samples, float seconds) {
    const std::size_t over = std::min(SampleCount(seconds), samples.size() / 2), rest = samples.size() - over;
    for (std::size_t i = 0; i < over; ++i) {
        const float part = static_cast<float>(i) / static_cast<float>(over);
        // The square roots keep the power constant for unlike signals. At i = 0 only samples[rest]
        // sounds, which used to follow samples[rest - 1], now the last sample, so the loop joins
        // without a jump.
        samples[i] = samples[i] * std::sqrt(part) + samples[rest + i] * std::sqrt(1 - part);
    }
    samples.resize(rest);
}

void StartAtZeroCrossing(Samples& samples) {
    // When no neighbours differ in sign or touch 0, this is the end, and the rotation changes
    // nothing.
    const auto crossing =
        std::adjacent_find(samples.begin(), samples.end(), [](float a, float b) { return a * b <= 0; });
    std::rotate(samples.begin(), crossing, samples.end());
}

void Wrap(Samples& samples, float end) {
    const std::size_t length = std::max<std::size_t>(SampleCount(end), 1);
    // The modulo lets a tail longer than the loop go round several times: with a length of 100,
    // sample 250 lands on 50.
    for (std::size_t i = length; i < samples.size(); ++i)
        samples[i % length] += samples[i];
    samples.resize(length);
}

void RemoveDcOffset(Samples& samples, bool loops) {
    // A filter starts from silence and would treat the two ends of a loop differently, so a loop
    // has its mean subtracted instead, which moves every sample equally.
    if (!loops) return Filter(samples, FilterKind::HighPass, {20, 20}, 0.7f);
    double sum = 0;
    for (const float sample : samples)
        sum += sample;
    for (float& sample : samples)
        sample -= static_cast<float>(sum / static_cast<double>(samples.size()));
}

// Makes room when the sum reaches past the end. Unless it starts at sample 0, the two have to be
// different vectors, as the resize would lengthen both.
void Add(Samples& to, const Samples& what, float at, float volume) {
    const std::size_t start = SampleCount(at);
    if (to.size() < start + what.size()) to.resize(start + what.size());
    for (std::size_t i = 0; i < what.size(); ++i)
        to[start + i] += what[i] * volume;
}

float Peak(const Samples& samples) {
    float peak = 0;
    for (const float sample : samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

float Loudness(Samples samples) {
    Samples treble = samples;  // K-weighting: the ear hears it 4 dB louder
    Filter(treble, FilterKind::HighPass, {1500, 1500}, 0.7f);
    Add(samples, treble, 0, 0.585f);
    // Guarantees one full block, so the averages never divide by 0.
    samples.resize(std::max(samples.size(), SampleCount(0.4f)));

    std::vector<double> blocks;  // the power of 0.4 s each, overlapping
    for (std::size_t at = 0; at + SampleCount(0.4f) <= samples.size(); at += SampleCount(0.1f)) {
        const std::span block(&samples[at], SampleCount(0.4f));
        blocks.push_back(std::inner_product(block.begin(), block.end(), block.begin(), 0.0) /
                         static_cast<double>(block.size()));
    }
    const auto average = [&] {
        return std::accumulate(blocks.begin(), blocks.end(), 0.0) / static_cast<double>(blocks.size());
    };
    // The limit, 10 dB below the average, is captured once before blocks are removed; calling
    // average inside the test would read the vector while it changes. The loudest block always
    // stays.
    std::erase_if(blocks, [quiet = average() / 10](double power) { return power < quiet; });  // pauses
    return static_cast<float>(10 * std::log10(average() + 1e-12) - 0.691);
}

}  // namespace engine
