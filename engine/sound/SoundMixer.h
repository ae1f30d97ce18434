// Mixer groups (buses) with volumes that the game controls. Content holds "main.mixer.json":
//
//     {"groups": [{"name": "Effects", "volume": "sfxVolume"},
//                 {"name": "Voice", "parent": "Effects", "decibels": -3},
//                 {"name": "Music", "volume": "musicVolume", "duckedBy": "Voice"}]}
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
    float Gain() const { return duck * (parent ? gain * parent->Gain() : gain); }

    /// Call in each frame for each of its sounds: OnHeard first, then Duck.
    void OnHeard(std::uint32_t frame) { heardFrame = Gain() > 0 ? frame : heardFrame; }
    void Duck(std::uint32_t frame, float seconds);

private:
    friend class SoundMixer;
    std::shared_ptr<const SoundGroup> parent, duckedBy;
    float decibels = 0, gain = 1;
    float duck = 1;  // the gain, which falls while `duckedBy` is heard
    std::uint32_t heardFrame = 0, duckedFrame = 0;
};

struct SoundGroupInfo {
    ENGINE_RECORD(SoundGroupInfo)
    std::string name;
    std::string parent;  // declared earlier; empty for none
    std::string volume;  // the exposed parameter's name; empty for none
    float decibels = 0;
    std::string duckedBy;  // declared earlier; its sounds lower the volume of this group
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
