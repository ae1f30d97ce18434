#include "engine/sound/SoundClip.h"

#include "engine/base/Log.h"
#include "engine/content/AssetPlaceholder.h"
#include "engine/content/Packing.h"

ENGINE_MEMBERS(engine::SoundClip, engine::Asset) {}

namespace engine {

SoundClip::SoundClip() : SoundClip(ClipData()) {}
SoundClip::SoundClip(ClipData data) : data(std::make_shared<const ClipData>(std::move(data))) {}

void SoundClip::OnLoad() {
    if (damage.empty()) return;
    LogError("{0} stays silent: {1}", Path(), damage);
}

static const AssetKind clips(SoundClip::Class(), [](std::span<const std::byte> bytes) -> AssetMaker {
    auto data = std::make_shared<ClipData>();
    std::string damage;
    try {
        *data = ReadClip(bytes);
    } catch (const Error& error) {
        damage = error.what();
    }
    return [data, damage](References&) {
        auto clip = std::make_shared<SoundClip>(std::move(*data));
        clip->damage = damage;
        return clip;
    };
});

static const AssetPlaceholder missingClips(SoundClip::Class(), [] { return std::make_shared<SoundClip>(); });

static void PackFile(PackSource& source, ByteWriter& packed) {
    WriteClip(packed, MakeClipData(DecodeWave(std::as_bytes(std::span(source.Text())))));
}
static const PackStep wavFiles(".wav", SoundClip::Class(), &PackFile);
static const PackStep oggFiles(".ogg", SoundClip::Class(), &PackFile);

}  // namespace engine
