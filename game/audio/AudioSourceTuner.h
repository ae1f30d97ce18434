#pragma once

#include <optional>

#include "game/audio/AudioChannel.h"

namespace engine {
class SceneObject;
class SoundSource;
}  // namespace engine
class AudioDispatcher;

/// Applies the channel presets of the AudioDispatcher to sound sources.
class AudioSourceTuner {
public:
    explicit AudioSourceTuner(AudioDispatcher& dispatcher) : dispatcher(dispatcher) {}

    /// A channel without a preset logs an error and leaves the source as it is.
    void TuneAudioSource(engine::SoundSource& source, AudioChannel channel) const;
    engine::SoundSource& AddTunedAudioSource(engine::SceneObject& object, AudioChannel channel,
                                             std::optional<float> volumeMultiplier = {}) const;
    /// Sets the source's volume to the preset's times `multiplier`.
    void MultiplyVolume(AudioChannel channel, engine::SoundSource& source, float multiplier) const;

private:
    AudioDispatcher& dispatcher;
};
