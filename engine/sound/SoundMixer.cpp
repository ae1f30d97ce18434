/*
 * Builds a tree of volume groups from a list of descriptions and lets the game set their volumes
 * by name. The constructor links each group to its parent and to the group that ducks it, and both
 * must come earlier in the list. SoundGroup::Gain multiplies along the parents, while Duck moves a
 * separate factor over time. The packing step and the AssetKind at the end write and read the same
 * fields in the same order.
 */
#include "engine/sound/SoundMixer.h"

#include <cmath>

#include "engine/base/Format.h"
#include "engine/content/Packing.h"

ENGINE_MEMBERS(engine::SoundGroup, engine::Asset) {}
ENGINE_MEMBERS(engine::SoundMixer, engine::Asset) {}
ENGINE_MEMBERS(engine::SoundGroupInfo) {
    members.Field("name", &SoundGroupInfo::name);
    members.Field("parent", &SoundGroupInfo::parent);
    members.Field("volume", &SoundGroupInfo::volume);
    members.Field("decibels", &SoundGroupInfo::decibels);
    members.Field("duckedBy", &SoundGroupInfo::duckedBy);
}

namespace engine {

void SoundGroup::SetDecibels(float value) {
    // NaN would pass through a clamp and spoil every gain below this group, so it becomes silence,
    // as infinity does.
    if (!std::isfinite(value)) value = -80;
    decibels = Clamp(value, -80, 20);
    // 20 dB is a factor of ten: -6 gives about 0.5, and the upper limit of 20 gives 10. At -80 the
    // gain is exactly 0, so that OnHeard does not count the group as heard.
    gain = decibels <= -80 ? 0 : std::pow(10.0f, decibels / 20);
}

void SoundGroup::Duck(std::uint32_t frame, float seconds) {
    constexpr float kDucked = 0.5f, kFall = 4, kRise = 1;  // gain; gain a second
    // Duck is called for each sound of the group, but the exchange lets only the first call of a
    // frame through. Otherwise a group with many sounds would fade faster.
    if (!duckedBy || std::exchange(duckedFrame, frame) == frame) return;
    const bool isDucked = duckedBy->heardFrame == frame;
    // Falls from 1 to 0.5 in an eighth of a second and takes half a second to rise again.
    duck = isDucked ? std::max(duck - kFall * seconds, kDucked) : std::min(duck + kRise * seconds, 1.0f);
}

SoundMixer::SoundMixer(std::vector<SoundGroupInfo> described) : infos(std::move(described)) {
    for (const SoundGroupInfo& info : infos) {
        auto group = std::make_shared<SoundGroup>();
        group->SetPath(info.name);
        group->SetDecibels(info.decibels);
        // Group sees only the groups added so far, and this one is added last. A group therefore
        // cannot name itself or a later one, which rules out cycles, so the recursion in Gain
        // ends.
        const auto earlier = [&](const std::string& name) -> std::shared_ptr<SoundGroup> {
            if (name.empty()) return nullptr;
            if (auto found = Group(name)) return found;
            throw Error(Format("no group \"{0}\" is declared before \"{1}\"", name, info.name));
        };
        group->parent = earlier(info.parent);
        group->duckedBy = earlier(info.duckedBy);
        groups.push_back(std::move(group));
    }
}

std::shared_ptr<SoundGroup> SoundMixer::Group(std::string_view name) const {
    for (std::size_t i = 0; i < groups.size(); ++i) {
        // infos and groups share their indices. During construction groups is the shorter one, so
        // it sets the bound.
        if (infos[i].name == name) return groups[i];
    }
    return nullptr;
}

SoundGroup* SoundMixer::Exposed(std::string_view name) const {
    for (std::size_t i = 0; i < groups.size(); ++i) {
        // Groups without a parameter have an empty volume, which an empty name must not match.
        if (!name.empty() && infos[i].volume == name) return groups[i].get();
    }
    return nullptr;
}
bool SoundMixer::SetVolume(std::string_view name, float decibels) {
    SoundGroup* group = Exposed(name);
    if (group) group->SetDecibels(decibels);
    return group != nullptr;
}
float SoundMixer::Volume(std::string_view name) const {
    const SoundGroup* group = Exposed(name);
    return group ? group->Decibels() : 0;
}

// --- Content

struct MixerSource {
    ENGINE_RECORD(MixerSource)
    std::vector<SoundGroupInfo> groups;
};

static void PackMixer(PackSource& source, ByteWriter& packed) {
    const auto mixer = source.Read<MixerSource>();
    // The constructor throws for an undeclared group, so a bad file fails when it is packed and
    // not in the game.
    SoundMixer(mixer.groups);  // to check it
    packed.Add(static_cast<std::uint32_t>(mixer.groups.size()));
    for (const SoundGroupInfo& info : mixer.groups) {
        source.AddPart(info.name);
        packed.AddText(info.name);
        packed.AddText(info.parent);
        packed.AddText(info.volume);
        packed.Add(info.decibels);
        packed.AddText(info.duckedBy);
    }
}
static const PackStep mixerFiles(".mixer.json", SoundMixer::Class(), &PackMixer);

static const AssetKind mixers(SoundMixer::Class(), [](std::span<const std::byte> bytes) -> AssetMaker {
    std::vector<SoundGroupInfo> groups;
    ByteReader reader(bytes);
    for (auto count = reader.Read<std::uint32_t>(); count > 0; --count) {
        SoundGroupInfo& info = groups.emplace_back();
        info.name = reader.ReadText();
        info.parent = reader.ReadText();
        info.volume = reader.ReadText();
        info.decibels = reader.Read<float>();
        info.duckedBy = reader.ReadText();
    }
    return [groups](References&) { return std::make_shared<SoundMixer>(groups); };
});

}  // namespace engine

ENGINE_MEMBERS(engine::MixerSource) {
    members.Field("groups", &MixerSource::groups);
}
