/*
 * Runs recorded calls on a second thread, using two command lists that trade places. Submit waits
 * until the worker is idle, swaps the list just recorded with the emptied one and wakes it; Run
 * executes that list, then the optional action. Everything goes through `current`, so
 * StartRenderThread must come first and StopRenderThread last.
 */
#include "engine/graphics/RenderThread.h"

#include <condition_variable>
#include <mutex>
#include <pthread.h>
#include <thread>
#include <utility>

namespace engine {
namespace {

class RenderThread {
public:
    CommandList recording;

    ~RenderThread() {
        {
            // Run checks `stops` before it looks for work, so the list that is still executing has
            // to finish first.
            const auto lock = WaitUntilIdle();
            stops = true;
        }
        changed.notify_one();
        thread.join();
    }

    void Submit(const std::function<void()>* then = nullptr) {
        {
            const auto lock = WaitUntilIdle();
            std::swap(recording, executing);
            action = then;
            isBusy = true;
        }
        changed.notify_one();
    }

    std::unique_lock<std::mutex> WaitUntilIdle() {
        std::unique_lock lock(mutex);
        changed.wait(lock, [this] { return !isBusy; });
        return lock;
    }

private:
    void Run() {
        pthread_setname_np(pthread_self(), "render");
        std::unique_lock lock(mutex);
        while (true) {
            changed.wait(lock, [this] { return isBusy || stops; });
            if (stops) return;
            // Unlocked while it works, so that the main thread can go on recording; isBusy alone
            // keeps Submit away from the list and the action.
            lock.unlock();
            executing.Execute();
            if (action) (*action)();
            lock.lock();
            isBusy = false;
            changed.notify_one();
        }
    }

    // These two belong to the render thread while it is busy, and to the main thread otherwise.
    CommandList executing;
    const std::function<void()>* action = nullptr;

    std::mutex mutex;
    std::condition_variable changed;
    bool isBusy = false, stops = false;
    std::thread thread{&RenderThread::Run, this};  // last: it uses the other members
};

RenderThread* current = nullptr;

}  // namespace

void StartRenderThread(const std::function<void()>& begin) {
    current = new RenderThread;
    RunAndWait(begin);
}

void StopRenderThread(const std::function<void()>& end) {
    RunAndWait(end);
    delete std::exchange(current, nullptr);
}

void SubmitCommands() {
    current->Submit();
}

void RunAndWait(const std::function<void()>& action) {
    current->Submit(&action);
    // The action is passed by address, so the caller's object has to live until this wait ends.
    current->WaitUntilIdle();
}

CommandList& CommandList::Recording() {
    // Checked before a call is added, so a list can exceed the limit by its last call.
    if (current->recording.Bytes() > kMaxCommandListBytes) SubmitCommands();
    return current->recording;
}

std::size_t CommandList::Append(std::span<const std::byte> bytes) {
    // Rounds up: with 8-byte pointers, 13 bytes in use give (13 + 7) / 8 * 8 = 16.
    constexpr std::size_t kAlignment = alignof(void*);
    const std::size_t offset = (data.size() + kAlignment - 1) / kAlignment * kAlignment;
    data.resize(offset);
    data.insert(data.end(), bytes.begin(), bytes.end());
    return offset;
}

void CommandList::Execute() {
    for (const Entry& command : commands)
        command.execute(data.data(), command.offset);
    commands.clear();
    data.clear();
}

}  // namespace engine
