// The worker threads. Internal to engine/scene.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/scene/Workers.h"

namespace engine {

class WorkerPool {
public:
    ~WorkerPool() { Close(); }
    /// Waits for the running jobs and discards the rest.
    void Close();
    void Submit(std::unique_ptr<Job> job);
    void WaitUntilIdle();
    /// On the main thread: ends the tasks of the jobs that are done.
    void FinishJobs();

private:
    void Run();

    std::mutex lock;
    std::condition_variable jobSubmitted, jobFinished;
    std::deque<std::unique_ptr<Job>> waiting;
    std::vector<std::unique_ptr<Job>> finished;
    std::size_t busy = 0;
    bool closing = false;
    std::vector<std::thread> threads;  // started with the first job
};

/// Runs the actions that other threads queued for the main thread.
void RunMainThreadQueue();
/// Whether the queue accepts actions; closing it discards those pending.
void OpenMainThreadQueue(bool open);

}  // namespace engine
