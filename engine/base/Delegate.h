// Handlers that can be compared, so that whoever added one can also remove it.
#pragma once

#include <cstring>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Object.h"

namespace engine {

template <class Signature>
class Delegate;

/// A call of one operation on one object, or of a plain function: `{this, &Shop::OnBought}`. Two are equal
/// when object and operation are. Once its object has gone, a call does nothing and returns a default value.
/// It never allocates.
template <class Result, class... Args>
class Delegate<Result(Args...)> {
public:
    Delegate() = default;

    template <class T, class Method>
    requires std::is_member_function_pointer_v<Method> Delegate(T* object, Method method)
        : object(object), invoke(&CallMethod<T, Method>) {
        static_assert(sizeof(Method) <= sizeof(operation));
        std::memcpy(operation, &method, sizeof(Method));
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
    template <class T, class Method>
    static Result CallMethod(const Delegate& self, Args... args) {
        Method method;
        std::memcpy(&method, self.operation, sizeof(Method));
        return (static_cast<T*>(self.object)->*method)(std::forward<Args>(args)...);
    }
    static Result CallFunction(const Delegate& self, Args... args) {
        Result (*function)(Args...);
        std::memcpy(&function, self.operation, sizeof(function));
        return function(std::forward<Args>(args)...);
    }

    void* object = nullptr;
    ObjectId owner;  // of an object that handles reach
    alignas(void*) unsigned char operation[2 * sizeof(void*)] = {};
    Result (*invoke)(const Delegate&, Args...) = nullptr;
};

/// Logs the exception that is being handled, with what was going on.
void LogCurrentException(const char* during);

/// A list of handlers, called in the order in which they were added. Handlers may add and remove handlers
/// while they run: one that is removed is not called any more, one that is added first hears the next call.
/// A handler that fails is logged, and the others still run.
template <class... Args>
class Event {
public:
    using Handler = Delegate<void(Args...)>;

    void Add(const Handler& handler) { handlers.push_back(handler); }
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
        if (running == 0) Tidy();
    }
    template <class T, class Method>
    void Remove(T* object, Method method) {
        Remove(Handler(object, method));
    }
    void Clear() {
        for (auto& known : handlers)
            known = Handler();
        if (running == 0) handlers.clear();
    }
    bool IsEmpty() const {
        for (const auto& known : handlers) {
            if (known) return false;
        }
        return true;
    }

    void operator()(Args... args) {
        ++running;
        const std::size_t count = handlers.size();
        for (std::size_t i = 0; i < count; ++i) {
            try {
                const Handler handler = handlers[i];  // the list may grow under the call
                handler(args...);
            } catch (...) {
                LogCurrentException("an event handler");
            }
        }
        if (--running == 0) Tidy();
    }

private:
    void Tidy() {
        std::erase_if(handlers, [](const Handler& handler) { return !handler; });
    }

    std::vector<Handler> handlers;
    int running = 0;
};

}  // namespace engine
