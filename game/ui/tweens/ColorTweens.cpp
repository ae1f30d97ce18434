/*
 * Animates the opacity, colour and activity of interface objects in coroutines that TweenBase
 * starts and stops. The opacity and colour tweens record the starting look in OnInit and write it
 * back in OnSetToInitialState, while the on/off tween returns to a configured state instead.
 * Recorded values sit at the same index as their objects, so a null object still gets an entry and
 * is skipped only when a value is applied. The endless loops rely on TweenBase::Stop to end them.
 */
#include "game/ui/tweens/ColorTweens.h"

#include "engine/base/Log.h"
#include "game/util/MiscTools.h"

using engine::NextFrame;
using engine::Routine;

ENGINE_MEMBERS(TweenAlpha, TweenBase) {
    members.Field("minAlpha", &TweenAlpha::minAlpha);
    members.Field("maxAlpha", &TweenAlpha::maxAlpha);
    members.Field("objectsToAnimate", &TweenAlpha::objectsToAnimate);
    members.Field("alphaInSecond", &TweenAlpha::alphaInSecond);
    members.Field("stopAfterSec", &TweenAlpha::stopAfterSec);
}

ENGINE_MEMBERS(TweenBlink, TweenBase) {
    members.Field("showingTime", &TweenBlink::showingTime);
    members.Field("pauseTime", &TweenBlink::pauseTime);
    members.Field("objectsToAnimate", &TweenBlink::objectsToAnimate);
    members.Field("stateOnAwake", &TweenBlink::stateOnAwake);
}

ENGINE_MEMBERS(TweenBlinkColor, TweenBase) {
    members.Field("period", &TweenBlinkColor::period);
    members.Field("smoothTransition", &TweenBlinkColor::smoothTransition);
    members.Field("imagesToAnimate", &TweenBlinkColor::imagesToAnimate);
    members.Field("colors", &TweenBlinkColor::colors);
}

ENGINE_MEMBERS(TweenCanvasGroupAlpha, TweenBase) {
    members.Field("canvasGroup", &TweenCanvasGroupAlpha::canvasGroup);
    members.Field("alphaInSecond", &TweenCanvasGroupAlpha::alphaInSecond);
}

// --- TweenAlpha

void TweenAlpha::OnInit() {
    for (const auto& graphic : objectsToAnimate) {
        // One value is pushed per object, so the size before the push is the index of the current
        // object.
        if (!graphic) engine::LogError("objectsToAnimate[{0}] is null", initialAlphas.size());
        initialAlphas.push_back(graphic ? graphic->Opacity() : 0);
    }
}

void TweenAlpha::OnSetToInitialState() {
    for (std::size_t i = 0; i < objectsToAnimate.size(); ++i) {
        if (objectsToAnimate[i]) objectsToAnimate[i]->SetOpacity(initialAlphas[i]);
    }
}

Routine TweenAlpha::Animate() {
    // A run may have been stopped while fading out; without this reset the next one would inherit
    // that direction, though it starts at minAlpha.
    Inverted = false;
    float alpha = minAlpha;
    for (float elapsed = 0; stopAfterSec == 0 || elapsed < stopAfterSec; elapsed += FrameTime()) {
        alpha += FrameTime() * (Inverted ? -alphaInSecond : alphaInSecond);
        // The clamp keeps an overshoot off the screen and the flip turns the fade around. With a
        // maximum of 0.8, a step from 0.79 to 0.81 is drawn as 0.8, and the next step goes down.
        if (alpha > maxAlpha || alpha < minAlpha) {
            alpha = engine::Clamp(alpha, minAlpha, maxAlpha);
            Inverted = !Inverted;
        }
        for (const auto& graphic : objectsToAnimate) {
            if (graphic) graphic->SetOpacity(alpha);
        }
        co_await NextFrame();
    }
}

// --- TweenBlink

void TweenBlink::SetState(bool shown) {
    state = shown;
    MiscTools::SetObjectsActivity(objectsToAnimate, shown);
}

Routine TweenBlink::Animate() {
    // Starts with the objects shown, whatever stateOnAwake says. A state set from outside during
    // the run lasts only until the next switch.
    for (bool shown = true;; shown = !shown) {
        SetState(shown);
        co_await engine::Seconds(shown ? showingTime : pauseTime);
    }
}

// --- TweenBlinkColor

void TweenBlinkColor::OnInit() {
    for (const auto& image : imagesToAnimate)
        initialColors.push_back(image ? image->GetColor() : engine::Color());
}

void TweenBlinkColor::OnSetToInitialState() {
    for (std::size_t i = 0; i < imagesToAnimate.size(); ++i) {
        if (imagesToAnimate[i]) imagesToAnimate[i]->SetColor(initialColors[i]);
    }
}

void TweenBlinkColor::Paint(engine::Color color) {
    for (const auto& image : imagesToAnimate) {
        if (image) image->SetColor(color);
    }
}

Routine TweenBlinkColor::Animate() {
    for (std::size_t i = 0;; i = (i + 1) % colors.size()) {
        if (!smoothTransition) {
            Paint(colors[i]);
            co_await engine::Seconds(period);
            continue;
        }
        // The colour before this one, wrapping round: with three colours and i = 0, (0 + 3 - 1) %
        // 3 gives 2. Adding the size first keeps the unsigned index from wrapping below zero.
        const engine::Color previous = colors[(i + colors.size() - 1) % colors.size()];
        for (float elapsed = 0; elapsed < period; elapsed += FrameTime()) {
            Paint(engine::Lerp(previous, colors[i], elapsed / period));
            co_await NextFrame();
        }
    }
}

// --- TweenCanvasGroupAlpha

void TweenCanvasGroupAlpha::OnInit() {
    if (canvasGroup)
        initialAlpha = canvasGroup->Opacity();
    else
        engine::LogError("TweenCanvasGroupAlpha: CanvasGroup is null");
}

void TweenCanvasGroupAlpha::OnSetToInitialState() {
    if (canvasGroup) canvasGroup->SetOpacity(initialAlpha);
}

Routine TweenCanvasGroupAlpha::Animate() {
    // Starts from the recorded opacity, so the length depends on it: from 0.25 at 0.5 per second
    // the fade takes 1.5 seconds. A speed of 0 would keep it in the loop until it is stopped.
    float alpha = initialAlpha;
    for (; alpha >= 0 && alpha <= 1; alpha += FrameTime() * alphaInSecond) {
        canvasGroup->SetOpacity(alpha);
        co_await NextFrame();
    }
    canvasGroup->SetOpacity(alpha);  // clamped: it ends fully shown or fully hidden
}
