/*
 * Plays the animations that bring a screen in or take it out, and tells the caller when they end.
 * SimpleFadeTransition counts down in OnFrame and holds the pending callback itself, so it can be
 * finished early or reset. The slide and scale transitions take another path: Animate calls Begin
 * and starts tweens, whose completion calls End, which runs the callback and then puts position,
 * scale and opacity back for the next use.
 */
#include "game/ui/windows/TransitionComponent.h"

#include "engine/interface/Canvas.h"
#include "engine/scene/World.h"

using engine::SceneObject;
using engine::Tween;
using engine::UIGroup;
using engine::UIRect;

ENGINE_MEMBERS(TransitionComponent, engine::Component) {}

ENGINE_MEMBERS(SimpleFadeTransition, TransitionComponent) {
    members.Field("fadeDuration", &SimpleFadeTransition::fadeDuration);
    members.Field("fadeOut", &SimpleFadeTransition::fadeOut);
}

ENGINE_MEMBERS(TweenTransition, TransitionComponent) {
    members.Field("isOutAnimation", &TweenTransition::isOutAnimation);
    members.Field("duration", &TweenTransition::duration);
    members.Field("doFade", &TweenTransition::doFade);
    members.Field("fadeDurationPercent", &TweenTransition::fadeDurationPercent);
    members.Field("ease", &TweenTransition::ease);
}

ENGINE_MEMBERS(SlideScreenTransition, TweenTransition) {
    members.Field("origin", &SlideScreenTransition::origin);
}

ENGINE_MEMBERS(ScaleScreenTransition, TweenTransition) {
    members.Field("xYSplit", &ScaleScreenTransition::xYSplit);
}

// Takes the resting position once, from this component's own object; the slide returns its target
// there. SimpleFadeTransition::Animate enables the component again for its countdown, while the
// tween transitions leave it disabled.
void TransitionComponent::OnCreate() {
    if (const UIRect* rect = UIRect::Of(GetObject())) origAnchoredPos = rect->AnchoredPosition();
    SetEnabled(false);
}

UIGroup& TransitionComponent::GroupOf(SceneObject& target) {
    UIGroup* group = target.Get<UIGroup>();
    return group ? *group : target.Add<UIGroup>();
}

void SimpleFadeTransition::Animate(SceneObject& target, std::function<void()> callWhenFinished) {
    // The old callback has to run before currentAction is overwritten below, or it would be lost.
    if (currentAction) Finish(fadeOut ? 0 : 1);
    canvasGroup = GroupOf(target);
    canvasGroup->SetOpacity(fadeOut ? 1 : 0);
    timer = fadeDuration;
    currentAction = std::move(callWhenFinished);
    SetEnabled(true);
}

void SimpleFadeTransition::OnFrame() {
    if (timer <= 0) {
        // Disabled before the callback, because the callback may call Animate again and disabling
        // afterwards would stop that new fade.
        SetEnabled(false);
        Finish(1);  // a screen that faded out is hidden by the callback, in the same frame
        return;
    }
    // With fadeDuration 0.5 and 0.1 s elapsed, timer is 0.4 and left is 0.8: opacity 0.2 on the
    // way in, 0.8 on the way out. The clamp at 0 keeps a long frame from pushing the opacity out
    // of 0..1.
    timer = std::max(timer - engine::World::Current().DeltaTime(), 0.f);
    const float left = fadeDuration > 0 ? timer / fadeDuration : 0;
    if (canvasGroup) canvasGroup->SetOpacity(fadeOut ? left : 1 - left);
}

void SimpleFadeTransition::Finish(float opacity) {
    // Emptied before the call, so that an Animate from inside the callback does not finish the
    // same action again.
    const auto action = std::exchange(currentAction, nullptr);
    if (canvasGroup) canvasGroup->SetOpacity(opacity);
    if (action) action();
}

void SimpleFadeTransition::Reset() {
    if (canvasGroup) canvasGroup->SetOpacity(1);
    currentAction = nullptr;
    SetEnabled(false);
}

void TweenTransition::Begin(SceneObject& target) {
    Tween::Kill(target);
    if (!doFade) return;
    UIGroup& group = GroupOf(target);
    // The fade is a tween of the group, not of the screen object, so it is killed separately.
    Tween::Kill(group);
    Tween::Fade(group, isOutAnimation ? 0 : 1, duration * fadeDurationPercent);
}

void TweenTransition::End(SceneObject& target, const std::function<void()>& callWhenFinished) {
    // The callback may destroy the screen, as a controller with `destroy` set does. The handle
    // tells afterwards whether target may still be touched.
    const engine::Handle<SceneObject> screen = target;
    if (callWhenFinished) callWhenFinished();
    if (!screen) return;
    if (UIRect* rect = UIRect::Of(target)) rect->SetAnchoredPosition(OrigAnchoredPos());
    target.SetLocalScale(engine::Vector3::One());
    if (UIGroup* group = doFade ? target.Get<UIGroup>() : nullptr) {
        Tween::Kill(*group);
        group->SetOpacity(1);
    }
}

void SlideScreenTransition::Animate(SceneObject& target, std::function<void()> callWhenFinished) {
    UIRect& rect = *UIRect::Of(target);
    // Only one axis leaves the resting position: for Left and a width of 800, x becomes -800 and y
    // stays. With None the two positions are equal.
    engine::Vector2 outside = OrigAnchoredPos();
    if (origin == Position::Left) outside.x = -rect.Width();
    if (origin == Position::Right) outside.x = rect.Width();
    if (origin == Position::Top) outside.y = rect.Height();
    if (origin == Position::Bottom) outside.y = -rect.Height();
    // Jumps outside only from rest; a screen caught partway through a slide goes on from where it
    // is.
    if (!isOutAnimation && rect.AnchoredPosition() == OrigAnchoredPos()) rect.SetAnchoredPosition(outside);
    if (doFade && !isOutAnimation && GroupOf(target).Opacity() == 1) GroupOf(target).SetOpacity(0);
    Begin(target);
    Tween::Move(rect, isOutAnimation ? outside : OrigAnchoredPos(), duration)
        .Snapped()
        .Ease(ease)
        .Unscaled()
        .Then([this, &target, done = std::move(callWhenFinished)] { End(target, done); });
}

void ScaleScreenTransition::Animate(SceneObject& target, std::function<void()> callWhenFinished) {
    Begin(target);
    const auto end = [this, &target, done = std::move(callWhenFinished)] { End(target, done); };
    if (isOutAnimation) {
        Tween::Scale(target, {0, 0, 0}, duration).Ease(ease).Unscaled().Then(end);
        return;
    }
    target.SetLocalScale({0, 0.02f, 0});
    std::vector<Tween> steps;
    // Widens a strip of 2% height; a duration of 0.5 and a split of 0.25 give 0.125 s.
    steps.push_back(Tween::Scale(target, {1, 0.02f, 1}, duration * xYSplit).Ease(ease).Unscaled());
    steps.push_back(Tween::Scale(target, {1, 1, 1}, std::max(duration - xYSplit, 0.f)).Ease(ease).Unscaled());
    Tween::Sequence(target, std::move(steps)).Unscaled().Then(end);
}
