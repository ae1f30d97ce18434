/*
 * Switches a particle system on and off in an endless routine, with a random length for each wait.
 */
#include "game/render/effects/ParticleBreaker.h"

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/graphics/ParticleSystem.h"

using namespace engine;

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
        // The factor is drawn anew for each wait: a workTime of 4 and a ratio of 0.5 give 2 to 4
        // seconds. A ratio of 1 gives exact times.
        co_await Seconds(workTime * Random::Shared().Float(randomizeRatio, 1));
        particles->Stop();
        co_await Seconds(silenceTime * Random::Shared().Float(randomizeRatio, 1));
        particles->Play();
    }
}
