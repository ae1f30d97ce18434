/*
 * Hands actions over in two steps. Under the lock they join one queue, which OnFrame empties into
 * a second; that one it runs unlocked, so an action may queue another without a deadlock, and the
 * new one waits for the next frame.
 */
#include "game/socialnet/bridges/CallbackProcessor.h"

ENGINE_MEMBERS(CallbackProcessor, engine::Component) {}

void CallbackProcessor::QueueCallback(std::function<void()> action) {
    const std::scoped_lock lock(m_queueLock);
    if (instance) instance->m_queuedCallbacks.push_back(std::move(action));
}

void CallbackProcessor::OnCreate() {
    const std::scoped_lock lock(m_queueLock);
    instance = this;
}

void CallbackProcessor::OnDestroy() {
    const std::scoped_lock lock(m_queueLock);
    if (instance == this) instance = nullptr;
}

void CallbackProcessor::OnFrame() {
    {
        const std::scoped_lock lock(m_queueLock);
        std::ranges::move(m_queuedCallbacks, std::back_inserter(m_executingCallbacks));
        m_queuedCallbacks.clear();
    }
    // An action that throws leaves those behind it for the next frame.
    while (!m_executingCallbacks.empty()) {
        // Leaves the queue before it runs, so an action that throws is not repeated.
        const auto action = std::move(m_executingCallbacks.front());
        m_executingCallbacks.pop_front();
        action();
    }
}
