/*
 * Moves and scales an object between the transform recorded at initialisation and a configured
 * target. Both tweens can hold at the far end: the coroutine waits frame by frame on a flag that
 * FixScale or FixPos sets. The slide takes its direction from whether the component is enabled
 * when Animate begins.
 */
#include "game/ui/tweens/TransformTweens.h"

using engine::NextFrame;
using engine::Routine;
using engine::Vector3;

ENGINE_MEMBERS(TweenScale, TweenBase) {
    members.Field("tweenScale", &TweenScale::tweenScale);
    members.Field("tweenDuration", &TweenScale::tweenDuration);
    members.Field("loop", &TweenScale::loop);
    members.Operation("FixScale", &TweenScale::FixScale);
}

ENGINE_MEMBERS(TweenSlide, TweenBase) {
    members.Field("offset", &TweenSlide::offset);
    members.Field("speed", &TweenSlide::speed);
    members.Field("handleActivity", &TweenSlide::handleActivity);
    members.Operation("FixPos", &TweenSlide::FixPos);
}

void TweenScale::FixScale(bool isFixed) {
    scaleFixed = isFixed;
    // Releasing needs no Play, because the running coroutine sees the cleared flag and shrinks by
    // itself.
    if (isFixed) Play();
}

Routine TweenScale::Animate() {
    do {
        co_await Blend(initialScale, tweenScale);
        while (scaleFixed)
            co_await NextFrame();
        co_await Blend(tweenScale, initialScale);
    } while (loop);
}

Routine TweenScale::Blend(Vector3 from, Vector3 to) {
    const float seconds = tweenDuration / 2;
    for (float elapsed = 0; elapsed < seconds; elapsed += FrameTime()) {
        GetObject().SetLocalScale(engine::Lerp(from, to, elapsed / seconds));
        co_await NextFrame();
    }
    // The last frame of the loop falls short of the end, so the exact target is set here.
    GetObject().SetLocalScale(to);
}

void TweenSlide::FixPos(bool isFixed) {
    posFixed = isFixed;
    SetEnabled(isFixed);
    Play();
}

void TweenSlide::Stop() {
    TweenBase::Stop();
    // Before Init there is no recorded home to jump to. PlayRoutine also calls this, so a new
    // slide begins only after the old one has been completed.
    if (IsInited()) GetObject().SetLocalPosition(End());
}

Routine TweenSlide::Animate() {
    constexpr float kCloseEnough = 0.5f;  // UI units
    // Must be read before the next line enables the component, or each slide would go out.
    isSlidingOut = IsEnabled();
    SetEnabled(true);
    Vector3 position = isSlidingOut ? home : home + offset;
    // By the distance that is left, not by the step: a short frame must not end the slide.
    while (engine::Distance(position, End()) > kCloseEnough) {
        position = engine::Lerp(position, End(), speed * FrameTime());
        GetObject().SetLocalPosition(position);
        co_await NextFrame();
    }
    GetObject().SetLocalPosition(End());
    while (posFixed)
        co_await NextFrame();
    if (handleActivity) GetObject().SetActive(!isSlidingOut);
}
