#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {
class ParticleSystem;
}

/// Makes the particle system on its object stutter.
class ParticleBreaker : public engine::Component {
    ENGINE_CLASS(ParticleBreaker)
protected:
    void OnStart() override;

private:
    engine::Routine Stutter(engine::Handle<engine::ParticleSystem> particles);

    float workTime = 0, silenceTime = 0;  // seconds
    float randomizeRatio = 1;             // each wait is scaled by a factor between this and 1
};
