/*
 * Seeds a generator of its own from the component's slot and the seed field, and draws a speed and
 * then a start time from it on enabling.
 */
#include "game/render/effects/PlayableRandomizer.h"

#include "engine/base/Random.h"
#include "engine/graphics/Animation.h"
#include "engine/graphics/ParticleSystem.h"

using namespace engine;

ENGINE_MEMBERS(PlayableRandomizer, engine::Component) {
    members.Field("seed", &PlayableRandomizer::seed);
    members.Field("speedRange", &PlayableRandomizer::speedRange);
    members.Field("startTimeRange", &PlayableRandomizer::startTimeRange);
}

void PlayableRandomizer::OnEnable() {
    auto* const animation = GetObject().Get<Animation>();
    if (!animation) return;
    // The same slot and seed repeat the same draws, so enabling the component again picks no new
    // values.
    Random random(Id().slot + static_cast<std::uint32_t>(seed));
    animation->speed = random.Float(speedRange.x, speedRange.y);
    animation->SetTime(random.Float(startTimeRange.x, startTimeRange.y));
}
