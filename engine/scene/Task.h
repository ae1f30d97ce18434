// Work that takes a while, belongs to nobody, and gives a result or a failure:
//
//     Task<std::shared_ptr<Picture>> LoadPicture(std::string name) {
//         auto bundle = co_await LoadBundle("pictures");
//         co_return bundle->Get<Picture>(name);
//     }
//
// It runs at once up to its first wait, always on the main thread, and goes on whatever becomes of the
// objects that it serves. So it takes them as handles, and looks at these after every wait. It takes all else
// by value: what a parameter refers to, and what a lambda has captured, may be gone after the first wait.
#pragma once

#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

#include "engine/scene/Routine.h"

namespace engine {

/// What a task gives, and who waits for it. A failure that nobody has waited for is logged.
class Outcome {
public:
    explicit Outcome(const char* function) : function(function) {}
    Outcome(const Outcome&) = delete;
    ~Outcome();

    bool IsDone() const { return done; }
    /// Only the first end counts.
    void Finish();
    void Fail(std::exception_ptr reason);
    /// Fails, but only for those who wait, now or later: it is no news for the log.
    void Abandon();
    /// Raises the failure, and an Error when it has not ended yet.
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

    /// None; to wait for it is an Error.
    Task() = default;
    explicit operator bool() const { return outcome != nullptr; }
    /// Whether it has ended, well or not.
    bool IsDone() const { return Get().IsDone(); }
    /// What it gave, once it has ended; its failure is raised. What can't be copied is handed over.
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

/// Ends a task by hand, for answers that come by a call. All on the main thread; when the last copy goes
/// without an answer, the task fails.
template <class T = void>
class TaskSource {
public:
    explicit TaskSource(std::source_location where = std::source_location::current())
        : state(std::make_shared<SharedState>(where.function_name())) {}

    Task<T> GetTask() const { return Task<T>(state->outcome); }
    /// `source.Finish(result)`, or without one for Task<void>. Only the first end counts.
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

/// (The coroutine of a task.)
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
