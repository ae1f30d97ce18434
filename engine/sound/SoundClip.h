// A sound that sources play. Content holds WAV and OGG files, and recipes (engine/recipes/RECIPES.md).
#pragma once

#include <atomic>
#include <memory>

#include "engine/content/Asset.h"
#include "engine/sound/ClipData.h"

namespace engine {

class SoundClip : public Asset {
    ENGINE_CLASS(SoundClip)
public:
    /// Silence of no length, which is also what a damaged clip becomes.
    SoundClip();
    explicit SoundClip(const Wave& wave) : SoundClip(MakeClipData(wave)) {}
    explicit SoundClip(ClipData data);

    float Length() const {
        return static_cast<float>(data->frames) / static_cast<float>(data->rate);
    }  // in seconds
    const std::shared_ptr<const ClipData>& Data() const { return data; }

    /// The sound device's buffer for it.
    mutable std::shared_ptr<void> onDevice;
    /// Set, and logged, when decoding fails during playback.
    mutable std::atomic<bool> isBroken = false;
    /// Why it could not be decoded, if so; logged when the clip is loaded.
    std::string damage;

private:
    void OnLoad() override;
    std::shared_ptr<const ClipData> data;
};

}  // namespace engine
