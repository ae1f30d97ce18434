/*
 * Starts one-shot timers: Start hands a heap-allocated waiter to the frame loop, which wakes it
 * when it is due, and the returned handle lets Cancel end it earlier.
 */
#include "engine/scene/Timer.h"

#include "engine/base/Delegate.h"
#include "engine/scene/FrameLoop.h"

namespace engine {

class TimedAction final : public Waiter {
public:
    TimedAction(std::function<void()> action, const char* function)
        : Waiter(nullptr), action(std::move(action)), function(function) {}
    void Wake() override {
        // The waiter ends before its action runs, and an exception stays here and is logged with
        // the name of the function that started the timer.
        End();
        try {
            action();
        } catch (...) {
            LogCurrentException(("a timer of " + FunctionName(function)).c_str());
        }
    }

private:
    const std::function<void()> action;
    const char* const function;  // that started it
};

Timer Timer::Start(float seconds, std::function<void()> action, std::source_location where) {
    FrameLoop& loop = FrameLoop::Current();
    auto& timed = *new TimedAction(std::move(action), where.function_name());
    loop.WakeAfter(seconds, timed);
    Timer timer;
    timer.action = timed;
    return timer;
}

void Timer::Cancel() {
    if (action) action->End();
}

}  // namespace engine
