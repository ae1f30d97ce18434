/*
 * Applies colour, alpha, emission and play calls to a group of particle systems. Every call goes
 * through Children, which gathers the group on first use and then reuses it.
 */
#include "game/render/effects/ParticleSystemWrapper.h"

#include "engine/graphics/ParticleSystem.h"

using namespace engine;
ENGINE_MEMBERS(ParticleSystemWrapper, engine::Component) {}

const std::vector<ParticleSystemWrapper::ParticleSystemChild>& ParticleSystemWrapper::Children() {
    // An empty result is not remembered, so the search is repeated until it finds a system.
    if (!children.empty()) return children;
    for (ParticleSystem* system : GetObject().GetAllInChildren<ParticleSystem>(true)) {
        const SceneObject& object = system->GetObject();
        if (&object == &GetObject() || object.IsActive()) children.push_back({system, system->startColor});
    }
    return children;
}

void ParticleSystemWrapper::SetChildrenColor(Color color) {
    for (const ParticleSystemChild& child : Children())
        child.ParticleSystem->startColor = color;
}

void ParticleSystemWrapper::SetChildrenAlpha(float value) {
    // Scales the saved alpha, not the current one, so a value of 1 restores the original after any
    // fade.
    for (const ParticleSystemChild& child : Children())
        child.ParticleSystem->startColor.a = child.InitialColor.a * value;
}

void ParticleSystemWrapper::SetEmission(bool on) {
    for (const ParticleSystemChild& child : Children())
        child.ParticleSystem->emission = on;
}

void ParticleSystemWrapper::Play() {
    for (const ParticleSystemChild& child : Children()) {
        if (!child.ParticleSystem->IsEmitting()) child.ParticleSystem->Play(false);
    }
}
