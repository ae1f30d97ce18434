/*
 * Offsets a rectangle around its recorded position on each frame, with a pattern chosen by type
 * and a strength that fades to zero. Random seeds, drawn once per run, make the noise and the
 * circular motion start at a different point each time. A finished shake can schedule the next
 * one.
 */
#include "game/ui/tweens/TweenShake.h"

#include "engine/base/Random.h"
#include "engine/interface/UIRect.h"
#include "engine/scene/World.h"

using engine::Clamp01;
using engine::PerlinNoise;
using engine::Random;
using engine::Vector2;

ENGINE_MEMBERS(TweenShake, TweenBase) {
    members.Field("animationType", &TweenShake::animationType);
    members.Field("duration", &TweenShake::duration);
    members.Field("speed", &TweenShake::speed);
    members.Field("magnitude", &TweenShake::magnitude);
    members.Field("repeatAfter", &TweenShake::repeatAfter);
}

void TweenShake::OnInit() {
    initialPosition = engine::UIRect::Of(GetObject())->AnchoredPosition();
}
void TweenShake::OnSetToInitialState() {
    engine::UIRect::Of(GetObject())->SetAnchoredPosition(initialPosition);
}

engine::Routine TweenShake::Animate() {
    Random& random = Random::Shared();
    const float seed = random.Float(-1000, 1000), seedX = random.Float(-1000, 1000),
                seedY = random.Float(-1000, 1000);
    for (float elapsed = 0; IsTweenInProgress() && elapsed < duration;) {
        // Time advances before the offset is computed, so the last pass has a fraction of at least
        // 1, a strength of 0 and thus the initial position.
        elapsed += engine::World::Current().DeltaTime();
        const float fraction = elapsed / duration;
        float strength = 1 - Clamp01(4 * fraction - 3);  // it fades in the last quarter
        Vector2 offset;
        switch (animationType) {
            case ShakeAnimationType::Perlin: {
                const float phase = seed + fraction * speed;
                // Maps noise from the range 0 to 1 onto -1 to 1, so the shake goes both ways on
                // each axis.
                offset = {2 * PerlinNoise(phase, 0) - 1, 2 * PerlinNoise(0, phase) - 1};
                // The noise fades over the whole second half instead: at a fraction of 0.75 its
                // strength is 0.5.
                strength = 1 - Clamp01(2 * fraction - 1);
                break;
            }
            case ShakeAnimationType::Random:
                offset = {random.Float(-1, 1), random.Float(-1, 1)};
                break;
            case ShakeAnimationType::Periodic:
                offset = {std::sin(seedX + fraction * speed), std::cos(seedY + fraction * speed)};
                break;
        }
        engine::UIRect::Of(GetObject())->SetAnchoredPosition(initialPosition + offset * magnitude * strength);
        co_await engine::NextFrame();
    }
    // The delay starts when the shake ends, so the pause between two shakes is the full
    // repeatAfter.
    if (duration <= repeatAfter && IsEnabled()) CallLater({this, &TweenShake::Play}, repeatAfter);
}
