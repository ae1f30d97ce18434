// One-shot timers that belong to nobody.
#pragma once

#include <functional>
#include <source_location>

#include "engine/base/Object.h"

namespace engine {

class TimedAction;

/// Knows a running timer; dropping it does not stop the timer.
class Timer {
public:
    /// Calls `action` once, after that many seconds of game time; 0 or less is in the next frame. What the
    /// action needs of scene objects it takes as handles.
    static Timer Start(float seconds, std::function<void()> action,
                       std::source_location where = std::source_location::current());

    Timer() = default;
    bool IsRunning() const { return bool(action); }
    void Cancel();

private:
    Handle<TimedAction> action;
};

}  // namespace engine
