/*
 * Applies the colours of a numbered state to the images listed for it. SetState and Init both end
 * in UpdateStateObjects, and whichever comes first applies the initial state. An empty list of
 * states is never indexed, because Init returns early and SetState rejects every number.
 */
#include "game/ui/widgets/ActivationScript.h"

#include "engine/interface/UIImage.h"

ENGINE_MEMBERS(ActivationScript::ElementState) {
    members.Field("go", &ElementState::go);
    members.Field("colorEnabled", &ElementState::colorEnabled);
    members.Field("color", &ElementState::color);
}

ENGINE_MEMBERS(ActivationScript::ElementStateArray) {
    members.Field("description", &ElementStateArray::description);
    members.Field("elementsArray", &ElementStateArray::elementsArray);
}

ENGINE_MEMBERS(ActivationScriptBase, engine::Component) {
    members.Property("State", &ActivationScriptBase::State, &ActivationScriptBase::SetState);
    members.Property("Activated", &ActivationScriptBase::Activated, &ActivationScriptBase::SetActivated);
}

ENGINE_MEMBERS(ActivationScript, ActivationScriptBase) {
    members.Field("states", &ActivationScript::states);
    members.Field("activeState", &ActivationScript::activeState);
    members.Field("inactiveState", &ActivationScript::inactiveState);
    members.Field("initState", &ActivationScript::initState);
}

void ActivationScript::Init() {
    if (std::exchange(isInited, true) || states.empty()) return;
    // Clamped so that a configured number beyond the list still selects a state: with three
    // states, 7 becomes 2.
    state = std::clamp(initState, 0, static_cast<int>(states.size()) - 1);
    UpdateStateObjects();
}

void ActivationScript::SetState(int value) {
    if (value < 0 || value >= static_cast<int>(states.size())) return;
    // Needed before the comparison: state is 0 by default, so an early SetState(0) would otherwise
    // return without any colours applied. It also keeps a later OnCreate from overwriting the
    // value set here.
    Init();
    if (value == state) return;
    state = value;
    UpdateStateObjects();
}

void ActivationScript::UpdateStateObjects() {
    // Only the elements of the new state are touched; an image that it doesn't list keeps its
    // previous colour.
    for (const ElementState& element : states[static_cast<std::size_t>(state)].elementsArray) {
        auto* image = element.go ? element.go->Get<engine::UIImage>() : nullptr;
        if (image && element.colorEnabled) image->SetColor(element.color);
    }
}

std::string ActivationScript::StateString() const {
    const auto at = static_cast<std::size_t>(state);
    const bool isNamed = at < states.size() && !states[at].description.empty();
    return isNamed ? states[at].description : std::to_string(state);
}
