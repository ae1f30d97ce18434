// Observable values and lists, and publish/subscribe streams. Main thread only.
#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/base/Fields.h"
#include "engine/base/Object.h"

namespace engine {

/// RAII token: unsubscribes when it is destroyed. Keep several in a std::vector to end them together.
class Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::function<void()> end) : end(std::move(end)) {}
    Subscription(Subscription&& other) noexcept : end(std::exchange(other.end, nullptr)) {}
    Subscription& operator=(Subscription other) noexcept {
        std::swap(end, other.end);
        return *this;
    }
    ~Subscription() { End(); }

    void End() {
        if (const auto last = std::exchange(end, nullptr)) last();
    }
    explicit operator bool() const { return end != nullptr; }

private:
    std::function<void()> end;
};

/// The type-erased subscribers of a stream.
class Listeners {
public:
    using Handler = std::function<void(const void* message)>;
    Listeners();
    ~Listeners();
    Listeners(const Listeners&) = delete;
    Listeners& operator=(const Listeners&) = delete;

    Subscription Add(Handler handler) const;
    /// Queues the frame's messages for FlushBatchedChanges instead; `copy` clones one message.
    Subscription AddBatched(Handler handler, std::shared_ptr<void> (*copy)(const void*)) const;
    void Notify(const void* message) const;
    void Close() const;

private:
    struct List;
    std::shared_ptr<List> list;  // shared with the subscriptions, which may outlive this
};

/// Delivers the queued messages of batched subscriptions; runs once a frame, in the Changes stage. Messages
/// sent meanwhile wait for the next frame.
void FlushBatchedChanges();

/// Delivers messages to all subscribers, in subscription order. A handler that throws is logged, and the
/// others still run. Handlers may subscribe and unsubscribe, themselves included. Expose it as const to let
/// others subscribe only.
template <class T>
class Stream {
public:
    using Handler = std::function<void(const T&)>;

    [[nodiscard]] Subscription Subscribe(Handler handler) const {
        return listeners.Add([handler = std::move(handler)](const void* message) {
            handler(*static_cast<const T*>(message));
        });
    }
    /// Delivers the frame's messages at the end of the frame, in order. If the handler throws, it misses the
    /// rest of that batch.
    [[nodiscard]] Subscription SubscribeBatched(Handler handler) const {
        return listeners.AddBatched(
            [handler = std::move(handler)](const void* message) { handler(*static_cast<const T*>(message)); },
            [](const void* message) -> std::shared_ptr<void> {
                return std::make_shared<T>(*static_cast<const T*>(message));
            });
    }
    void Send(const T& message) { listeners.Notify(&message); }
    /// Ends all subscriptions.
    void Close() { listeners.Close(); }

private:
    Listeners listeners;
};

/// A value that can be watched. As a stored field it is stored as its value; a copy has no listeners.
template <class T>
class Observable {
public:
    Observable() = default;
    Observable(T value) : value(std::move(value)) {}
    Observable(const Observable& other) : value(other.value) {}
    Observable& operator=(const Observable& other) {
        Set(other.value);
        return *this;
    }

    const T& Get() const { return value; }
    void Set(T next) {
        if (next == value) return;
        value = std::move(next);
        changes.Send(value);
    }
    /// Calls the handler at once with the current value, then on every change.
    [[nodiscard]] Subscription Subscribe(typename Stream<T>::Handler handler) const {
        handler(value);
        return changes.Subscribe(std::move(handler));
    }

private:
    T value{};
    Stream<T> changes;
};

template <Stored T>
void ReadField(const Value& stored, Observable<T>& field, FieldReader& reader) {
    T value{};
    ReadField(stored, value, reader);
    field.Set(std::move(value));
}
template <Stored T>
Value WriteField(const Observable<T>& field) {
    return WriteField(field.Get());
}

/// A change of a list. `item` points to the added or removed element and is valid during the call.
struct ListChange {
    ENGINE_NESTED_ENUM(Kind, Added, Removed, Cleared)
    Kind kind;
    std::size_t index = 0;
    const void* item = nullptr;
};

/// The type-erased interface of an observable list, for data bindings.
class AnyObservableList : public Object {
public:
    virtual std::size_t Size() const = 0;
    virtual const FieldType& ItemType() const = 0;
    virtual const void* ItemAt(std::size_t index) const = 0;
    /// Reports each existing item as added, then every change.
    [[nodiscard]] Subscription Subscribe(Stream<ListChange>::Handler handler) const;

protected:
    Stream<ListChange> changes;
};

/// Usually held by std::shared_ptr: models and view models show the same list.
template <class T>
class ObservableList final : public AnyObservableList {
public:
    ObservableList() = default;
    explicit ObservableList(std::vector<T> items) : items(std::move(items)) {}

    const std::vector<T>& Items() const { return items; }
    auto begin() const { return items.begin(); }
    auto end() const { return items.end(); }
    const T& operator[](std::size_t index) const { return items.at(index); }

    void Add(T item) { Insert(items.size(), std::move(item)); }
    void Insert(std::size_t index, T item) {
        items.insert(items.begin() + static_cast<std::ptrdiff_t>(index), item);
        changes.Send({ListChange::Kind::Added, index, &item});  // a handler may move the one in the list
    }
    void RemoveAt(std::size_t index) {
        const T removed = std::move(items.at(index));
        items.erase(items.begin() + static_cast<std::ptrdiff_t>(index));
        changes.Send({ListChange::Kind::Removed, index, &removed});
    }
    /// Removes the first equal item; false when there is none.
    bool Remove(const T& item) {
        for (std::size_t i = 0; i < items.size(); ++i) {
            if (items[i] != item) continue;
            RemoveAt(i);
            return true;
        }
        return false;
    }
    void Clear() {
        if (items.empty()) return;
        const std::vector<T> removed = std::exchange(items, {});
        changes.Send({ListChange::Kind::Cleared});
    }

    std::size_t Size() const override { return items.size(); }
    const FieldType& ItemType() const override { return FieldTypeOf<T>(); }
    const void* ItemAt(std::size_t index) const override { return &items.at(index); }

private:
    std::vector<T> items;
};

}  // namespace engine
