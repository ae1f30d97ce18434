// Many short clips in one asset, such as the lines of a voice. Content names one as "English:Greeting".
#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>

#include "engine/sound/SoundClip.h"

namespace engine {

class SoundBank : public Asset {
    ENGINE_CLASS(SoundBank)
public:
    struct Entry {
        std::string name;
        ClipData clip;
    };

    SoundBank() = default;
    explicit SoundBank(std::vector<Entry> entries);
    /// The clip with this name; null when there is none.
    std::shared_ptr<Asset> Part(std::string_view name) const override;

    /// For packing steps.
    static void Write(std::span<const Entry> entries, ByteWriter& packed);

private:
    std::map<std::string, std::shared_ptr<SoundClip>, std::less<>> clips;
};

}  // namespace engine
