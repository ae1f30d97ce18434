/*
 * Finds the clip for an interface sound id by a linear search through tables held in assets. In
 * both tables the index operator gives the first matching group or null, and GetClip builds on it
 * by trying `Default` next, so its result is null when that is missing too. Battle groups carry a
 * loop flag and a data string as well, which lets several groups share one type. The FillGroups
 * methods lay out fresh tables for authors to fill in.
 */
#include "game/audio/SoundTables.h"

using engine::SoundClip;

ENGINE_MEMBERS(UIHangarSoundGroup) {
    members.Field("soundType", &UIHangarSoundGroup::soundType);
    members.Field("audioClip", &UIHangarSoundGroup::audioClip);
}
ENGINE_MEMBERS(UIHangarSoundData, engine::Asset) {
    members.Field("audioMixerGroup", &UIHangarSoundData::audioMixerGroup);
    members.Field("uiHangarSoundGroups", &UIHangarSoundData::uiHangarSoundGroups);
}
ENGINE_MEMBERS(UIBattleSoundGroup) {
    members.Field("soundType", &UIBattleSoundGroup::soundType);
    members.Field("audioClip", &UIBattleSoundGroup::audioClip);
    members.Field("isLoop", &UIBattleSoundGroup::isLoop);
    members.Field("data", &UIBattleSoundGroup::data);
}
ENGINE_MEMBERS(UIBattleSoundData, engine::Asset) {
    members.Field("audioMixerGroup", &UIBattleSoundData::audioMixerGroup);
    members.Field("uiBattleSoundGroups", &UIBattleSoundData::uiBattleSoundGroups);
}
// Only the mixer and the two tables are declared as required; `voiceAMG` is null unless it is set.
ENGINE_MEMBERS(GameSoundData, engine::Asset) {
    members.Required("audioMixer", &GameSoundData::audioMixer);
    members.Required("hangarData", &GameSoundData::hangarData);
    members.Required("battleData", &GameSoundData::battleData);
    members.Field("voiceAMG", &GameSoundData::voiceAMG);
    members.Field("logUI", &GameSoundData::logUI);
    members.Field("logVoice", &GameSoundData::logVoice);
    members.Field("log3d", &GameSoundData::log3d);
}

// The pointer leads into the vector, so FillGroups or any other change to the table can invalidate
// it.
const UIHangarSoundGroup* UIHangarSoundData::operator[](UIHangarSoundEnum type) const {
    for (const UIHangarSoundGroup& group : uiHangarSoundGroups) {
        if (group.soundType == type) return &group;
    }
    return nullptr;
}

std::shared_ptr<SoundClip> UIHangarSoundData::GetClip(UIHangarSoundEnum type) const {
    const UIHangarSoundGroup* group = (*this)[type];
    // The fallback is for a missing group only: a group that exists without a clip gives null, not
    // the `Default` clip.
    if (!group) group = (*this)[UIHangarSoundEnum::Default];
    return group ? group->audioClip : nullptr;
}

void UIHangarSoundData::FillGroups() {
    uiHangarSoundGroups.clear();
    // Only the id is set, so each new group starts without a clip.
    for (const auto& entry : NamesOf(UIHangarSoundEnum()).Entries())
        uiHangarSoundGroups.push_back({static_cast<UIHangarSoundEnum>(entry.value)});
}

const UIBattleSoundGroup* UIBattleSoundData::operator[](UIBattleSoundEnum type) const {
    for (const UIBattleSoundGroup& group : uiBattleSoundGroups) {
        if (group.soundType == type) return &group;
    }
    return nullptr;
}

const UIBattleSoundGroup* UIBattleSoundData::GroupOrDefault(UIBattleSoundEnum type) const {
    const UIBattleSoundGroup* group = (*this)[type];
    return group ? group : (*this)[UIBattleSoundEnum::Default];
}

// Ignores `data`, so for a type with several groups the first one answers. GetClipWithData is the
// way to reach the others.
std::shared_ptr<SoundClip> UIBattleSoundData::GetClip(UIBattleSoundEnum type) const {
    const UIBattleSoundGroup* group = GroupOrDefault(type);
    return group ? group->audioClip : nullptr;
}

bool UIBattleSoundData::GetLoop(UIBattleSoundEnum type) const {
    // Uses the same group as GetClip, so that flag and clip belong together: a type without a
    // group takes both from `Default`.
    const UIBattleSoundGroup* group = GroupOrDefault(type);
    return group && group->isLoop;
}

std::shared_ptr<SoundClip> UIBattleSoundData::GetClipWithData(UIBattleSoundEnum type,
                                                              std::string_view data) const {
    for (const UIBattleSoundGroup& group : uiBattleSoundGroups) {
        // Type and data must both match exactly. With `Consumable` groups for "a" and "b", a
        // request for "c" passes over both and ends at `Default`. A matching group without a clip
        // gives null.
        if (group.soundType == type && group.data == data) return group.audioClip;
    }
    return GetClip(UIBattleSoundEnum::Default);
}

void UIBattleSoundData::FillGroups() {
    constexpr std::size_t kConsumableGroups = 10;
    // Makes eleven `Consumable` groups, then turns the first into `Default`, which leaves ten.
    // Their `data` is empty, so until each gets its own, GetClipWithData can't tell them apart.
    uiBattleSoundGroups.assign(1 + kConsumableGroups, {UIBattleSoundEnum::Consumable});
    uiBattleSoundGroups.front().soundType = UIBattleSoundEnum::Default;
}
