#pragma once

#include <deque>
#include <memory>

#include "engine/scene/Component.h"

namespace Scheduler {

class Task {
public:
    virtual ~Task() = default;
    virtual engine::Routine Run() = 0;
};

/// Runs tasks in FIFO order with limited concurrency. One that throws is logged, and the next one runs. While
/// its object is inactive, tasks wait.
class TasksScheduler : public engine::Component {
    ENGINE_CLASS(TasksScheduler)
public:
    /// Adds a scheduler to that object.
    static TasksScheduler& Create(engine::SceneObject& object);

    void Schedule(std::shared_ptr<Task> task);

    int maxParallelTasks = 1;

protected:
    void OnEnable() override;

private:
    void CheckForStart();
    engine::Routine RunTasks();

    std::deque<std::shared_ptr<Task>> queue;
    int activeTasks = 0;
};

}  // namespace Scheduler
