// Tweens of an object's scale and position.
#pragma once

#include "engine/scene/SceneObject.h"
#include "game/ui/tweens/TweenBase.h"

/// Scales up and back: one pulse, or looping.
class TweenScale : public TweenBase {
    ENGINE_CLASS(TweenScale)
public:
    /// True grows it and holds it there until this is called with false.
    void FixScale(bool isFixed);

protected:
    void OnInit() override { initialScale = GetObject().LocalScale(); }
    void OnSetToInitialState() override { GetObject().SetLocalScale(initialScale); }
    bool IsParametersValid() override { return tweenDuration > 0; }
    engine::Routine Animate() override;

private:
    engine::Routine Blend(engine::Vector3 from, engine::Vector3 to);

    engine::Vector3 tweenScale = {1.2f, 1.2f, 1};
    float tweenDuration = 0.5f;  // seconds per pulse
    bool loop = false;
    bool scaleFixed = false;
    engine::Vector3 initialScale;
};

/// Slides out by an offset when it is played enabled, and back home when it is played disabled.
class TweenSlide : public TweenBase {
    ENGINE_CLASS(TweenSlide)
public:
    /// True slides it out and holds it there, false slides it home.
    void FixPos(bool isFixed);
    /// Jumps to the end of the current slide.
    void Stop() override;

protected:
    void OnInit() override { home = GetObject().LocalPosition(); }
    engine::Routine Animate() override;

private:
    engine::Vector3 End() const { return isSlidingOut ? home + offset : home; }

    engine::Vector3 offset;
    float speed = 1;              // fraction of the remaining distance per second
    bool handleActivity = false;  // deactivate the object once it has slid out
    bool posFixed = false, isSlidingOut = false;
    engine::Vector3 home;
};
