// A thread with a queue.
#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "engine/base/Log.h"

/// Hands everything that has queued up to `process` as one batch.
template <class Item>
class Worker {
public:
    explicit Worker(std::function<void(std::vector<Item>&)> process)
        : process(std::move(process)), thread([this](const std::stop_token& stop) { Run(stop); }) {}

    /// From any thread.
    void Push(Item item) {
        const std::scoped_lock lock(mutex);
        queue.push_back(std::move(item));
        wake.notify_one();
    }
    std::size_t QueueLength() {
        const std::scoped_lock lock(mutex);
        return queue.size();
    }
    /// Waits for the running batch. Items that are still queued, or are pushed later, are dropped.
    void Stop() { thread = {}; }

private:
    void Run(const std::stop_token& stop) {
        for (std::vector<Item> batch;; batch.clear()) {
            {
                std::unique_lock lock(mutex);
                wake.wait(lock, stop, [this] { return !queue.empty(); });
                if (stop.stop_requested()) return;
                batch.swap(queue);
            }
            try {
                process(batch);
            } catch (...) {
                engine::LogCurrentException("processing a batch");
            }
        }
    }

    const std::function<void(std::vector<Item>&)> process;
    std::mutex mutex;
    std::condition_variable_any wake;
    std::vector<Item> queue;
    std::jthread thread;  // last: it uses the members above
};
