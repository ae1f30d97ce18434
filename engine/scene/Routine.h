// Code that waits: routines that a component or the application hosts, tasks that anybody awaits, one-shot
// timers, and work on other threads. All of it runs on the main thread, resumed by the frame loop.
//
//     Routine Loading::ShowAdvice() {
//         co_await Seconds(0.3f);               // game time
//         co_await Until([&] { return ready; });
//         for (auto& row : rows) { Add(row); co_await NextFrame(); }
//     }
#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <utility>

#include "engine/base/Delegate.h"
#include "engine/base/Object.h"

namespace engine {

/// What a routine waits for.
struct NextFrame {};
struct EndOfFrame {};       // after drawing
struct NextPhysicsStep {};
struct Seconds {            // of game time
    explicit Seconds(float seconds) : seconds(seconds) {}
    float seconds;
};
struct RealSeconds {        // also while the game time stands still
    explicit RealSeconds(float seconds) : seconds(seconds) {}
    float seconds;
};
struct Until {              // asked once a frame
    explicit Until(std::function<bool()> done) : done(std::move(done)) {}
    std::function<bool()> done;
};

// (Routine, RoutineHandle, Task<T>, Timer and RunOnWorker follow: owned by engine/scene.)
class Routine;
class RoutineHandle;

}  // namespace engine
