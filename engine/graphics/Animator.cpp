/*
 * Runs a state machine that picks the clip for the Animation on the same object. OnFrame looks for
 * a transition that holds, TakeTransition uses up its triggers, and SetState records the new state
 * and starts its clip. Parameters are created when first set, and `state` is an index into the
 * asset's list, -1 until a state is entered.
 */
#include "engine/graphics/Animator.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace engine {

// Adds an unknown name with the value 0. The reference points into a vector, so it must not be
// kept across a call that may add another parameter.
Animator::Parameter& Animator::Find(std::string_view name) {
    for (Parameter& parameter : parameters) {
        if (parameter.name == name) return parameter;
    }
    return parameters.emplace_back(Parameter{std::string(name)});
}
float Animator::GetFloat(std::string_view name) const {
    for (const Parameter& parameter : parameters) {
        if (parameter.name == name) return parameter.value;
    }
    return 0;
}

std::string_view Animator::State() const {
    return states && state >= 0 ? std::string_view(states->states[state].name) : std::string_view();
}

// The first state of that name wins. An unknown name leaves the state and the clip as they are.
void Animator::SetState(std::string_view name) {
    if (!states) return;
    for (std::size_t i = 0; i < states->states.size(); ++i) {
        const AnimatorStates::State& wanted = states->states[i];
        if (wanted.name != name) continue;
        state = static_cast<int>(i);
        // The state changes even without an Animation. A state without a clip passes null, which
        // stops the one that was playing.
        if (auto* animation = GetObject().Get<Animation>()) {
            animation->speed = wanted.speed;
            animation->Play(wanted.clip);
        }
        return;
    }
    LogWarning("{0} has no state {1}", states->Path(), name);
}

void Animator::OnEnable() {
    // Enabling starts again at the entry state, but the parameters keep their values.
    if (states && !states->states.empty()) SetState(states->states.front().name);
}

void Animator::OnFrame() {
    if (!states || state < 0) return;
    // At most one transition is taken in a frame, and those from any state go first.
    if (!TakeTransition(states->fromAny)) TakeTransition(states->states[state].transitions);
}

bool Animator::TakeTransition(const std::vector<AnimatorStates::Transition>& transitions) {
    for (const AnimatorStates::Transition& transition : transitions) {
        const auto* animation = GetObject().Get<Animation>();
        // Skipping the current state keeps a lasting condition in `fromAny` from restarting the
        // clip in each frame. A looping clip does not end by itself, so `atEnd` waits until
        // something stops it; without an Animation there is nothing to wait for.
        if (transition.to == State() || (transition.atEnd && animation && animation->IsPlaying())) continue;
        const bool holds =
            std::all_of(transition.when.begin(), transition.when.end(), [&](const auto& condition) {
                const float value = GetFloat(condition.parameter);
                return value >= condition.above && value < condition.below;
            });
        if (!holds) continue;
        // Triggers are reset only after all conditions hold; until then a trigger stays set and
        // waits for its transition.
        for (const auto& condition : transition.when) {
            if (Parameter& parameter = Find(condition.parameter); parameter.trigger) parameter.value = 0;
        }
        SetState(transition.to);
        return true;
    }
    return false;
}

}  // namespace engine

ENGINE_MEMBERS(engine::AnimatorStates::Condition) {
    members.Field("parameter", &Condition::parameter);
    members.Field("above", &Condition::above);
    members.Field("below", &Condition::below);
}
ENGINE_MEMBERS(engine::AnimatorStates::Transition) {
    members.Field("to", &Transition::to);
    members.Field("atEnd", &Transition::atEnd);
    members.Field("when", &Transition::when);
}
ENGINE_MEMBERS(engine::AnimatorStates::State) {
    members.Field("name", &State::name);
    members.Field("clip", &State::clip);
    members.Field("speed", &State::speed);
    members.Field("transitions", &State::transitions);
}
ENGINE_MEMBERS(engine::AnimatorStates, engine::Asset) {
    members.Field("states", &AnimatorStates::states);
    members.Field("fromAny", &AnimatorStates::fromAny);
}
ENGINE_MEMBERS(engine::Animator, engine::Component) {
    members.Field("states", &Animator::states);
}
