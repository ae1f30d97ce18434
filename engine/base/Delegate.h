// Comparable callbacks, so that whoever added a handler can also remove it.
#pragma once

#include <cstring>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Object.h"

namespace engine {

template <class Signature>
class Delegate;

/// A member function bound to an object, or a free function: `{this, &Shop::OnBought}`. Two are equal when
/// object and function are. Once the object is destroyed, a call does nothing and returns a default value.
/// Never allocates.
template <class Result, class... Args>
class Delegate<Result(Args...)> {
public:
    Delegate() = default;

    // The object is stored as the class that declares the method: two interfaces may use the same vtable
    // slot.
    template <class T, class C, class Function>
        requires std::is_function_v<Function>
    Delegate(T* object, Function C::*method)
        : object(static_cast<C*>(object)), invoke(&CallMethod<C, Function>) {
        static_assert(sizeof(method) <= sizeof(operation));
        std::memcpy(operation, &method, sizeof(method));
        if constexpr (std::is_base_of_v<Object, T>) owner = object->Id();
    }

    Delegate(Result (*function)(Args...)) : invoke(function ? &CallFunction : nullptr) {
        std::memcpy(operation, &function, sizeof(function));
    }

    Result operator()(Args... args) const {
        if (!*this) return Result();
        return invoke(*this, std::forward<Args>(args)...);
    }

    /// Whether a call would reach anything.
    explicit operator bool() const { return invoke && (owner == ObjectId{} || Object::Exists(owner)); }

    friend bool operator==(const Delegate& a, const Delegate& b) {
        return a.object == b.object && a.owner == b.owner &&
               std::memcmp(a.operation, b.operation, sizeof(operation)) == 0;
    }

private:
    template <class C, class Function>
    static Result CallMethod(const Delegate& self, Args... args) {
        Function C::*method;
        std::memcpy(&method, self.operation, sizeof(method));
        return (static_cast<C*>(self.object)->*method)(std::forward<Args>(args)...);
    }
    static Result CallFunction(const Delegate& self, Args... args) {
        Result (*function)(Args...);
        std::memcpy(&function, self.operation, sizeof(function));
        return function(std::forward<Args>(args)...);
    }

    void* object = nullptr;
    ObjectId owner;  // set when the object derives from Object
    alignas(void*) unsigned char operation[2 * sizeof(void*)] = {};
    Result (*invoke)(const Delegate&, Args...) = nullptr;
};

/// Logs the exception that is being handled; `during` gives the context.
void LogCurrentException(const char* during);

/// A list of handlers, called in the order in which they were added. Reentrant: a handler removed during a
/// call is not called any more, one added during a call first runs on the next, and a handler may destroy the
/// event, which ends the call. A handler that throws is logged, and the others still run.
template <class... Args>
class Event {
public:
    using Handler = Delegate<void(Args...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;
    ~Event() {
        if (destroyedFlag) *destroyedFlag = true;
    }

    void Add(const Handler& handler) {
        // Otherwise an event that is never raised would collect the handlers of destroyed objects.
        if (!destroyedFlag && handlers.size() == handlers.capacity()) Compact();
        handlers.push_back(handler);
    }
    template <class T, class Method>
    void Add(T* object, Method method) {
        Add(Handler(object, method));
    }

    /// Removes the first equal handler; nothing happens when there is none.
    void Remove(const Handler& handler) {
        for (auto& known : handlers) {
            if (known == handler) {
                known = Handler();
                break;
            }
        }
        if (!destroyedFlag) Compact();
    }
    template <class T, class Method>
    void Remove(T* object, Method method) {
        Remove(Handler(object, method));
    }
    void Clear() {
        for (auto& known : handlers)
            known = Handler();
        if (!destroyedFlag) handlers.clear();
    }
    bool IsEmpty() const {
        for (const auto& known : handlers) {
            if (known) return false;
        }
        return true;
    }

    void operator()(Args... args) {
        bool isDestroyed = false;
        bool* const outerCall = std::exchange(destroyedFlag, &isDestroyed);
        const std::size_t count = handlers.size();
        for (std::size_t i = 0; i < count; ++i) {
            try {
                const Handler handler = handlers[i];  // the list may grow under the call
                handler(args...);
            } catch (...) {
                LogCurrentException("an event handler");
            }
            if (!isDestroyed) continue;
            if (outerCall) *outerCall = true;
            return;
        }
        destroyedFlag = outerCall;
        if (!destroyedFlag) Compact();
    }

private:
    void Compact() {
        std::erase_if(handlers, [](const Handler& handler) { return !handler; });
    }

    std::vector<Handler> handlers;
    bool* destroyedFlag = nullptr;  // flag of the innermost running call, set by the destructor
};

}  // namespace engine
