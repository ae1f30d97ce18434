// One-shot timers without an owner.
#pragma once

#include <functional>
#include <source_location>

#include "engine/base/Object.h"

namespace engine {

class TimedAction;

/// A handle to a running timer; destroying the handle does not stop the timer.
class Timer {
public:
    /// Calls `action` once, after that many seconds of game time; 0 or less is in the next frame. The action
    /// should capture scene objects as handles.
    static Timer Start(float seconds, std::function<void()> action,
                       std::source_location where = std::source_location::current());

    Timer() = default;
    bool IsRunning() const { return bool(action); }
    void Cancel();

private:
    Handle<TimedAction> action;
};

}  // namespace engine
