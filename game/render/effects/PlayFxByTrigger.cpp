/*
 * Stops the particle system at the start, then plays it on matching trigger contacts, with a
 * cooldown kept as the time of the last play plus duration.
 */
#include "game/render/effects/PlayFxByTrigger.h"

#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/scene/World.h"

using namespace engine;

ENGINE_MEMBERS(VQ::FX::PlayFxByTrigger, engine::Component) {
    members.Field("layerToContact", &PlayFxByTrigger::layerToContact);
    members.Field("duration", &PlayFxByTrigger::duration);
}

namespace VQ::FX {

void PlayFxByTrigger::OnStart() {
    particleObject = GetObject().Get<ParticleSystem>();
    if (particleObject) particleObject->Stop();
}

void PlayFxByTrigger::OnTriggerEnter(Collider& other) {
    const double now = World::Current().Time();
    // The time must pass nextPlayTime, not just reach it: with duration 2, a play at 5 blocks
    // entries up to and including 7.
    if (!particleObject || now <= nextPlayTime || other.GetObject().Layer() != layerToContact) return;
    particleObject->Play();
    nextPlayTime = now + duration;
}

}  // namespace VQ::FX
