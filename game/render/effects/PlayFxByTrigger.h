#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {
class ParticleSystem;
}

namespace VQ::FX {

/// Plays the particle system on its object when a collider of one layer enters its trigger.
class PlayFxByTrigger : public engine::Component {
    ENGINE_CLASS(PlayFxByTrigger)
public:
    void OnTriggerEnter(engine::Collider& other) override;

protected:
    void OnStart() override;

private:
    int layerToContact = 10;  // "Vehicles"
    float duration = 0;       // min seconds between two plays
    double nextPlayTime = 0;
    engine::Handle<engine::ParticleSystem> particleObject;
};

}  // namespace VQ::FX
