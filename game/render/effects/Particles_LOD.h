#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {
class ParticleSystem;
}

/// Lets the particle system on its object emit only near the main camera, or only far from it.
class Particles_LOD : public engine::Component {
    ENGINE_CLASS(Particles_LOD)
protected:
    void OnStart() override;
    void OnFrame() override;

private:
    float maxDistance = 30;
    bool invertLOD = false;
    engine::Handle<engine::ParticleSystem> particles;
};
