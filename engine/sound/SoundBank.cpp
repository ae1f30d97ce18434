/*
 * Holds named clips as one asset and hands them out by name. Write stores each entry as its name
 * and a length-prefixed clip, and the loader registered below reads entries in that layout until
 * no bytes remain.
 */
#include "engine/sound/SoundBank.h"

#include "engine/base/Bytes.h"

ENGINE_MEMBERS(engine::SoundBank, engine::Asset) {}

namespace engine {

SoundBank::SoundBank(std::vector<Entry> entries) {
    for (Entry& entry : entries) {
        auto clip = std::make_shared<SoundClip>(std::move(entry.clip));
        clip->SetPath(entry.name);
        // A later entry with the same name replaces the earlier one.
        clips[entry.name] = std::move(clip);
    }
}

std::shared_ptr<Asset> SoundBank::Part(std::string_view name) const {
    const auto found = clips.find(name);
    return found == clips.end() ? nullptr : found->second;
}

void SoundBank::Write(std::span<const Entry> entries, ByteWriter& packed) {
    for (const Entry& entry : entries) {
        // Packed on its own first, so that its length is known and can precede it.
        ByteWriter clip;
        WriteClip(clip, entry.clip);
        packed.AddText(entry.name);
        packed.AddList(clip.bytes);
    }
}

// Clips are parsed here, so damaged ones throw before a maker is returned.
static const AssetKind banks(SoundBank::Class(), [](std::span<const std::byte> bytes) -> AssetMaker {
    auto entries = std::make_shared<std::vector<SoundBank::Entry>>();
    for (ByteReader reader(bytes); reader.Remaining() > 0;) {
        const std::string name(reader.ReadText());
        entries->push_back({name, ReadClip(reader.ReadBytes(reader.Read<std::uint32_t>()))});
    }
    return [entries](References&) { return std::make_shared<SoundBank>(std::move(*entries)); };
});

}  // namespace engine
