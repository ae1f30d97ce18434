// Keyframe animation: clips, their player, and a state machine that chooses among them.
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
    /// A track's resolved destination, looked up once when the clip starts.
    struct Target {
        Handle<SceneObject> object;
        Handle<Component> component;
        const FieldMember* field = nullptr;
        const PropertyMember* property = nullptr;
        int part = -1;     // of a vector or colour: 0 for x or r
        char channel = 0;  // 'P', 'R', 'S' or 'A' of the object itself
    };
    Target Find(const AnimationClip::Track& track) const;
    static void Write(const Target& target, float value);

    std::shared_ptr<AnimationClip> clip;
    std::vector<Target> targets;
    float time = 0;
};

/// An Animator's state machine: states with their clips, and the transitions between them.
class AnimatorStates : public Asset {
    ENGINE_CLASS(AnimatorStates)
public:
    /// Holds when the parameter is at least `above` and below `below`; true counts as 1. A trigger is
    /// consumed.
    struct Condition {
        ENGINE_RECORD(Condition)
        std::string parameter;
        float above = 0.5f, below = 1e9f;
    };
    struct Change {
        ENGINE_RECORD(Change)
        std::string to;
        bool atEnd = false;  // waits for the clip to end
        std::vector<Condition> when;
    };
    struct State {
        ENGINE_RECORD(State)
        std::string name;
        std::shared_ptr<AnimationClip> clip;
        float speed = 1;
        std::vector<Change> changes;
    };
    std::vector<State> states;  // the first is the entry state
    std::vector<Change> fromAny;
};

/// Named parameters choose what the Animation on the same object plays.
class Animator : public Component {
    ENGINE_CLASS(Animator)
public:
    std::shared_ptr<AnimatorStates> states;

    void SetFloat(std::string_view name, float value) { Find(name).value = value; }
    void SetInt(std::string_view name, int value) { Find(name).value = static_cast<float>(value); }
    void SetBool(std::string_view name, bool value) { Find(name).value = value ? 1 : 0; }
    void SetTrigger(std::string_view name) { Find(name) = {std::string(name), 1, true}; }
    void ResetTrigger(std::string_view name) { Find(name).value = 0; }
    float GetFloat(std::string_view name) const;
    int GetInt(std::string_view name) const { return static_cast<int>(GetFloat(name)); }
    bool GetBool(std::string_view name) const { return GetFloat(name) != 0; }
    /// The current state's name; empty when there is none.
    std::string_view State() const;
    void SetState(std::string_view name);

protected:
    void OnEnable() override;
    void OnFrame() override;

private:
    struct Parameter {
        std::string name;
        float value = 0;
        bool trigger = false;
    };
    Parameter& Find(std::string_view name);
    bool Follow(const std::vector<AnimatorStates::Change>& changes);

    std::vector<Parameter> parameters;
    int state = -1;
};

}  // namespace engine
