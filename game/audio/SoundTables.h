// The data assets that map interface sound ids to clips. Lookups take the first matching group and fall back to
// the `Default` group.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundMixer.h"
#include "game/audio/SoundEnums.h"

struct UIHangarSoundGroup {
    ENGINE_RECORD(UIHangarSoundGroup)
    UIHangarSoundEnum soundType = UIHangarSoundEnum::Default;
    std::shared_ptr<engine::SoundClip> audioClip = {};
};

class UIHangarSoundData : public engine::Asset {
    ENGINE_CLASS(UIHangarSoundData)
public:
    const engine::SoundGroup* AMG() const { return audioMixerGroup.get(); }
    /// Null when the type has no group.
    const UIHangarSoundGroup* operator[](UIHangarSoundEnum type) const;
    std::shared_ptr<engine::SoundClip> GetClip(UIHangarSoundEnum type) const;
    /// For authoring: replaces the table by one empty group per id.
    void FillGroups();

    std::shared_ptr<engine::SoundGroup> audioMixerGroup;
    std::vector<UIHangarSoundGroup> uiHangarSoundGroups;
};

struct UIBattleSoundGroup {
    ENGINE_RECORD(UIBattleSoundGroup)
    UIBattleSoundEnum soundType = UIBattleSoundEnum::Default;
    std::shared_ptr<engine::SoundClip> audioClip = {};
    bool isLoop = false;
    std::string data = {};  // tells groups of one type apart: for `Consumable`, the consumable's id
};

class UIBattleSoundData : public engine::Asset {
    ENGINE_CLASS(UIBattleSoundData)
public:
    const engine::SoundGroup* AMG() const { return audioMixerGroup.get(); }
    /// Null when the type has no group.
    const UIBattleSoundGroup* operator[](UIBattleSoundEnum type) const;
    std::shared_ptr<engine::SoundClip> GetClip(UIBattleSoundEnum type) const;
    bool GetLoop(UIBattleSoundEnum type) const;
    /// Unknown data gives the `Default` clip, not another clip of the same type.
    std::shared_ptr<engine::SoundClip> GetClipWithData(UIBattleSoundEnum type, std::string_view data) const;
    /// For authoring: replaces the table by an empty `Default` group and ten `Consumable` groups.
    void FillGroups();

    std::shared_ptr<engine::SoundGroup> audioMixerGroup;
    std::vector<UIBattleSoundGroup> uiBattleSoundGroups;

private:
    const UIBattleSoundGroup* GroupOrDefault(UIBattleSoundEnum type) const;
};

/// The mixer, the two tables and the debug switches of the AudioDispatcher.
class GameSoundData : public engine::Asset {
    ENGINE_CLASS(GameSoundData)
public:
    std::shared_ptr<engine::SoundMixer> audioMixer;
    std::shared_ptr<UIHangarSoundData> hangarData;
    std::shared_ptr<UIBattleSoundData> battleData;
    std::shared_ptr<engine::SoundGroup> voiceAMG;
    bool logUI = false, logVoice = false, log3d = false;
};
