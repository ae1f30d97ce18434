#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {
class ParticleSystem;
}

/// Treats the particle systems on and below its object as one effect.
class ParticleSystemWrapper : public engine::Component {
    ENGINE_CLASS(ParticleSystemWrapper)
public:
    void SetChildrenColor(engine::Color color);
    /// Scales the alpha that each system had in its template.
    void SetChildrenAlpha(float value);
    /// Particles that exist live on.
    void SetEmission(bool on);
    void Play();

private:
    struct ParticleSystemChild {
        engine::Handle<engine::ParticleSystem> ParticleSystem;
        engine::Color InitialColor;
    };
    /// Collected on first use: owners tint effects that have never been active.
    const std::vector<ParticleSystemChild>& Children();
    std::vector<ParticleSystemChild> children;
};
