// What the frame loop resumes. Only the sources of engine/scene include this.
#pragma once

#include "engine/scene/FrameLoop.h"
#include "engine/scene/Routine.h"

namespace engine {

/// A started routine or task together with the routines that are parts of it: one line of steps, of which the
/// innermost runs or waits.
class Strand final : public Waiter {
public:
    static Strand& Start(Routine routine, Component& owner);
    static void StartTask(Steps& task);

    /// Notes that these steps wait now, and gives the strand that is to be woken.
    static Strand& Suspend(Steps& waiting);
    void Enter(Steps& part) { next = &part; }
    /// Comes back to steps that had to wait, or to whoever drives them step by step.
    void GoOn(Steps& steps) { next = steps.stepwise ? steps.caller : &steps; }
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
    Steps* next = nullptr;     // to be resumed at once
    Steps* waiting = nullptr;  // to be resumed when woken
    Until* condition = nullptr;
    std::vector<Handle<Waiter>> listeners;
    bool running = false, ended = false;
};

}  // namespace engine
