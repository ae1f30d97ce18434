/*
 * Forwards static calls to the one registered host component; the first host created stays
 * registered, and a later one destroys its own object.
 */
#include "game/app/RoutineHelper.h"

#include "engine/scene/SceneObject.h"

using engine::Routine;
using engine::RoutineHandle;

ENGINE_MEMBERS(RoutineHelper, engine::Component) {}

void RoutineHelper::OnCreate() {
    if (instance)
        GetObject().DestroyNow();
    else
        instance = this;
}

RoutineHandle RoutineHelper::Play(Routine routine) {
    return instance ? instance->StartRoutine(std::move(routine)) : RoutineHandle();
}

RoutineHandle RoutineHelper::PlaySequence(std::vector<Routine> routines) {
    // The vector is a by-value parameter, so the coroutine frame owns the routines for as long as
    // the sequence is suspended.
    static constexpr auto run = [](std::vector<Routine> parts) -> Routine {
        for (Routine& part : parts)
            co_await Play(std::move(part));
    };
    return Play(run(std::move(routines)));
}

void RoutineHelper::Stop(const RoutineHandle& handle) {
    if (instance) handle.Stop();
}

void RoutineHelper::StopAll() {
    if (instance) instance->StopAllRoutines();
}
