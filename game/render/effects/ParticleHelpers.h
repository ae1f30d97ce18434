// Small components for effect templates.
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

/// Gives the animation on its object a random speed and start time, so that copies don't move in step.
class PlayableRandomizer : public engine::Component {
    ENGINE_CLASS(PlayableRandomizer)
protected:
    void OnEnable() override;

private:
    int seed = 0;
    engine::Vector2 speedRange = {0.5f, 2}, startTimeRange = {0, 10};
};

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
