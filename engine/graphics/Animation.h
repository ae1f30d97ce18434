// Keyframe animation: clips and their player.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/content/Asset.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// A set of curves, each animating one float of the playing object or a descendant.
class AnimationClip : public Asset {
    ENGINE_CLASS(AnimationClip)
public:
    struct Track {
        ENGINE_RECORD(Track)
        std::string object;  // "Body/Turret"; empty for the playing object
        /// "Position.x", "Rotation.y" (degrees), "Scale.z" or "Active" of the object, or a component's field or
        /// property: "OutlineFade.alpha", "UIImage.Color.a".
        std::string value;
        Curve curve;
    };
    std::vector<Track> tracks;
    bool looping = false;

    /// The time of the last key.
    float Length() const;
};

/// Plays one clip at a time on its object.
class Animation : public Component {
    ENGINE_CLASS(Animation)
public:
    std::vector<std::shared_ptr<AnimationClip>> clips;  // the first is the default
    bool playOnEnable = false;
    float speed = 1;

    /// Plays from the start; "" is the default clip. False when there is no such clip.
    bool Play(std::string_view name = {});
    void Play(std::shared_ptr<AnimationClip> clip);
    void Stop() { clip = nullptr; }
    bool IsPlaying() const { return clip != nullptr; }
    const std::shared_ptr<AnimationClip>& Current() const { return clip; }
    float Time() const { return time; }
    /// Seeks, and applies the pose immediately.
    void SetTime(float seconds);

protected:
    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void OnFrame() override;

private:
    enum class Channel { Position, Rotation, Scale, Active };
    /// A track's resolved destination, looked up once when the clip starts.
    struct Target {
        Handle<SceneObject> object;
        Handle<Component> component;
        const FieldMember* field = nullptr;
        const PropertyMember* property = nullptr;
        int part = -1;                      // of a vector or colour: 0 for x or r
        Channel channel = Channel::Active;  // of the object itself
    };
    Target Find(const AnimationClip::Track& track) const;
    static void Write(const Target& target, float value);

    std::shared_ptr<AnimationClip> clip;
    std::vector<Target> targets;
    float time = 0;
};

}  // namespace engine
