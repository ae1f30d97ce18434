// Small animations that content attaches to objects of the interface. They run in game time.
#pragma once

#include "engine/scene/Component.h"

class TweenBase : public engine::Component {
    ENGINE_CLASS(TweenBase)
public:
    void Play() { PlayRoutine(); }
    /// Empty when the tween can't run now, or is running and doesn't restart.
    engine::RoutineHandle PlayRoutine();
    virtual void Stop();
    void SetActiveAnimation(bool plays) { plays ? Play() : Stop(); }
    bool IsTweenInProgress() const { return tweenInProgress; }
    /// Records the initial state; also called on first activation.
    void Init();
    void SetToInitialState();

protected:
    void OnCreate() override { Init(); }
    void OnEnable() override;
    void OnDisable() override { Stop(); }

    virtual void OnInit() {}
    virtual void OnSetToInitialState() {}
    virtual bool IsParametersValid() { return true; }
    /// Runs while the tween is in progress.
    virtual engine::Routine Animate() = 0;

    bool IsInited() const { return isInited; }
    /// Seconds of game time.
    static float FrameTime();

    bool setToInitialStateAtStop = true;

private:
    engine::Routine Run();

    bool restartIfInProgress = false;
    bool playOnEnable = false;
    bool isInited = false, tweenInProgress = false;
    engine::RoutineHandle animateRoutine;
};

/// Rotates continuously.
class TweenRotate : public TweenBase {
    ENGINE_CLASS(TweenRotate)
protected:
    engine::Routine Animate() override;

private:
    engine::Vector3 rotationSpeed;  // degrees a second
    float timeStep = 0;             // seconds per step; 0 for smooth rotation
};
