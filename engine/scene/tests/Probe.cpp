/*
 * Gathers the notes of all probes in one shared list, which Take hands over and empties, and runs
 * the action a test gave for a hook.
 */
#include "engine/scene/tests/Probe.h"

ENGINE_MEMBERS(engine::Probe, engine::Component) {}

namespace engine {
namespace {

std::vector<std::string> noted;

}  // namespace

std::vector<std::string> Probe::Take() {
    return std::exchange(noted, {});
}
void Probe::Note(const std::string& text) {
    noted.push_back(text);
}

Probe& Probe::AddTo(SceneObject& object, Actions actions) {
    return static_cast<Probe&>(object.Add(
        Class(), [&](Component& made) { static_cast<Probe&>(made).actions = std::move(actions); }));
}

Probe& Probe::Make(std::string_view name, SceneObject* parent, Actions actions) {
    // Stays detached until the actions are set, since create and enable hooks can run inside
    // AddChild or AddRoot and must find them.
    auto object = SceneObject::CreateDetached(name);
    Probe& probe = AddTo(*object, std::move(actions));
    parent ? parent->AddChild(std::move(object)) : World::Current().ActiveScene().AddRoot(std::move(object));
    return probe;
}

void Probe::Run(const char* hook) {
    // Noted first, so the hook is on record even if its action throws.
    Note(GetObject().Name() + "." + hook);
    if (const auto action = actions.find(hook); action != actions.end()) action->second(*this);
}

}  // namespace engine
