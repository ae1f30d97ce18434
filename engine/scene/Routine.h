// Coroutines. They run on the main thread, and the frame loop resumes them when their wait is over.
//
//     Routine Loading::ShowAdvice() {
//         co_await Seconds(0.3f);
//         co_await Until([&] { return ready; });
//         for (auto& row : rows) { Add(row); co_await NextFrame(); }
//         co_await FadeOut();  // another routine, as a part of this one
//     }
//
// Choose by lifetime, that is, by what ends it:
//     a component's routine         its component, or its object switched off (Component::StartRoutine)
//     an app-wide routine           the same of a component that is kept across scenes and never switched off
//     a task                        nothing; it gives a result or a failure (Task.h)
//     a delayed or repeating call   its component, not its object switched off (Component::CallLater)
//     a one-shot timer              nothing but Cancel (Timer.h)
#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <source_location>
#include <string>
#include <string_view>
#include <utility>

#include "engine/base/Object.h"

namespace engine {

class RoutineAwaiter;
class PromiseBase;
class Strand;

/// Extracts "Loading::ShowAdvice" from the compiler's function signature.
std::string FunctionName(std::string_view declaration);

/// What a routine or task waits for, beside other routines and tasks. Each wait lasts at least until the next
/// frame, physics step or end of a frame.
class Wait {
public:
    enum class Kind { Frame, EndOfFrame, PhysicsStep, GameTime, RealTime };

    explicit Wait(Kind kind, float seconds = 0) : kind(kind), seconds(seconds) {}

    bool await_ready() const { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> waiting) const {
        Begin(waiting.promise());
    }
    void await_resume() const {}

protected:
    void Begin(PromiseBase& waiting) const;

private:
    Kind kind;
    float seconds;
};

struct NextFrame : Wait {
    NextFrame() : Wait(Kind::Frame) {}
};
struct EndOfFrame : Wait {  // after drawing
    EndOfFrame() : Wait(Kind::EndOfFrame) {}
};
struct NextPhysicsStep : Wait {  // after the bodies have moved and contacts were reported
    NextPhysicsStep() : Wait(Kind::PhysicsStep) {}
};
struct Seconds : Wait {  // of game time
    explicit Seconds(float seconds) : Wait(Kind::GameTime, seconds) {}
};
struct RealSeconds : Wait {  // also while game time is paused
    explicit RealSeconds(float seconds) : Wait(Kind::RealTime, seconds) {}
};

/// Waits until the condition holds. It is polled once a frame, starting with the next.
class Until : public Wait {
public:
    explicit Until(std::function<bool()> predicate) : Wait(Kind::Frame), predicate(std::move(predicate)) {}

    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> waiting) {
        Begin(waiting.promise());
    }
    void await_resume() const {
        if (failure) std::rethrow_exception(failure);
    }

private:
    friend class Strand;
    void Begin(PromiseBase& waiting);
    bool IsOver();

    std::function<bool()> predicate;
    std::exception_ptr failure;
};

/// The common base of the promise types of routines and tasks. Internal to the frame loop.
class PromiseBase {
public:
    PromiseBase(const PromiseBase&) = delete;

    struct End {
        bool await_ready() const noexcept { return false; }
        template <class Promise>
        void await_suspend(std::coroutine_handle<Promise> ended) const noexcept {
            ended.promise().Return();
        }
        void await_resume() const noexcept {}
    };
    End final_suspend() const noexcept { return {}; }
    void unhandled_exception() { failure = std::current_exception(); }

protected:
    PromiseBase() = default;
    ~PromiseBase() = default;
    /// Throws when there is no frame loop to resume the coroutine.
    static void CheckWorld();
    /// Starts it without an owner, as a task.
    void Start();

    std::coroutine_handle<> self;
    const char* function = "";  // as the compiler writes it

private:
    friend class Routine;
    friend class Strand;
    /// Resumes the caller.
    void Return() noexcept;

    Strand* strand = nullptr;       // what runs it now
    PromiseBase* caller = nullptr;  // the coroutine that awaits it
    bool stepwise = false;          // the caller decides before each step whether it goes on
    std::exception_ptr failure;
};

/// A lazily started coroutine. It runs once: when a component starts it, or when another routine or task
/// awaits it. Exceptions propagate to the awaiting coroutine.
class [[nodiscard]] Routine {
public:
    struct promise_type : PromiseBase {
        Routine get_return_object(std::source_location where = std::source_location::current()) {
            self = std::coroutine_handle<promise_type>::from_promise(*this);
            function = where.function_name();
            return Routine(this);
        }
        std::suspend_always initial_suspend() const { return {}; }
        void return_void() const {}
    };

    /// An empty routine; starting it throws.
    Routine() = default;
    Routine(Routine&& other) noexcept : promise(std::exchange(other.promise, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(promise, other.promise);
        return *this;
    }
    ~Routine() {
        if (promise) promise->self.destroy();
    }
    explicit operator bool() const { return promise != nullptr; }
    /// The coroutine's function name: "Loading::ShowAdvice".
    std::string Name() const;

    /// `while (co_await routine.Step()) ...` runs it up to its next wait and returns when that is over, so
    /// the driver can decide between steps whether to continue. False when it has ended.
    class StepAwaiter {
    public:
        bool await_ready() const { return routine.HasEnded(); }
        template <class Promise>
        void await_suspend(std::coroutine_handle<Promise> driver) const {
            routine.Enter(driver.promise(), true);
        }
        bool await_resume() const { return !routine.Leave(); }

    private:
        friend class Routine;
        explicit StepAwaiter(Routine& routine) : routine(routine) {}
        Routine& routine;
    };
    StepAwaiter Step() { return StepAwaiter(*this); }

    /// `co_await Other()` runs the other routine as a part of this one.
    RoutineAwaiter operator co_await() &&;

private:
    friend class RoutineAwaiter;
    friend class Strand;
    explicit Routine(PromiseBase* promise) : promise(promise) {}
    bool HasEnded() const { return !promise || promise->self.done(); }
    void Enter(PromiseBase& caller, bool stepwise);
    /// Whether it has ended; rethrows its exception.
    bool Leave();

    PromiseBase* promise = nullptr;  // owned
};

class RoutineAwaiter {
public:
    explicit RoutineAwaiter(Routine routine) : routine(std::move(routine)) {}
    bool await_ready() const { return routine.HasEnded(); }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> caller) {
        routine.Enter(caller.promise(), false);
    }
    void await_resume() { routine.Leave(); }

private:
    Routine routine;
};
inline RoutineAwaiter Routine::operator co_await() && {
    return RoutineAwaiter(std::move(*this));
}

/// A routine that was started. `co_await handle` waits until it has ended, in whatever way.
class RoutineHandle {
public:
    RoutineHandle() = default;
    bool IsRunning() const { return bool(strand); }
    /// Cancels it at its current wait, or at the next one when it stops itself. Does nothing when it has
    /// already ended.
    void Stop() const;

    bool await_ready() const { return !IsRunning(); }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> waiting) const {
        Await(waiting.promise());
    }
    void await_resume() const {}

    friend bool operator==(const RoutineHandle&, const RoutineHandle&) = default;

private:
    friend class Component;
    explicit RoutineHandle(Strand& strand);
    void Await(PromiseBase& waiting) const;

    Handle<Strand> strand;
};

}  // namespace engine
