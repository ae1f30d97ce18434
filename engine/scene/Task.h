// Asynchronous work that has no owner and yields a result or an exception:
//
//     Task<std::shared_ptr<Picture>> LoadPicture(std::string name) {
//         auto bundle = co_await LoadBundle("pictures");
//         co_return bundle->Get<Picture>(name);
//     }
//
// A task starts eagerly, always runs on the main thread, and outlives the objects it serves. So it takes
// objects as handles and checks them after every wait, and takes everything else by value: references and
// lambda captures may dangle after the first wait.
#pragma once

#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

#include "engine/scene/Routine.h"

namespace engine {

/// The shared state of a task: its result and its waiters. An exception that nobody awaited is logged.
class Outcome {
public:
    explicit Outcome(const char* function) : function(function) {}
    Outcome(const Outcome&) = delete;
    ~Outcome();

    bool IsDone() const { return done; }
    /// Only the first completion counts.
    void Finish();
    void Fail(std::exception_ptr reason);
    /// Fails the task for its current and future waiters, without logging.
    void Abandon();
    /// Rethrows the exception; throws throws when the task has not ended yet.
    void Check();
    void Await(Steps& waiting);

private:
    const char* function;
    bool done = false, heard = false;
    std::exception_ptr failure;
    std::vector<Handle<Strand>> waiting;
};

template <class T>
struct OutcomeOf : Outcome {
    using Outcome::Outcome;
    std::optional<T> result;
};
template <>
struct OutcomeOf<void> : Outcome {
    using Outcome::Outcome;
};

/// Copies share one outcome. Dropping them all does not end the task.
template <class T = void>
class Task {
public:
    struct promise_type;

    /// An empty task; awaiting it throws.
    Task() = default;
    explicit operator bool() const { return outcome != nullptr; }
    /// Whether it has completed or failed.
    bool IsDone() const { return Get().IsDone(); }
    /// The result of a finished task; rethrows its exception. Move-only results are moved out.
    T Result() const {
        Get().Check();
        if constexpr (std::is_void_v<T>)
            return;
        else if constexpr (std::is_copy_constructible_v<T>)
            return outcome->result.value();
        else
            return std::move(outcome->result.value());
    }

    /// `co_await task` waits until it has ended and gives its Result.
    bool await_ready() const { return IsDone(); }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> waiting) const {
        outcome->Await(waiting.promise());
    }
    T await_resume() const { return Result(); }

private:
    template <class>
    friend class TaskSource;
    explicit Task(std::shared_ptr<OutcomeOf<T>> outcome) : outcome(std::move(outcome)) {}
    OutcomeOf<T>& Get() const {
        if (!outcome) throw Error("there is no task");
        return *outcome;
    }
    std::shared_ptr<OutcomeOf<T>> outcome;
};

/// Completes a task manually, to adapt callback-based APIs. Main thread only; the task fails when the last
/// copy is destroyed without completing it.
template <class T = void>
class TaskSource {
public:
    explicit TaskSource(std::source_location where = std::source_location::current())
        : state(std::make_shared<SharedState>(where.function_name())) {}

    Task<T> GetTask() const { return Task<T>(state->outcome); }
    /// `source.Finish(result)`, or without one for Task<void>. Only the first completion counts.
    template <class... Result>
    void Finish(Result&&... result) const {
        if (state->outcome->IsDone()) return;
        if constexpr (!std::is_void_v<T>) state->outcome->result.emplace(std::forward<Result>(result)...);
        state->outcome->Finish();
    }
    void Fail(std::exception_ptr reason) const { state->outcome->Fail(std::move(reason)); }
    void Fail(const std::string& reason) const { Fail(std::make_exception_ptr(Error(reason))); }

private:
    struct SharedState {
        explicit SharedState(const char* function) : outcome(std::make_shared<OutcomeOf<T>>(function)) {}
        ~SharedState() { outcome->Abandon(); }
        std::shared_ptr<OutcomeOf<T>> outcome;
    };
    std::shared_ptr<SharedState> state;
};

/// The promise type's base.
template <class T>
struct TaskSteps : Steps {
    template <class Result>
    void return_value(Result&& result) {
        outcome->result.emplace(std::forward<Result>(result));
        outcome->Finish();
    }
    std::shared_ptr<OutcomeOf<T>> outcome;
};
template <>
struct TaskSteps<void> : Steps {
    void return_void() const { outcome->Finish(); }
    std::shared_ptr<OutcomeOf<void>> outcome;
};
template <class T>
struct Task<T>::promise_type : TaskSteps<T> {
    Task get_return_object(std::source_location where = std::source_location::current()) {
        this->CheckWorld();
        this->self = std::coroutine_handle<promise_type>::from_promise(*this);
        this->function = where.function_name();
        this->outcome = std::make_shared<OutcomeOf<T>>(this->function);
        return Task(this->outcome);
    }
    struct Begin {
        bool await_ready() const { return false; }
        void await_suspend(std::coroutine_handle<promise_type> task) const { task.promise().Start(); }
        void await_resume() const {}
    };
    Begin initial_suspend() const { return {}; }
    void unhandled_exception() { this->outcome->Fail(std::current_exception()); }
};

}  // namespace engine
