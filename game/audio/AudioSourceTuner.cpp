/*
 * Looks up a channel's preset in the dispatcher's preset asset and applies it to a sound source,
 * either one passed in or one newly added to an object.
 */
#include "game/audio/AudioSourceTuner.h"

#include "engine/base/Log.h"
#include "game/audio/AudioDispatcher.h"
#include "game/audio/AudioSourcePreset.h"

using engine::SoundSource;

void AudioSourceTuner::TuneAudioSource(SoundSource& source, AudioChannel channel) const {
    if (const AudioSourcePreset* preset = dispatcher.AudioSourcePresetsAsset().Find(channel))
        source.Use(preset->settings);
    else
        engine::LogError("Couldn't find AudioSourcePreset for channel {0}", channel);
}

SoundSource& AudioSourceTuner::AddTunedAudioSource(engine::SceneObject& object, AudioChannel channel,
                                                   std::optional<float> volumeMultiplier) const {
    SoundSource& source = object.Add<SoundSource>();
    TuneAudioSource(source, channel);
    if (volumeMultiplier) MultiplyVolume(channel, source, *volumeMultiplier);
    return source;
}

void AudioSourceTuner::MultiplyVolume(AudioChannel channel, SoundSource& source, float multiplier) const {
    const AudioSourcePreset* preset = dispatcher.AudioSourcePresetsAsset().Find(channel);
    // Starts from the preset's volume, not the source's current one, so repeated calls don't
    // compound: 0.5 times 0.8 gives 0.4 each time.
    source.volume = (preset ? preset->settings.volume : 1) * multiplier;
}
