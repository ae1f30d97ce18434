#include "engine/base/Observable.h"

#include <algorithm>

#include "engine/base/Delegate.h"

namespace engine {

struct Listeners::List {
    struct Listener {
        Handler handler;
        bool ended = false;
    };
    std::vector<std::shared_ptr<Listener>> listeners;
    int telling = 0;
    bool hasEnded = false;

    void End(Listener& listener) {
        listener.ended = hasEnded = true;
        Compact();
    }
    // Not while a handler may be running: it would be destroyed under the call.
    void Compact() {
        if (telling > 0 || !std::exchange(hasEnded, false)) return;
        const auto last = std::stable_partition(listeners.begin(), listeners.end(),
                                                [](const auto& listener) { return !listener->ended; });
        // What a handler holds may end further subscriptions here, so they go when the list is in order again.
        const std::vector<std::shared_ptr<Listener>> gone(last, listeners.end());
        listeners.erase(last, listeners.end());
    }
};

Listeners::Listeners() : list(std::make_shared<List>()) {}
Listeners::~Listeners() {
    Close();
}

Subscription Listeners::Add(Handler handler) const {
    const auto listener = std::make_shared<List::Listener>(List::Listener{std::move(handler)});
    list->listeners.push_back(listener);
    return Subscription([list = std::weak_ptr(list), listener = std::weak_ptr(listener)] {
        const auto left = list.lock();
        const auto ended = listener.lock();
        if (left && ended) left->End(*ended);
    });
}

void Listeners::Notify(const void* message) const {
    const std::shared_ptr<List> keepAlive = list;  // a handler may end the stream
    ++keepAlive->telling;
    const std::size_t count = keepAlive->listeners.size();
    for (std::size_t i = 0; i < count; ++i) {
        List::Listener& listener = *keepAlive->listeners[i];
        if (listener.ended) continue;
        try {
            listener.handler(message);
        } catch (...) {
            LogCurrentException("a subscriber");
        }
    }
    --keepAlive->telling;
    keepAlive->Compact();
}

void Listeners::Close() const {
    for (const auto& listener : list->listeners)
        listener->ended = list->hasEnded = true;
    list->Compact();
}

namespace {

// The messages that one batched subscription has queued in this frame. It lives as long as the subscription.
struct Batch {
    Listeners::Handler handler;
    std::vector<std::shared_ptr<void>> message;
};

std::vector<std::weak_ptr<Batch>>& Waiting() {
    static auto& waiting = *new std::vector<std::weak_ptr<Batch>>;
    return waiting;
}

}  // namespace

Subscription Listeners::AddBatched(Handler handler, std::shared_ptr<void> (*copy)(const void*)) const {
    auto batch = std::make_shared<Batch>(Batch{std::move(handler), {}});
    return Add([batch, copy](const void* message) {
        if (batch->message.empty()) Waiting().push_back(batch);
        batch->message.push_back(copy(message));
    });
}

void FlushBatchedChanges() {
    if (Waiting().empty()) return;
    std::vector<std::pair<std::weak_ptr<Batch>, std::vector<std::shared_ptr<void>>>> batches;
    for (const auto& waiting : std::exchange(Waiting(), {})) {
        if (const auto batch = waiting.lock())
            batches.emplace_back(waiting, std::exchange(batch->message, {}));
    }
    for (const auto& [waiting, message] : batches) {
        try {
            for (const auto& one : message) {
                const auto batch = waiting.lock();
                if (!batch) break;  // the subscription ended
                batch->handler(one.get());
            }
        } catch (...) {
            LogCurrentException("an update after changes");
        }
    }
}

Subscription AnyObservableList::Subscribe(Stream<ListChange>::Handler handler) const {
    for (std::size_t i = 0; i < Size(); ++i)
        handler({ListChange::Kind::Added, i, ItemAt(i)});
    return changes.Subscribe(std::move(handler));
}

}  // namespace engine
