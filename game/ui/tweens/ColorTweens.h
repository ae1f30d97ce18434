// Tweens of opacity, colour and visibility.
#pragma once

#include "engine/interface/Canvas.h"
#include "engine/interface/Graphic.h"
#include "game/ui/tweens/TweenBase.h"
#include "game/ui/widgets/ObjectList.h"

/// Pulses the opacity of graphics between two values.
class TweenAlpha : public TweenBase {
    ENGINE_CLASS(TweenAlpha)
public:
    bool Inverted = false;  // fading out

protected:
    void OnInit() override;
    void OnSetToInitialState() override;
    bool IsParametersValid() override { return minAlpha < maxAlpha && !objectsToAnimate.empty(); }
    engine::Routine Animate() override;

private:
    float minAlpha = 0, maxAlpha = 1;
    std::vector<engine::Handle<engine::Graphic>> objectsToAnimate;
    float alphaInSecond = 1;
    float stopAfterSec = 0;  // 0: until it is stopped
    std::vector<float> initialAlphas;
};

/// Switches objects on and off until it is stopped.
class TweenBlink : public TweenBase {
    ENGINE_CLASS(TweenBlink)
public:
    bool State() const { return state; }
    void SetState(bool shown);

protected:
    void OnInit() override { SetState(stateOnAwake); }
    void OnSetToInitialState() override { SetState(stateOnAwake); }
    bool IsParametersValid() override {
        return showingTime > 0 && pauseTime > 0 && !objectsToAnimate.empty();
    }
    engine::Routine Animate() override;

private:
    float showingTime = 0.4f, pauseTime = 0.4f;  // seconds
    ObjectList objectsToAnimate;
    bool stateOnAwake = false;
    bool state = false;
};

/// Cycles graphics through colours until it is stopped.
class TweenBlinkColor : public TweenBase {
    ENGINE_CLASS(TweenBlinkColor)
protected:
    void OnInit() override;
    void OnSetToInitialState() override;
    bool IsParametersValid() override { return !colors.empty() && period > 0; }
    engine::Routine Animate() override;

private:
    void Paint(engine::Color color);

    float period = 0.5f;  // seconds for each colour
    bool smoothTransition = false;
    std::vector<engine::Handle<engine::Graphic>> imagesToAnimate;
    std::vector<engine::Color> colors, initialColors;
};

/// Fades a group once: in, or with a negative speed out.
class TweenCanvasGroupAlpha : public TweenBase {
    ENGINE_CLASS(TweenCanvasGroupAlpha)
protected:
    void OnInit() override;
    void OnSetToInitialState() override;
    bool IsParametersValid() override { return bool(canvasGroup); }
    engine::Routine Animate() override;

private:
    engine::Handle<engine::UIGroup> canvasGroup;
    float alphaInSecond = 1;
    float initialAlpha = 1;
};
