/*
 * Calls a stream's subscribers in order, and lets handlers subscribe, unsubscribe or destroy the
 * stream meanwhile. Ending a subscription marks its entry, which is removed at once or, during a
 * notification, when the outermost Notify finishes. A batched subscription is an ordinary one
 * whose handler copies messages into a queue; FlushBatchedChanges finds the filled queues through
 * a shared waiting list and delivers them.
 */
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
    int notifyDepth = 0;
    bool hasEnded = false;

    void End(Listener& listener) {
        listener.ended = hasEnded = true;
        Compact();
    }
    // Not while a handler may be running: it would be destroyed under the call.
    void Compact() {
        // The depth is tested first, so hasEnded stays set for the outermost Notify to find.
        if (notifyDepth > 0 || !std::exchange(hasEnded, false)) return;
        const auto last = std::stable_partition(listeners.begin(), listeners.end(),
                                                [](const auto& listener) { return !listener->ended; });
        // What a handler holds may end further subscriptions here, so they go when the list is in order again.
        const std::vector<std::shared_ptr<Listener>> removed(last, listeners.end());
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
    // Weak pointers let the subscription outlive the stream; ending it then does nothing.
    return Subscription([list = std::weak_ptr(list), listener = std::weak_ptr(listener)] {
        const auto owner = list.lock();
        const auto ended = listener.lock();
        if (owner && ended) owner->End(*ended);
    });
}

void Listeners::Notify(const void* message) const {
    const std::shared_ptr<List> keepAlive = list;  // a handler may end the stream
    ++keepAlive->notifyDepth;
    // Handlers added during the loop lie beyond this count and miss the current message. Indexing
    // also survives the reallocation they may cause.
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
    --keepAlive->notifyDepth;
    keepAlive->Compact();
}

void Listeners::Close() const {
    // Marks entries directly, since End could compact the vector under this loop.
    for (const auto& listener : list->listeners)
        listener->ended = list->hasEnded = true;
    list->Compact();
}

namespace {

// The messages that one batched subscription has queued in this frame. It lives as long as the subscription.
struct Batch {
    Listeners::Handler handler;
    std::vector<std::shared_ptr<void>> messages;
};

std::vector<std::weak_ptr<Batch>>& Waiting() {
    static auto& waiting = *new std::vector<std::weak_ptr<Batch>>;
    return waiting;
}

}  // namespace

Subscription Listeners::AddBatched(Handler handler, std::shared_ptr<void> (*copy)(const void*)) const {
    auto batch = std::make_shared<Batch>(Batch{std::move(handler), {}});
    return Add([batch, copy](const void* message) {
        // Only the first message since the last flush registers the batch, so it is listed once.
        if (batch->messages.empty()) Waiting().push_back(batch);
        batch->messages.push_back(copy(message));
    });
}

void FlushBatchedChanges() {
    if (Waiting().empty()) return;
    std::vector<std::pair<std::weak_ptr<Batch>, std::vector<std::shared_ptr<void>>>> batches;
    // Empties the queues before any handler runs, so a message sent by a handler registers its
    // batch again for the next flush.
    for (const auto& waiting : std::exchange(Waiting(), {})) {
        if (const auto batch = waiting.lock())
            batches.emplace_back(waiting, std::exchange(batch->messages, {}));
    }
    for (const auto& [waiting, messages] : batches) {
        try {
            for (const auto& message : messages) {
                // Locked per message, since a handler may end its own subscription; the lock keeps
                // the batch alive through the call.
                const auto batch = waiting.lock();
                if (!batch) break;  // the subscription ended
                batch->handler(message.get());
            }
        } catch (...) {
            LogCurrentException("a batched subscriber");
        }
    }
}

Subscription AnyObservableList::Subscribe(Stream<ListChange>::Handler handler) const {
    // Runs before subscribing, so an exception here reaches the caller and no subscription is
    // made.
    for (std::size_t i = 0; i < Size(); ++i)
        handler({ListChange::Kind::Added, i, ItemAt(i)});
    return changes.Subscribe(std::move(handler));
}

}  // namespace engine
