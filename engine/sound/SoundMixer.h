// Mixer groups (buses) with volumes that the game controls. Content holds "main.mixer.json":
//
//     {"groups": [{"name": "Music", "volume": "musicVolume"},
//                 {"name": "Effects", "volume": "sfxVolume"},
//                 {"name": "Voice", "parent": "Effects", "decibels": -3}]}
//
// Sources name a group "main:Music".
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/Asset.h"

namespace engine {

/// Sources are in the same group when they have the same object.
class SoundGroup : public Asset {
    ENGINE_CLASS(SoundGroup)
public:
    /// Its own volume, 0 by default; -80 and less is silence.
    float Decibels() const { return decibels; }
    void SetDecibels(float value);
    /// The linear gain, including its ancestors'.
    float Gain() const { return parent ? gain * parent->Gain() : gain; }

private:
    friend class SoundMixer;
    std::shared_ptr<const SoundGroup> parent;
    float decibels = 0, gain = 1;
};

struct SoundGroupInfo {
    ENGINE_RECORD(SoundGroupInfo)
    std::string name;
    std::string parent;  // declared earlier; empty for none
    std::string volume;  // the exposed parameter's name; empty for none
    float decibels = 0;
};

class SoundMixer : public Asset {
    ENGINE_CLASS(SoundMixer)
public:
    SoundMixer() = default;
    /// Throws when a group's parent is not declared before it.
    explicit SoundMixer(std::vector<SoundGroupInfo> groups);

    /// Null when there is none.
    std::shared_ptr<SoundGroup> Group(std::string_view name) const;
    std::shared_ptr<Asset> Part(std::string_view name) const override { return Group(name); }

    /// Sets an exposed volume parameter; false when there is none of that name.
    bool SetVolume(std::string_view name, float decibels);
    /// 0 when there is none of that name.
    float Volume(std::string_view name) const;

private:
    SoundGroup* Exposed(std::string_view name) const;
    std::vector<SoundGroupInfo> infos;
    std::vector<std::shared_ptr<SoundGroup>> groups;
};

}  // namespace engine
