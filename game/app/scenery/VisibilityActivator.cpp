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
    // At once: a routine would end with this component.
    StopAllRoutines();
    EnableAll(false);
}

void VisibilityActivator::Enable(bool enable) {
    StopAllRoutines();
    if (useRoutine)
        StartRoutine(EnableRoutine(enable));
    else
        EnableAll(enable);
}
void VisibilityActivator::EnableAll(bool enable) {
    for (std::size_t place = 0; Switch(place, enable); ++place)
        continue;
}
Routine VisibilityActivator::EnableRoutine(bool enable) {
    for (std::size_t place = 0; Switch(place, enable); ++place)
        co_await EndOfFrame();
}

bool VisibilityActivator::Switch(std::size_t place, bool enable) {
    if (place < renderers.size()) {
        if (renderers[place]) renderers[place]->SetEnabled(enable);
        return true;
    }
    place -= renderers.size();
    if (place < sceneObjects.size()) {
        if (sceneObjects[place]) sceneObjects[place]->SetActive(enable);
        return true;
    }
    place -= sceneObjects.size();
    if (place >= components.size()) return false;
    if (components[place]) components[place]->SetEnabled(enable);
    return true;
}

}  // namespace VQ::Utils
