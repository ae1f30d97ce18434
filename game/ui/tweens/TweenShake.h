#pragma once

#include "game/ui/tweens/TweenBase.h"

ENGINE_ENUM(ShakeAnimationType,
            Perlin,    // smooth noise
            Random,    // a random offset in each frame
            Periodic)  // circular

/// Shakes its rectangle briefly, for example a required field that is empty.
class TweenShake : public TweenBase {
    ENGINE_CLASS(TweenShake)
protected:
    void OnInit() override;
    void OnSetToInitialState() override;
    bool IsParametersValid() override { return duration > 0; }
    engine::Routine Animate() override;

private:
    ShakeAnimationType animationType = ShakeAnimationType::Perlin;
    float duration = 0.5f;  // in seconds
    float speed = 5;
    float magnitude = 10;   // in units of the interface
    float repeatAfter = 0;  // in seconds; below the duration it shakes only once
    engine::Vector2 initialPosition;
};
