// Small animations that content attaches to objects of the interface. They run in game time.
#pragma once

#include "engine/scene/Component.h"

class TweenBase : public engine::Component {
    ENGINE_CLASS(TweenBase)
public:
    void Play() { PlayRoutine(); }
    /// None when it can't run now, or runs already and doesn't restart.
    engine::RoutineHandle PlayRoutine();
    virtual void Stop();
    void SetActiveAnimation(bool plays) { plays ? Play() : Stop(); }
    bool IsTweenInProgress() const { return tweenInProgress; }
    /// Remembers the initial look; its first activation does it too.
    void Init();
    void SetToInitialState();

protected:
    void OnCreate() override { Init(); }
    void OnEnable() override;
    void OnDisable() override { Stop(); }

    virtual void OnInit() {}
    virtual void OnSetToInitialState() {}
    virtual bool IsParametersValid() { return true; }
    /// Goes on while the tween is in progress.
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

/// Turns without end.
class TweenRotate : public TweenBase {
    ENGINE_CLASS(TweenRotate)
protected:
    engine::Routine Animate() override;

private:
    engine::Vector3 rotationSpeed;  // degrees a second
    float timeStep = 0;             // seconds between two jerks; 0 turns it smoothly
};
