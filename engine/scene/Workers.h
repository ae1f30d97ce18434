// Running work on worker threads and on the main thread.
#pragma once

#include <functional>
#include <memory>
#include <type_traits>

#include "engine/scene/Task.h"

namespace engine {

/// Queues an action for the main thread, from any thread: it runs in a later frame, after the input events.
/// Discarded when there is no World.
void RunOnMainThread(std::function<void()> action);

/// Blocks until the workers are idle; the results arrive with the next frame. For tests, and for runs that
/// must not depend on the machine's speed.
void WaitForWorkers();

/// A unit of work for the pool.
class Job {
public:
    virtual ~Job() = default;
    virtual void Work() = 0;    // on the worker
    virtual void Finish() = 0;  // back on the main thread, where it is also freed
};
void SubmitJob(std::unique_ptr<Job> job);

template <class F>
class JobOf final : public Job {
public:
    using Result = std::invoke_result_t<F>;

    JobOf(F work, const std::source_location& where) : work(std::move(work)), source(where) {}
    Task<Result> GetTask() const { return source.GetTask(); }

    void Work() override {
        try {
            if constexpr (std::is_void_v<Result>)
                work();
            else
                result.emplace(work());
        } catch (...) {
            failure = std::current_exception();
        }
    }
    void Finish() override {
        if (failure)
            source.Fail(failure);
        else if constexpr (std::is_void_v<Result>)
            source.Finish();
        else
            source.Finish(std::move(*result));
    }

private:
    F work;
    TaskSource<Result> source;
    std::optional<std::conditional_t<std::is_void_v<Result>, bool, Result>> result;
    std::exception_ptr failure;
};

/// Calls `work` on a worker thread; the task completes on the main thread with its result or exception.
/// `work` must not touch scene objects, and long work has to check for cancellation itself.
template <class F>
auto RunOnWorker(F work, std::source_location where = std::source_location::current()) {
    auto job = std::make_unique<JobOf<F>>(std::move(work), where);
    auto task = job->GetTask();
    SubmitJob(std::move(job));
    return task;
}

}  // namespace engine
