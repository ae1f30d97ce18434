#pragma once

#include <deque>
#include <functional>
#include <mutex>

#include "engine/scene/Component.h"

/// Carries actions from other threads to the main thread, where they run in the next frame, in queue order.
class CallbackProcessor : public engine::Component {
    ENGINE_CLASS(CallbackProcessor)
public:
    /// Thread-safe. While no processor exists the action is dropped.
    static void QueueCallback(std::function<void()> action);

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void OnFrame() override;

private:
    inline static std::mutex m_queueLock;  // guards `instance` and its m_queuedCallbacks
    inline static CallbackProcessor* instance = nullptr;
    std::deque<std::function<void()>> m_queuedCallbacks, m_executingCallbacks;
};
