/*
 * Controls particle systems and animations from small components that work independently of each
 * other. They differ in what drives them: calls from an owner, a timed routine, the distance to
 * the camera, being enabled, visibility, or a trigger. Most look up their target once and keep a
 * handle to it, so systems added to the object later are not picked up.
 */
#include "game/render/effects/ParticleHelpers.h"

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/graphics/Animation.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/scene/World.h"

using namespace engine;

ENGINE_MEMBERS(ParticleSystemWrapper, engine::Component) {}

const std::vector<ParticleSystemWrapper::ParticleSystemChild>& ParticleSystemWrapper::Children() {
    if (!children.empty()) return children;
    for (ParticleSystem* system : GetObject().GetAllInChildren<ParticleSystem>(true)) {
        const SceneObject& object = system->GetObject();
        // The system on the wrapper's own object counts even while that object is inactive; those
        // below count only if their object is active at this moment. The colour is saved before
        // any setter changes it.
        if (&object == &GetObject() || object.IsActive()) children.push_back({system, system->startColor});
    }
    return children;
}

void ParticleSystemWrapper::SetChildrenColor(Color color) {
    for (const ParticleSystemChild& child : Children())
        child.ParticleSystem->startColor = color;
}

void ParticleSystemWrapper::SetChildrenAlpha(float value) {
    // Starts from the saved alpha, so calls do not add up: 0.8 with a value of 0.5 gives 0.4,
    // however often it is called. An alpha set by SetChildrenColor is overwritten.
    for (const ParticleSystemChild& child : Children())
        child.ParticleSystem->startColor.a = child.InitialColor.a * value;
}

void ParticleSystemWrapper::SetEmission(bool on) {
    for (const ParticleSystemChild& child : Children())
        child.ParticleSystem->emission = on;
}

void ParticleSystemWrapper::Play() {
    for (const ParticleSystemChild& child : Children()) {
        // Systems that are already emitting are left alone, so a repeated call does not restart
        // them.
        if (!child.ParticleSystem->IsEmitting()) child.ParticleSystem->Play(false);
    }
}

ENGINE_MEMBERS(ParticleBreaker, engine::Component) {
    members.Field("workTime", &ParticleBreaker::workTime);
    members.Field("silenceTime", &ParticleBreaker::silenceTime);
    members.Field("randomizeRatio", &ParticleBreaker::randomizeRatio);
}

void ParticleBreaker::OnStart() {
    if (auto* particles = GetObject().Get<ParticleSystem>())
        StartRoutine(Stutter(particles));
    else
        LogInfo("No 'ParticleSystem' component for ParticleBreaker");
}

Routine ParticleBreaker::Stutter(Handle<ParticleSystem> particles) {
    for (;;) {
        // Both waits draw their own factor, so the on and off times vary independently.
        co_await Seconds(workTime * Random::Shared().Float(randomizeRatio, 1));
        particles->Stop();
        co_await Seconds(silenceTime * Random::Shared().Float(randomizeRatio, 1));
        particles->Play();
    }
}

ENGINE_MEMBERS(Particles_LOD, engine::Component) {
    members.Field("maxDistance", &Particles_LOD::maxDistance);
    members.Field("invertLOD", &Particles_LOD::invertLOD);
}

void Particles_LOD::OnStart() {
    particles = GetObject().Get<ParticleSystem>();
}

void Particles_LOD::OnFrame() {
    const Camera* const camera = Camera::Main();
    // Without a main camera the emission stays as it was last set.
    if (!camera || !particles) return;
    const Vector3 toCamera = camera->GetObject().Position() - GetObject().Position();
    // Compares squared distances, which saves a root; invertLOD flips the result. At distance 20
    // with a limit of 30, 400 < 900 holds: the system emits, or is silent when inverted. A
    // distance of exactly 30 counts as far.
    particles->emission = (Dot(toCamera, toCamera) < maxDistance * maxDistance) != invertLOD;
}

ENGINE_MEMBERS(PlayableRandomizer, engine::Component) {
    members.Field("seed", &PlayableRandomizer::seed);
    members.Field("speedRange", &PlayableRandomizer::speedRange);
    members.Field("startTimeRange", &PlayableRandomizer::startTimeRange);
}

void PlayableRandomizer::OnEnable() {
    auto* const animation = GetObject().Get<Animation>();
    if (!animation) return;
    // The generator is seeded from the component's slot plus the seed, so enabling the same
    // component again draws the same speed and start time, while copies in other slots draw
    // different ones.
    Random random(Id().slot + static_cast<std::uint32_t>(seed));
    animation->speed = random.Float(speedRange.x, speedRange.y);
    animation->SetTime(random.Float(startTimeRange.x, startTimeRange.y));
}

ENGINE_MEMBERS(VQ::FX::ParticlesLODEmissionAffector, engine::Component) {}
ENGINE_MEMBERS(VQ::FX::PlayFxByTrigger, engine::Component) {
    members.Field("layerToContact", &PlayFxByTrigger::layerToContact);
    members.Field("duration", &PlayFxByTrigger::duration);
}

namespace VQ::FX {

void ParticlesLODEmissionAffector::OnCreate() {
    const auto systems = GetObject().GetAllInChildren<ParticleSystem>();
    emmisions.assign(systems.begin(), systems.end());
}

void ParticlesLODEmissionAffector::EnableEmmision(bool active) {
    for (const Handle<ParticleSystem>& system : emmisions) {
        // A system may have been destroyed since OnCreate collected it.
        if (system) system->emission = active;
    }
}

void PlayFxByTrigger::OnStart() {
    particleObject = GetObject().Get<ParticleSystem>();
    // Keeps the effect silent until the first matching collider enters.
    if (particleObject) particleObject->Stop();
}

void PlayFxByTrigger::OnTriggerEnter(Collider& other) {
    const double now = World::Current().Time();
    // The time has to be past the limit, not equal to it: after a play at 10 with a duration of 2,
    // an entry at 12 is ignored. Even with a duration of 0, several colliders entering at the same
    // time cause one play.
    if (!particleObject || now <= nextPlayTime || other.GetObject().Layer() != layerToContact) return;
    particleObject->Play();
    nextPlayTime = now + duration;
}

}  // namespace VQ::FX
