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
class TaskState {
public:
    explicit TaskState(const char* function) : function(function) {}
    TaskState(const TaskState&) = delete;
    ~TaskState();

    bool IsDone() const { return done; }
    /// Only the first completion counts.
    void Finish();
    void Fail(std::exception_ptr reason);
    /// Fails the task for its current and future waiters, without logging.
    void Abandon();
    /// Rethrows the exception; throws when the task has not ended yet.
    void Rethrow();
    void Await(PromiseBase& waiting);

private:
    const char* function;
    bool done = false, observed = false;
    std::exception_ptr failure;
    std::vector<Handle<Strand>> waiting;
};

template <class T>
struct TaskStateOf : TaskState {
    using TaskState::TaskState;
    std::optional<T> result;
};
template <>
struct TaskStateOf<void> : TaskState {
    using TaskState::TaskState;
};

/// Copies share one state. Dropping them all does not end the task.
template <class T = void>
class Task {
public:
    struct promise_type;

    /// An empty task; awaiting it throws.
    Task() = default;
    explicit operator bool() const { return taskState != nullptr; }
    /// Whether it has completed or failed.
    bool IsDone() const { return Get().IsDone(); }
    /// The result of a finished task; rethrows its exception. Move-only results are moved out.
    T Result() const {
        Get().Rethrow();
        if constexpr (std::is_void_v<T>)
            return;
        else if constexpr (std::is_copy_constructible_v<T>)
            return taskState->result.value();
        else
            return std::move(taskState->result.value());
    }

    /// `co_await task` waits until it has ended and gives its Result.
    bool await_ready() const { return IsDone(); }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> waiting) const {
        taskState->Await(waiting.promise());
    }
    T await_resume() const { return Result(); }

private:
    template <class>
    friend class TaskSource;
    explicit Task(std::shared_ptr<TaskStateOf<T>> taskState) : taskState(std::move(taskState)) {}
    TaskStateOf<T>& Get() const {
        if (!taskState) throw Error("there is no task");
        return *taskState;
    }
    std::shared_ptr<TaskStateOf<T>> taskState;
};

/// Completes a task manually, to adapt callback-based APIs. Main thread only; the task fails when the last
/// copy is destroyed without completing it.
template <class T = void>
class TaskSource {
public:
    explicit TaskSource(std::source_location where = std::source_location::current())
        : state(std::make_shared<SharedState>(where.function_name())) {}

    Task<T> GetTask() const { return Task<T>(state->taskState); }
    /// `source.Finish(result)`, or without one for Task<void>. Only the first completion counts.
    template <class... Result>
    void Finish(Result&&... result) const {
        if (state->taskState->IsDone()) return;
        if constexpr (!std::is_void_v<T>) state->taskState->result.emplace(std::forward<Result>(result)...);
        state->taskState->Finish();
    }
    void Fail(std::exception_ptr reason) const { state->taskState->Fail(std::move(reason)); }
    void Fail(const std::string& reason) const { Fail(std::make_exception_ptr(Error(reason))); }

private:
    struct SharedState {
        explicit SharedState(const char* function) : taskState(std::make_shared<TaskStateOf<T>>(function)) {}
        ~SharedState() { taskState->Abandon(); }
        std::shared_ptr<TaskStateOf<T>> taskState;
    };
    std::shared_ptr<SharedState> state;
};

/// The promise type's base.
template <class T>
struct TaskPromise : PromiseBase {
    template <class Result>
    void return_value(Result&& result) {
        taskState->result.emplace(std::forward<Result>(result));
        taskState->Finish();
    }
    std::shared_ptr<TaskStateOf<T>> taskState;
};
template <>
struct TaskPromise<void> : PromiseBase {
    void return_void() const { taskState->Finish(); }
    std::shared_ptr<TaskStateOf<void>> taskState;
};
template <class T>
struct Task<T>::promise_type : TaskPromise<T> {
    Task get_return_object(std::source_location where = std::source_location::current()) {
        this->CheckWorld();
        this->self = std::coroutine_handle<promise_type>::from_promise(*this);
        this->function = where.function_name();
        this->taskState = std::make_shared<TaskStateOf<T>>(this->function);
        return Task(this->taskState);
    }
    struct Begin {
        bool await_ready() const { return false; }
        void await_suspend(std::coroutine_handle<promise_type> task) const { task.promise().Start(); }
        void await_resume() const {}
    };
    Begin initial_suspend() const { return {}; }
    void unhandled_exception() { this->taskState->Fail(std::current_exception()); }
};

}  // namespace engine
