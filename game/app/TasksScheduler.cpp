#include "game/app/TasksScheduler.h"

#include "engine/scene/SceneObject.h"

ENGINE_MEMBERS(Scheduler::TasksScheduler, engine::Component) {
    members.Field("maxParallelTasks", &TasksScheduler::maxParallelTasks);
}

namespace Scheduler {

TasksScheduler& TasksScheduler::Create(engine::SceneObject& object) {
    return object.Add<TasksScheduler>();
}

void TasksScheduler::Schedule(std::shared_ptr<Task> task) {
    queue.push_back(std::move(task));
    CheckForStart();
}

void TasksScheduler::CheckForStart() {
    if (queue.empty() || activeTasks >= maxParallelTasks) return;
    std::shared_ptr<Task> task = std::move(queue.front());
    queue.pop_front();
    StartRoutine(RunTask(std::move(task)));
}

engine::Routine TasksScheduler::RunTask(std::shared_ptr<Task> task) {
    {
        // Also when the object is switched off in the middle.
        const struct Active {
            explicit Active(int& count) : count(count) { ++count; }
            ~Active() { --count; }
            int& count;
        } active(activeTasks);
        try {
            co_await task->Run();
        } catch (...) {
            engine::LogCurrentException("a scheduled task");
        }
    }
    CheckForStart();
}

}  // namespace Scheduler
