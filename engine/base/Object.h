// Things that may end while others still know them, and the handles that know them safely.
#pragma once

#include <atomic>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <type_traits>

namespace engine {

/// Raised by game and engine code alike; it ends only the hook, handler, routine or task that raised it.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Raised by a call through a handle whose object has gone.
class GoneError : public Error {
public:
    GoneError();
};

class ClassInfo;

/// Names an Object for good: the number of its slot and which of the slot's objects it is.
struct ObjectId {
    std::uint32_t slot = 0, generation = 0;  // generation 0 names nothing
    friend bool operator==(ObjectId, ObjectId) = default;
};

/// The base of everything that handles reach. Objects live and die on the main thread.
class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    ObjectId Id() const { return id; }
    /// Its class with members by name (see Members.h).
    virtual const ClassInfo& GetClass() const;
    static const ClassInfo& Class();
    /// What logs and written references call it: "/Tank/Turret:Gun"; at least its class.
    virtual std::string Label() const;
    /// Whether that object still exists. Any thread may ask.
    static bool Exists(ObjectId id) {
        return id.generation != 0 && Generation(id.slot).load(std::memory_order_relaxed) == id.generation;
    }

protected:
    /// From now on every handle to this object reads as none.
    void Forget();

private:
    // Which object each slot holds now. It never moves, and only what is used takes memory: so it holds plain numbers,
    // since an array of so many atomic ones would be filled while the program starts.
    static constexpr std::uint32_t kMaxObjects = 1 << 22;
    static std::uint32_t generations[kMaxObjects];
    static std::atomic_ref<std::uint32_t> Generation(std::uint32_t slot) {
        return std::atomic_ref(generations[slot]);
    }

    ObjectId id;
};

/// A checked reference to an Object, or to an interface that an Object implements. It owns nothing, reads
/// as none once the object has gone, and a call through it then raises a GoneError instead of doing harm.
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
    requires std::is_convertible_v<U*, T*> Handle(const Handle<U>& other)
        : Handle(static_cast<T*>(other.Get())) {}

    /// The object, or null when it has gone or was never set.
    T* Get() const { return Object::Exists(id) ? object : nullptr; }
    explicit operator bool() const { return Object::Exists(id); }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!Object::Exists(id)) throw GoneError();
        return *object;
    }
    /// Whether it was never set, which is not the same as "the object has gone".
    bool IsUnset() const { return id == ObjectId{}; }
    ObjectId Id() const { return id; }

    /// Two handles to objects that have gone are both none, hence equal.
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
