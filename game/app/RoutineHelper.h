#pragma once

#include <vector>

#include "engine/scene/Component.h"

/// Runs routines for code that has no component of its own, across all scenes. While there is no host nothing runs, and
/// the handles are empty.
class RoutineHelper : public engine::Component {
    ENGINE_CLASS(RoutineHelper)
public:
    static engine::RoutineHandle Play(engine::Routine routine);
    /// Runs the routines in order. Stopping the sequence skips the remaining ones but lets the current one finish.
    static engine::RoutineHandle PlaySequence(std::vector<engine::Routine> routines);
    static void Stop(const engine::RoutineHandle& handle);
    static void StopAll();

protected:
    void OnCreate() override;

private:
    inline static engine::Handle<RoutineHelper> instance;
};
