#pragma once

#include <memory>

#include "engine/base/Enum.h"
#include "engine/scene/Component.h"

ENGINE_ENUM(RoutineState, Ready, Running, Paused, Finished)

/// Pauses, resumes and stops a routine between two of its steps: its present wait always ends first.
class RoutineController {
public:
    explicit RoutineController(engine::Routine routine) : routine(std::move(routine)) {}

    /// The routine as it runs under this control, which has to live as long. Only once.
    engine::Routine Start();
    void Stop() { state = RoutineState::Finished; }
    void Pause() { state = RoutineState::Paused; }
    void Resume() { state = RoutineState::Running; }
    RoutineState State() const { return state; }

private:
    engine::Routine routine;
    RoutineState state = RoutineState::Ready;
};

/// Starts a routine on the component and gives its controller. Throws for none.
engine::RoutineHandle StartRoutineEx(engine::Component& component, engine::Routine routine,
                                     std::shared_ptr<RoutineController>& controller);
