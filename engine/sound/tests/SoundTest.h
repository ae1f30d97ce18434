// A world that renders its sound into memory, and measurements of that sound.
#pragma once

#include <cmath>
#include <gmock/gmock.h>
#include <numbers>

#include "engine/scene/World.h"
#include "engine/sound/SoundDevice.h"
#include "engine/sound/SoundSource.h"

namespace engine {

/// Root mean square of one channel, or of all.
inline float Rms(const Wave& wave, int channel = -1) {
    double sum = 0;
    std::size_t count = 0;
    for (std::size_t i = 0; i < wave.samples.size(); ++i) {
        if (channel >= 0 && static_cast<int>(i) % wave.channels != channel) continue;
        sum += wave.samples[i] * wave.samples[i];
        ++count;
    }
    return count ? static_cast<float>(std::sqrt(sum / static_cast<double>(count))) : 0;
}

/// Of the first channel, by zero crossings, in Hz.
inline float Frequency(const Wave& wave) {
    const auto channels = static_cast<std::size_t>(wave.channels);
    int crossings = 0;
    for (std::size_t i = channels; i < wave.samples.size(); i += channels)
        crossings += wave.samples[i - channels] < 0 && wave.samples[i] >= 0;
    return static_cast<float>(crossings) / wave.Seconds();
}

/// The amplitude of one frequency in the first channel: one bin of a DFT.
inline float AmplitudeAt(const Wave& wave, float hertz) {
    double x = 0, y = 0;
    for (std::size_t i = 0; i < wave.Frames(); ++i) {
        const double angle = static_cast<double>(i) * hertz * 2 * std::numbers::pi / wave.rate;
        x += std::cos(angle) * wave.samples[i * static_cast<std::size_t>(wave.channels)];
        y += std::sin(angle) * wave.samples[i * static_cast<std::size_t>(wave.channels)];
    }
    return static_cast<float>(std::sqrt(x * x + y * y) * 2 / static_cast<double>(wave.Frames()));
}

inline Wave Tone(float hertz, float seconds, int channels = 1) {
    Wave wave{8000, channels, {}};
    const auto frames = static_cast<std::size_t>(seconds * 8000);
    for (std::size_t i = 0; i < frames * static_cast<std::size_t>(channels); ++i)
        wave.samples.push_back(0.5f * std::sin(static_cast<float>(i / static_cast<std::size_t>(channels)) *
                                               hertz * 2 * std::numbers::pi_v<float> / 8000));
    return wave;
}

struct SoundTest : testing::Test {
    World world;
    SoundDevice device{SoundOutput::Memory};
    SceneObject& listener = SceneObject::Create("head");

    SoundTest() { listener.Add<SoundListener>(); }

    SoundSource& AddSource(const Wave& wave, Vector3 position = {}) {
        SceneObject& object = SceneObject::Create("thing");
        object.SetPosition(position);
        SoundSource& source = object.Add<SoundSource>();
        source.clip = std::make_shared<SoundClip>(wave);
        return source;
    }

    /// Runs the game that long, and returns its output.
    Wave Record(float seconds) {
        Wave recorded{44100, 2, {}};
        for (float left = seconds; left > 0.001f; left -= 0.02f) {
            world.Step(0.02);
            const Wave next = device.Record(0.02f);
            recorded.samples.insert(recorded.samples.end(), next.samples.begin(), next.samples.end());
        }
        return recorded;
    }
    /// The same after gain ramps have ended.
    Wave RecordSettled(float seconds) {
        Record(0.1f);
        return Record(seconds);
    }
};

}  // namespace engine
