#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {
class ParticleSystem;
}

namespace VQ::FX {

/// Stops the emission on and below its object while no camera sees the object's renderer.
class ParticlesLODEmissionAffector : public engine::Component {
    ENGINE_CLASS(ParticlesLODEmissionAffector)
public:
    void OnVisible() override { EnableEmmision(true); }
    void OnInvisible() override { EnableEmmision(false); }

protected:
    void OnCreate() override;

private:
    void EnableEmmision(bool active);
    std::vector<engine::Handle<engine::ParticleSystem>> emmisions;
};

}  // namespace VQ::FX
