#pragma once

#include <memory>

#include "engine/base/Enum.h"
#include "engine/scene/Component.h"

ENGINE_ENUM(RoutineState, Ready, Running, Paused, Finished)

/// Pauses, resumes and stops a routine between steps; a wait in progress always completes first.
class RoutineController {
public:
    explicit RoutineController(engine::Routine routine) : routine(std::move(routine)) {}

    /// Returns the controlled routine, which this object must outlive. Call it only once.
    engine::Routine Start();
    void Stop() { state = RoutineState::Finished; }
    void Pause() { state = RoutineState::Paused; }
    void Resume() { state = RoutineState::Running; }
    RoutineState State() const { return state; }

private:
    engine::Routine routine;
    RoutineState state = RoutineState::Ready;
};

/// Starts a routine on the component and returns its controller. Throws for an empty routine.
engine::RoutineHandle StartRoutineEx(engine::Component& component, engine::Routine routine,
                                     std::shared_ptr<RoutineController>& controller);
