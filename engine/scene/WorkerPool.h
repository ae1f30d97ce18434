// The worker threads. Only the sources of engine/scene include this.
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
    /// Waits for the jobs that run, and drops all.
    void Close();
    void Submit(std::unique_ptr<Job> job);
    void WaitUntilIdle();
    /// On the main thread: ends the tasks of the jobs that are done.
    void FinishJobs();

private:
    void Run();

    std::mutex lock;
    std::condition_variable given, done;
    std::deque<std::unique_ptr<Job>> waiting;
    std::vector<std::unique_ptr<Job>> finished;
    std::size_t busy = 0;
    bool closing = false;
    std::vector<std::thread> threads;  // started with the first job
};

/// Runs what other threads handed over to the main one.
void RunMainThreadQueue();
/// Whether anything is taken; closing drops what is there.
void OpenMainThreadQueue(bool open);

}  // namespace engine
