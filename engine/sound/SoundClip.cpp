/*
 * Turns sound files into packed clips, and packed clips back into SoundClip objects. PackFile
 * decodes a file, and Write stores each take behind its size, so that the AssetKind can read takes
 * until the bytes run out. An Error while reading does not stop the load: the clip becomes silent
 * and carries the message in damage, which OnLoad logs.
 */
#include "engine/sound/SoundClip.h"

#include "engine/base/Log.h"
#include "engine/content/AssetPlaceholder.h"
#include "engine/content/Packing.h"

ENGINE_MEMBERS(engine::SoundClip, engine::Asset) {}

namespace engine {

SoundClip::SoundClip() : SoundClip(ClipData()) {}
SoundClip::SoundClip(ClipData data) : data(std::make_shared<const ClipData>(std::move(data))) {}

// Throws when the list is empty, through at(0). The first take is moved into this clip, so the
// loop starts at the second.
SoundClip::SoundClip(std::vector<ClipData> takes) : SoundClip(std::move(takes.at(0))) {
    for (ClipData& take : std::span(takes).subspan(1))
        otherTakes.push_back(std::make_shared<SoundClip>(std::move(take)));
}

float SoundClip::Length() const {
    float length = static_cast<float>(data->frames) / static_cast<float>(data->rate);
    for (const auto& take : otherTakes)
        length = std::max(length, take->Length());
    return length;
}

void SoundClip::OnLoad() {
    if (damage.empty()) return;
    LogError("{0} stays silent: {1}", Path(), damage);
}

void SoundClip::Write(std::span<const ClipData> takes, ByteWriter& packed) {
    for (const ClipData& take : takes) {
        ByteWriter clip;
        WriteClip(clip, take);
        packed.AddList(clip.bytes);
    }
}

static const AssetKind clips(SoundClip::Class(), [](std::span<const std::byte> bytes) -> AssetMaker {
    auto takes = std::make_shared<std::vector<ClipData>>();
    std::string damage;
    try {
        // Runs at least once, even for empty input, so that takes cannot stay empty, which the
        // constructor would reject.
        for (ByteReader reader(bytes); reader.Remaining() > 0 || takes->empty();)
            takes->push_back(ReadClip(reader.ReadBytes(reader.Read<std::uint32_t>())));
    } catch (const Error& error) {
        damage = error.what();
        // Also drops the takes that were read before the error: a clip is either whole or silent.
        takes->assign(1, {});
    }
    return [takes, damage](References&) {
        auto clip = std::make_shared<SoundClip>(std::move(*takes));
        clip->damage = damage;
        return clip;
    };
});

static const AssetPlaceholder missingClips(SoundClip::Class(), [] { return std::make_shared<SoundClip>(); });

static void PackFile(PackSource& source, ByteWriter& packed) {
    const ClipData clip = MakeClipData(DecodeWave(std::as_bytes(std::span(source.Text()))));
    SoundClip::Write({&clip, 1}, packed);
}
static const PackStep wavFiles(".wav", SoundClip::Class(), &PackFile);
static const PackStep oggFiles(".ogg", SoundClip::Class(), &PackFile);

}  // namespace engine
