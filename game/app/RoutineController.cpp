/*
 * Drives a routine step by step under a state that can pause or finish it, and starts such a
 * routine on a component.
 */
#include "game/app/RoutineController.h"

#include "engine/base/Log.h"

using engine::Routine;

Routine RoutineController::Start() {
    // A controller runs once: Finished doesn't lead back to Ready.
    if (state != RoutineState::Ready)
        throw engine::Error(engine::Format("Unable to start routine in state: {0}", state));
    state = RoutineState::Running;
    while (state != RoutineState::Finished) {
        if (state == RoutineState::Paused) {
            // Without this wait a paused routine would spin and block the frame.
            co_await engine::NextFrame();
            continue;
        }
        try {
            if (!co_await routine.Step()) state = RoutineState::Finished;
        } catch (const std::exception& exception) {
            // An exception ends this routine but doesn't reach the component.
            engine::LogError("routine {0} has been stopped cuz of the following exception: \"{1}\"",
                             routine.Name(), exception.what());
            state = RoutineState::Finished;
        }
    }
}

engine::RoutineHandle StartRoutineEx(engine::Component& component, Routine routine,
                                     std::shared_ptr<RoutineController>& controller) {
    if (!routine) throw engine::Error("StartRoutineEx: there is no routine");
    controller = std::make_shared<RoutineController>(std::move(routine));
    // The parameter lives in the coroutine's frame, which keeps the controller alive even if the
    // caller drops its pointer.
    static constexpr auto run = [](std::shared_ptr<RoutineController> held) -> Routine {
        co_await held->Start();
    };
    return component.StartRoutine(run(controller));
}
