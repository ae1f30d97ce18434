// The source settings of each audio channel. They are authored as a template with one SoundSource per channel,
// on an object named after the channel.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/content/Template.h"
#include "engine/sound/SoundSource.h"
#include "game/audio/AudioChannel.h"

struct AudioSourcePreset {
    AudioChannel channel = AudioChannel::Default;
    engine::SoundSettings settings;  // mixer group, volume, attenuation, the four custom curves ...
};

class AudioSourcePresetsAsset : public engine::Asset {
    ENGINE_CLASS(AudioSourcePresetsAsset)
public:
    /// Replaces the presets by those of the sources below `options`; other object names are skipped.
    void InitializeAudioSourcePresets(const engine::SceneObject& options);
    /// Indexes the presets. Throws when a channel has two.
    void Initialize();
    /// Null when the channel has none.
    const AudioSourcePreset* Find(AudioChannel channel) const;

    std::vector<AudioSourcePreset> presets;

protected:
    void OnLoad() override;

private:
    std::shared_ptr<engine::Template> optionsTemplate;
    std::map<AudioChannel, AudioSourcePreset> presetsDictionary;
};
