/*
 * Holds the life cycle that the tweens share. Init records the starting state once; PlayRoutine
 * checks that a run is possible, stops the previous one and starts Run, which wraps the subclass's
 * Animate. A natural end and Stop both restore the initial state if setToInitialStateAtStop is
 * set.
 */
#include "game/ui/tweens/TweenBase.h"

#include "engine/scene/World.h"

ENGINE_MEMBERS(TweenBase, engine::Component) {
    members.Field("restartIfInProgress", &TweenBase::restartIfInProgress);
    members.Field("setToInitialStateAtStop", &TweenBase::setToInitialStateAtStop);
    members.Field("playOnEnable", &TweenBase::playOnEnable);
    members.Operation("Play", &TweenBase::Play);
    members.Property("Playing", &TweenBase::IsTweenInProgress, &TweenBase::SetActiveAnimation);
    members.Operation("SetToInitialState", &TweenBase::SetToInitialState);
    members.Operation("Stop", &TweenBase::Stop);
    members.Operation("SetActiveAnimation", &TweenBase::SetActiveAnimation);
}

ENGINE_MEMBERS(TweenRotate, TweenBase) {
    members.Field("rotationSpeed", &TweenRotate::rotationSpeed);
    members.Field("timeStep", &TweenRotate::timeStep);
}

float TweenBase::FrameTime() {
    return engine::World::Current().DeltaTime();
}

void TweenBase::Init() {
    // A second call must not record again: a tween may have changed the object by then, and that
    // look would become its initial state.
    if (std::exchange(isInited, true)) return;
    OnInit();
}

void TweenBase::OnEnable() {
    SetToInitialState();
    if (playOnEnable) Play();
}

engine::RoutineHandle TweenBase::PlayRoutine() {
    // The parameters are checked even while a tween is running, so an override that stores
    // something, as TweenCounter does with its target, has to allow for that.
    if (!GetObject().IsActiveInTree() || !isInited || !IsParametersValid()) return {};
    if (tweenInProgress && !restartIfInProgress) return {};
    Stop();
    return animateRoutine = StartRoutine(Run());
}

engine::Routine TweenBase::Run() {
    // Set before Animate starts, because loops such as TweenRotate's run only while it is true.
    tweenInProgress = true;
    co_await Animate();
    if (setToInitialStateAtStop) OnSetToInitialState();
    tweenInProgress = false;
}

void TweenBase::Stop() {
    if (!isInited) return;
    tweenInProgress = false;
    animateRoutine.Stop();
    if (setToInitialStateAtStop) OnSetToInitialState();
}

void TweenBase::SetToInitialState() {
    if (isInited) OnSetToInitialState();
}

engine::Routine TweenRotate::Animate() {
    while (IsTweenInProgress()) {
        if (timeStep > 0)
            co_await engine::Seconds(timeStep);
        else
            co_await engine::NextFrame();
        // At 90 degrees a second, a timeStep of 0.5 turns the object by 45 degrees at a time.
        const float seconds = timeStep > 0 ? timeStep : FrameTime();
        engine::SceneObject& object = GetObject();
        object.SetLocalRotation(
            engine::Quaternion::Euler(object.LocalEulerAngles() + rotationSpeed * seconds));
    }
}
