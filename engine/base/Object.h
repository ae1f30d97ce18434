// Objects that may be destroyed while others still refer to them, and the weak handles that refer to them
// safely.
#pragma once

#include <atomic>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <type_traits>

namespace engine {

/// Thrown by game and engine code alike; it aborts only the hook, handler, routine or task that threw it.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Thrown when a handle to a destroyed object is dereferenced.
class DanglingHandleError : public Error {
public:
    DanglingHandleError();
};

class ClassInfo;

/// A generational index: identifies an Object uniquely by its slot and the slot's generation.
struct ObjectId {
    std::uint32_t slot = 0, generation = 0;  // generation 0 is the null id
    friend bool operator==(ObjectId, ObjectId) = default;
};

/// The base of everything that handles can refer to. Objects are created and destroyed on the main thread.
class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    ObjectId Id() const { return id; }
    /// Its reflected class (see Members.h).
    virtual const ClassInfo& GetClass() const;
    static const ClassInfo& Class();
    /// Its name in logs and serialized references: "/Tank/Turret:Gun"; by default its class name.
    virtual std::string Label() const;
    /// Whether that object still exists. Thread-safe.
    static bool Exists(ObjectId id) {
        return id.generation != 0 && Generation(id.slot).load(std::memory_order_relaxed) == id.generation;
    }

protected:
    /// Invalidates all handles to this object.
    void InvalidateHandles();

private:
    // The current generation of each slot. The array never moves, and only touched pages take memory. It
    // holds plain integers because an array of atomics would be initialized, and so committed, at start-up.
    static constexpr std::uint32_t kMaxObjects = 1 << 22;
    static std::uint32_t generations[kMaxObjects];
    static std::atomic_ref<std::uint32_t> Generation(std::uint32_t slot) {
        return std::atomic_ref(generations[slot]);
    }

    ObjectId id;
};

/// A weak reference to an Object, or to an interface that an Object implements. It reads as null once the
/// object is destroyed, and dereferencing it then throws a DanglingHandleError.
template <class T>
class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* object) : object(object) {
        if (object) id = IdOf(object);
    }
    Handle(T& object) : Handle(&object) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Handle(const Handle<U>& other) : Handle(static_cast<T*>(other.Get())) {}

    /// The object, or null when it was destroyed or never set.
    T* Get() const { return Object::Exists(id) ? object : nullptr; }
    explicit operator bool() const { return Object::Exists(id); }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!Object::Exists(id)) throw DanglingHandleError();
        return *object;
    }
    /// Whether it was never set, as opposed to referring to a destroyed object.
    bool IsUnset() const { return id == ObjectId{}; }
    ObjectId Id() const { return id; }

    /// Handles to destroyed objects are null, hence equal.
    friend bool operator==(const Handle& a, const Handle& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Handle& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Handle& a, std::nullptr_t) { return !a; }

private:
    static ObjectId IdOf(T* object) {
        if constexpr (std::is_base_of_v<Object, T>)
            return object->Id();
        else
            return dynamic_cast<const Object&>(*object).Id();
    }

    T* object = nullptr;
    ObjectId id;
};

}  // namespace engine
