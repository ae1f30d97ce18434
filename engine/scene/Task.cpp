/*
 * Ends a task once, with a result or a failure, and puts its waiting strands on the frame loop's
 * ready list instead of resuming them itself.
 */
#include "engine/scene/Task.h"

#include "engine/base/Log.h"
#include "engine/scene/Strand.h"

namespace engine {

TaskState::~TaskState() {
    if (!failure || observed) return;
    try {
        std::rethrow_exception(failure);
    } catch (...) {
        LogCurrentException(FunctionName(function).c_str());
    }
}

void TaskState::Finish() {
    if (std::exchange(done, true)) return;
    for (const auto& strand : waiting) {
        // Handles of strands that are gone by now are null and skipped.
        if (strand) FrameLoop::Current().ready.emplace_back(strand);
    }
    waiting.clear();
}

void TaskState::Fail(std::exception_ptr reason) {
    if (done) return;
    failure = std::move(reason);
    Finish();
}

void TaskState::Abandon() {
    if (done) return;
    // Keeps the destructor from logging this failure.
    observed = true;
    Fail(std::make_exception_ptr(Error("the task was abandoned")));
}

void TaskState::Rethrow() {
    if (!done) throw Error("the task has not ended yet");
    observed = true;
    if (failure) std::rethrow_exception(failure);
}

void TaskState::Await(PromiseBase& waiter) {
    waiting.emplace_back(Strand::Suspend(waiter));
}

}  // namespace engine
