// Tweens of an object's scale and position.
#pragma once

#include "engine/scene/SceneObject.h"
#include "game/ui/tweens/TweenBase.h"

/// Grows and shrinks back: one pulse, or pulses without end.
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
    float tweenDuration = 0.5f;  // seconds, there and back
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
    /// Jumps to the end of the way that it is on.
    void Stop() override;

protected:
    void OnInit() override { home = GetObject().LocalPosition(); }
    engine::Routine Animate() override;

private:
    engine::Vector3 End() const { return isSlidingOut ? home + offset : home; }

    engine::Vector3 offset;
    float speed = 1;              // share of the remaining way per second
    bool handleActivity = false;  // the object is switched off once it is out
    bool posFixed = false, isSlidingOut = false;
    engine::Vector3 home;
};
