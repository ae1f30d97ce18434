/*
 * Switches a set of renderers, objects and components on or off together. OnStart extends the
 * lists with what it finds below the configured parents. Enable stops any pass still running and
 * begins a new one, either at once or one item per frame. Both ways count an index upwards until
 * Switch reports the end.
 */
#include "game/app/scenery/VisibilityActivator.h"

using namespace engine;

ENGINE_MEMBERS(VQ::Utils::VisibilityActivator, engine::Component) {
    members.Field("components", &VisibilityActivator::components);
    members.Field("scriptsParents", &VisibilityActivator::scriptsParents);
    members.Field("sceneObjects", &VisibilityActivator::sceneObjects);
    members.Field("renderersParents", &VisibilityActivator::renderersParents);
    members.Field("useRoutine", &VisibilityActivator::useRoutine);
}

namespace VQ::Utils {
namespace {

/// Whether its class stands in the engine's namespace, as the compiler writes it.
bool IsOfEngine(const Component& component) {
    // In the Itanium ABI a nested name starts with N, then each part with its length:
    // engine::Component is N6engine9ComponentE. A namespace called engine2 would give N7engine2
    // and not match.
    return std::string_view(component.GetClass().type.name()).starts_with("N6engine");
}

}  // namespace

void VisibilityActivator::OnStart() {
    for (const auto& parent : renderersParents) {
        if (!parent) continue;
        for (Renderer* renderer : parent->GetAllInChildren<Renderer>())
            renderers.push_back(renderer);
    }
    for (const auto& parent : scriptsParents) {
        if (!parent) continue;
        for (Component* component : parent->GetAllInChildren<Component>()) {
            if (!IsOfEngine(*component)) components.push_back(component);
        }
    }
}

void VisibilityActivator::OnDisable() {
    // Switch everything now: a routine would stop with this component.
    StopAllRoutines();
    EnableAll(false);
}

void VisibilityActivator::Enable(bool enable) {
    // Without this, an unfinished pass could go on enabling items while the new one disables them.
    StopAllRoutines();
    if (useRoutine)
        StartRoutine(EnableRoutine(enable));
    else
        EnableAll(enable);
}
void VisibilityActivator::EnableAll(bool enable) {
    for (std::size_t index = 0; Switch(index, enable); ++index)
        continue;
}
Routine VisibilityActivator::EnableRoutine(bool enable) {
    for (std::size_t index = 0; Switch(index, enable); ++index)
        co_await EndOfFrame();
}

// Treats the three lists as one. With 2 renderers, 3 objects and 1 component, index 4 is the third
// object, 5 the component, and 6 ends the pass.
bool VisibilityActivator::Switch(std::size_t index, bool enable) {
    if (index < renderers.size()) {
        // An item that no longer exists still returns true; false would end the pass before the
        // remaining items.
        if (renderers[index]) renderers[index]->SetEnabled(enable);
        return true;
    }
    index -= renderers.size();
    if (index < sceneObjects.size()) {
        if (sceneObjects[index]) sceneObjects[index]->SetActive(enable);
        return true;
    }
    index -= sceneObjects.size();
    if (index >= components.size()) return false;
    if (components[index]) components[index]->SetEnabled(enable);
    return true;
}

}  // namespace VQ::Utils
