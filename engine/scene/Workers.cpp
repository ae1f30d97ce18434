/*
 * Carries work to a pool of threads and results back to the main thread. A submitted job passes
 * from the waiting queue through Work to the finished list, and its Finish runs only when
 * FinishJobs empties that list. A separate queue, under its own lock, holds plain actions until
 * RunMainThreadQueue takes them. No lock is held while a job or an action runs.
 */
#include "engine/scene/Workers.h"

#include <algorithm>

#include "engine/base/Lockstep.h"
#include "engine/scene/FrameLoop.h"

namespace engine {
namespace {

struct MainThreadQueue {
    std::mutex lock;
    std::vector<std::function<void()>> actions;
    bool open = false;
};
MainThreadQueue& TheQueue() {
    static MainThreadQueue& queue = *new MainThreadQueue;  // other threads may outlive static objects
    return queue;
}

}  // namespace

void RunOnMainThread(std::function<void()> action) {
    MainThreadQueue& queue = TheQueue();
    const std::scoped_lock lock(queue.lock);
    if (queue.open) queue.actions.push_back(std::move(action));
}

void RunMainThreadQueue() {
    MainThreadQueue& queue = TheQueue();
    std::vector<std::function<void()>> actions;
    {
        const std::scoped_lock lock(queue.lock);
        // Taking the whole list first lets an action queue another one without deadlock; that one
        // waits for the next call.
        actions.swap(queue.actions);
    }
    for (const auto& action : actions) {
        try {
            action();
        } catch (...) {
            LogCurrentException("an action from another thread");
        }
    }
}

void OpenMainThreadQueue(bool open) {
    MainThreadQueue& queue = TheQueue();
    // Destroyed after the lock is released, since it is declared first; the destructor of a
    // captured object may then use the queue.
    std::vector<std::function<void()>> dropped;  // outside of the lock
    const std::scoped_lock lock(queue.lock);
    queue.open = open;
    dropped.swap(queue.actions);
}

void WaitForWorkers() {
    FrameLoop::Current().workers.WaitUntilIdle();
}

void SubmitJob(std::unique_ptr<Job> job) {
    FrameLoop::Current().workers.Submit(std::move(job));
}

void WorkerPool::Close() {
    {
        const std::scoped_lock guard(lock);
        closing = true;
    }
    jobSubmitted.notify_all();
    for (std::thread& thread : threads)
        thread.join();
    threads.clear();
    waiting.clear();
    finished.clear();
}

void WorkerPool::Submit(std::unique_ptr<Job> job) {
    // In lockstep the work runs at once on the calling thread, yet its result still waits for
    // FinishJobs.
    if (Lockstep::IsOn()) {
        job->Work();
        const std::scoped_lock guard(lock);
        return finished.push_back(std::move(job));
    }
    {
        const std::scoped_lock guard(lock);
        waiting.push_back(std::move(job));
    }
    jobSubmitted.notify_one();
    // One core stays with the main thread.
    const unsigned wanted = std::clamp(std::thread::hardware_concurrency(), 2u, 9u) - 1;
    // With 16 cores this makes 8 workers; an unknown count, reported as 0, is raised to 2 and
    // gives 1.
    while (threads.size() < wanted)
        threads.emplace_back([this] { Run(); });
}

void WorkerPool::Run() {
    std::unique_lock guard(lock);
    for (;;) {
        jobSubmitted.wait(guard, [&] { return closing || !waiting.empty(); });
        if (closing) return;
        std::unique_ptr<Job> job = std::move(waiting.front());
        waiting.pop_front();
        // Counted under the same lock as the removal, so WaitUntilIdle can't mistake a job in hand
        // for an idle pool.
        ++busy;
        guard.unlock();
        job->Work();
        guard.lock();
        finished.push_back(std::move(job));
        --busy;
        jobFinished.notify_all();
    }
}

void WorkerPool::WaitUntilIdle() {
    std::unique_lock guard(lock);
    jobFinished.wait(guard, [&] { return busy == 0 && waiting.empty(); });
}

void WorkerPool::FinishJobs() {
    std::vector<std::unique_ptr<Job>> jobs;
    {
        const std::scoped_lock guard(lock);
        jobs.swap(finished);
    }
    for (const auto& job : jobs)
        job->Finish();
}

}  // namespace engine
