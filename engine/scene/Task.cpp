#include "engine/scene/Task.h"

#include "engine/base/Log.h"
#include "engine/scene/Strand.h"

namespace engine {

Outcome::~Outcome() {
    if (!failure || heard) return;
    try {
        std::rethrow_exception(failure);
    } catch (...) {
        LogCurrentException(FunctionName(function).c_str());
    }
}

void Outcome::Finish() {
    if (std::exchange(done, true)) return;
    for (const auto& strand : waiting) {
        if (strand) FrameLoop::Current().ready.emplace_back(strand);
    }
    waiting.clear();
}

void Outcome::Fail(std::exception_ptr reason) {
    if (done) return;
    failure = std::move(reason);
    Finish();
}

void Outcome::Abandon() {
    if (done) return;
    heard = true;
    Fail(std::make_exception_ptr(Error("the answer never came")));
}

void Outcome::Check() {
    if (!done) throw Error("the task has not ended yet");
    heard = true;
    if (failure) std::rethrow_exception(failure);
}

void Outcome::Await(Steps& waiter) {
    waiting.emplace_back(Strand::Suspend(waiter));
}

}  // namespace engine
