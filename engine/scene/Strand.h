// What the frame loop resumes. Internal to engine/scene.
#pragma once

#include "engine/scene/FrameLoop.h"
#include "engine/scene/Routine.h"

namespace engine {

/// A started routine or task with the routines it awaits: a coroutine call stack whose innermost frame runs
/// or waits.
class Strand final : public Waiter {
public:
    static Strand& Start(Routine routine, Component& owner);
    static void StartTask(PromiseBase& task);

    /// Marks the coroutine as suspended and returns the strand to wake.
    static Strand& Suspend(PromiseBase& waiting);
    void Enter(PromiseBase& part) { next = &part; }
    /// Resumes a suspended coroutine, or its step-by-step driver.
    void ResumeNext(PromiseBase& promise) { next = promise.stepwise ? promise.caller : &promise; }
    void SetCondition(Until& until) { condition = &until; }
    /// Is woken when this has ended.
    void AddListener(Strand& strand) { listeners.emplace_back(strand); }

    void Wake() override;
    bool IsRoutine() const override { return true; }
    /// While it runs, this takes effect at its next wait.
    void End() override;

private:
    Strand(Routine root, Component* owner);
    void Run();

    Routine root;
    PromiseBase* next = nullptr;     // to be resumed at once
    PromiseBase* waiting = nullptr;  // to be resumed when woken
    Until* condition = nullptr;
    std::vector<Handle<Waiter>> listeners;
    bool running = false, ended = false;
};

}  // namespace engine
