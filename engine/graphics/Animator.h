// A state machine that chooses the clip which an Animation plays.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Animation.h"

namespace engine {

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
    struct Transition {
        ENGINE_RECORD(Transition)
        std::string to;
        bool atEnd = false;  // waits for the clip to end
        std::vector<Condition> when;
    };
    struct State {
        ENGINE_RECORD(State)
        std::string name;
        std::shared_ptr<AnimationClip> clip;
        float speed = 1;
        std::vector<Transition> transitions;
    };
    std::vector<State> states;  // the first is the entry state
    std::vector<Transition> fromAny;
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
    bool TakeTransition(const std::vector<AnimatorStates::Transition>& transitions);

    std::vector<Parameter> parameters;
    int state = -1;
};

}  // namespace engine
