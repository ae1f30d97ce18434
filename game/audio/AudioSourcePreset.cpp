/*
 * Reads the channel presets from a template's sources at load, indexes them by channel and serves
 * lookups; the list must be filled before it is indexed.
 */
#include "game/audio/AudioSourcePreset.h"

#include "engine/base/Format.h"

ENGINE_MEMBERS(AudioSourcePresetsAsset, engine::Asset) {
    members.Required("optionsTemplate", &AudioSourcePresetsAsset::optionsTemplate);
}

void AudioSourcePresetsAsset::OnLoad() {
    InitializeAudioSourcePresets(optionsTemplate->Original());
    Initialize();
}

void AudioSourcePresetsAsset::InitializeAudioSourcePresets(const engine::SceneObject& options) {
    presets.clear();
    for (const auto* source : options.GetAllInChildren<engine::SoundSource>(true)) {
        if (const auto channel = engine::ParseEnum<AudioChannel>(source->GetObject().Name()))
            presets.push_back({*channel, *source});
    }
}

void AudioSourcePresetsAsset::Initialize() {
    presetsDictionary.clear();
    for (const AudioSourcePreset& preset : presets) {
        // The index holds copies, so later edits to presets show in Find only after Initialize
        // runs again.
        if (!presetsDictionary.emplace(preset.channel, preset).second)
            throw engine::Error(engine::Format("the channel {0} has two presets", preset.channel));
    }
}

const AudioSourcePreset* AudioSourcePresetsAsset::Find(AudioChannel channel) const {
    const auto found = presetsDictionary.find(channel);
    // Points into the index, so it is valid only until the next Initialize.
    return found == presetsDictionary.end() ? nullptr : &found->second;
}
