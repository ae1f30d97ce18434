/*
 * Collects the particle systems once, at creation, and afterwards only flips their emission flag
 * as visibility changes. Systems added later are not collected, and those gone since then are
 * skipped.
 */
#include "game/render/effects/ParticlesLODEmissionAffector.h"

#include "engine/graphics/ParticleSystem.h"

using namespace engine;
ENGINE_MEMBERS(VQ::FX::ParticlesLODEmissionAffector, engine::Component) {}

namespace VQ::FX {

void ParticlesLODEmissionAffector::OnCreate() {
    const auto systems = GetObject().GetAllInChildren<ParticleSystem>();
    emmisions.assign(systems.begin(), systems.end());
}

void ParticlesLODEmissionAffector::EnableEmmision(bool active) {
    for (const Handle<ParticleSystem>& system : emmisions) {
        if (system) system->emission = active;
    }
}

}  // namespace VQ::FX
