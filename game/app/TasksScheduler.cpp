/*
 * Runs queued tasks through worker routines: CheckForStart starts one RunTasks routine at a time,
 * and each takes tasks from the shared queue until it is empty. The count in activeTasks covers
 * the running workers and keeps them within maxParallelTasks.
 */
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

void TasksScheduler::OnEnable() {
    // One call starts at most one worker, hence the loop.
    for (int i = 0; i < maxParallelTasks; ++i)
        CheckForStart();
}

void TasksScheduler::CheckForStart() {
    // Tasks added while the object is inactive wait until it is activated.
    if (GetObject().IsActiveInTree() && !queue.empty() && activeTasks < maxParallelTasks)
        StartRoutine(RunTasks());
}

engine::Routine TasksScheduler::RunTasks() {
    // Also runs when the object is deactivated during a task.
    const struct Active {
        explicit Active(int& count) : count(count) { ++count; }
        ~Active() { --count; }
        int& count;
    } active(activeTasks);
    // The count includes this worker, hence <=. If the limit drops from 3 to 2, the first of three
    // workers to finish its task ends.
    while (!queue.empty() && activeTasks <= maxParallelTasks) {
        const std::shared_ptr<Task> task = std::move(queue.front());
        queue.pop_front();
        try {
            co_await task->Run();
        } catch (...) {
            engine::LogCurrentException("a scheduled task");
        }
    }
}

}  // namespace Scheduler
