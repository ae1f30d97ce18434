// A sound that sources play. Content holds WAV and OGG files, and recipes (engine/recipes/RECIPES.md).
//
// A clip may hold several takes of a sound that is heard often: each play picks another one.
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
    /// At least one.
    explicit SoundClip(std::vector<ClipData> takes);

    /// In seconds; that of the longest take.
    float Length() const;
    const std::shared_ptr<const ClipData>& Data() const { return data; }

    /// The other takes. They are clips of their own, without further takes.
    const std::vector<std::shared_ptr<SoundClip>>& OtherTakes() const { return otherTakes; }
    /// The take that was played last: 0 is the clip itself.
    std::size_t lastTake = 0;

    /// For packing steps.
    static void Write(std::span<const ClipData> takes, ByteWriter& packed);

    /// The sound device's buffer for it.
    mutable std::shared_ptr<void> onDevice;
    /// Set, and logged, when decoding fails during playback.
    mutable std::atomic<bool> isBroken = false;
    /// Why it could not be decoded, if so; logged when the clip is loaded.
    std::string damage;

private:
    void OnLoad() override;
    std::shared_ptr<const ClipData> data;
    std::vector<std::shared_ptr<SoundClip>> otherTakes;
};

}  // namespace engine
