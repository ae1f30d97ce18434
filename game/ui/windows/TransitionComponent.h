// In and out transitions of screens.
#pragma once

#include "engine/interface/Tween.h"
#include "engine/scene/Component.h"

namespace engine {
class UIGroup;
class UIRect;
}  // namespace engine

class TransitionComponent : public engine::Component {
    ENGINE_CLASS(TransitionComponent)
public:
    /// Animates a screen's rectangle. The callback runs once at the end, unless another animation of that rectangle
    /// interrupts it.
    virtual void Animate(engine::SceneObject& target, std::function<void()> callWhenFinished) = 0;
    /// Returns to the resting state without calling the callback.
    virtual void Reset() {}

protected:
    void OnCreate() override;
    engine::Vector2 OrigAnchoredPos() const { return origAnchoredPos; }
    static engine::UIGroup& GroupOf(engine::SceneObject& target);

private:
    engine::Vector2 origAnchoredPos;
};

/// Runs in game time.
class SimpleFadeTransition : public TransitionComponent {
    ENGINE_CLASS(SimpleFadeTransition)
public:
    /// A fade that still runs is finished first, with its callback.
    void Animate(engine::SceneObject& target, std::function<void()> callWhenFinished) override;
    void Reset() override;

protected:
    void OnFrame() override;

private:
    void Finish(float opacity);

    float fadeDuration = 0.5f;
    bool fadeOut = false;
    engine::Handle<engine::UIGroup> canvasGroup;
    float timer = 0;
    std::function<void()> currentAction;
};

/// Base of the slide and scale transitions. They run in unscaled time, except for their fade.
class TweenTransition : public TransitionComponent {
    ENGINE_CLASS(TweenTransition)
protected:
    /// Kills the screen's running tweens and starts the fade.
    void Begin(engine::SceneObject& target);
    /// Calls the callback, then restores the screen's layout.
    void End(engine::SceneObject& target, const std::function<void()>& callWhenFinished);

    bool isOutAnimation = false;
    float duration = 0.5f;
    bool doFade = false;
    float fadeDurationPercent = 0.5f;  // 0..1 of the duration
    engine::Easing ease = engine::Easing::Linear;
};

class SlideScreenTransition : public TweenTransition {
    ENGINE_CLASS(SlideScreenTransition)
public:
    ENGINE_NESTED_ENUM(Position, None, Left, Right, Top, Bottom)
    Position Origin() const { return origin; }
    void Animate(engine::SceneObject& target, std::function<void()> callWhenFinished) override;

private:
    Position origin = Position::Left;
};

/// Opens first in width, then in height; closes in both.
class ScaleScreenTransition : public TweenTransition {
    ENGINE_CLASS(ScaleScreenTransition)
public:
    void Animate(engine::SceneObject& target, std::function<void()> callWhenFinished) override;

private:
    float xYSplit = 0.25f;
};
