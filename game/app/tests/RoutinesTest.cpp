/*
 * Runs coroutines in a stepped world and compares the order in which their parts were logged. It
 * covers sequences played through a static helper, controllers that pause or stop one routine, and
 * a scheduler with a limit on parallel tasks. Pass returns the log and empties it, so each
 * expectation sees just what was added since the last time.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/scene/tests/Probe.h"
#include "game/app/RoutineController.h"
#include "game/app/RoutineHelper.h"
#include "game/app/TasksScheduler.h"

using engine::Routine;
using engine::RoutineHandle;
using engine::SceneObject;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class RoutinesTest : public testing::Test {
protected:
    /// Two steps, a second apart.
    Routine Work(std::string name) {
        // The name is a by-value parameter because it is needed again after the wait, when the
        // caller's string may be gone.
        log.push_back(name + "1");
        co_await engine::Seconds(1);
        log.push_back(name + "2");
    }
    Routine Fail() {
        co_await engine::NextFrame();
        throw engine::Error("broken");
    }
    std::vector<std::string> Pass(double seconds) {
        // Ten additions of 0.1 stay just below 1, so Pass(1) makes eleven steps.
        for (double passed = 0; passed < seconds; passed += 0.1)
            world.Step(0.1);
        return std::exchange(log, {});
    }

    engine::World world;
    std::vector<std::string> log;
};

TEST_F(RoutinesTest, HelperRunsSequences) {
    EXPECT_FALSE(RoutineHelper::Play(Work("x")).IsRunning());  // there is no host yet
    RoutineHelper& host = SceneObject::Create("Host").Add<RoutineHelper>();
    SceneObject& second = SceneObject::Create("Second");
    second.Add<RoutineHelper>();
    // The refused routine must not start later, now that there are hosts.
    world.Step(0.1);
    EXPECT_THAT(std::exchange(log, {}), IsEmpty());

    const auto start = [&] {
        std::vector<Routine> parts;
        for (const char* name : {"a", "b", "c"})
            parts.push_back(Work(name));
        return RoutineHelper::PlaySequence(std::move(parts));
    };
    start();
    EXPECT_THAT(Pass(4), ElementsAre("a1", "a2", "b1", "b2", "c1", "c2"));

    const RoutineHandle sequence = start();
    // By now a has ended and b is in its wait. Stopping the sequence keeps c from starting but
    // lets b finish.
    Pass(1.5);
    RoutineHelper::Stop(sequence);
    EXPECT_THAT(Pass(4), ElementsAre("b2"));  // the present one goes on by itself

    start();
    // Unlike Stop, this also ends the part that is running, so a2 never comes.
    RoutineHelper::StopAll();
    EXPECT_THAT(Pass(4), ElementsAre("a1"));
    host.Destroy();
}

TEST_F(RoutinesTest, ControllerPausesBetweenSteps) {
    RoutineHelper& host = SceneObject::Create("Host").Add<RoutineHelper>();
    std::shared_ptr<RoutineController> controller;
    StartRoutineEx(host, Work("a"), controller);
    EXPECT_EQ(controller->State(), RoutineState::Running);
    controller->Pause();
    EXPECT_THAT(Pass(3), ElementsAre("a1"));
    controller->Resume();
    // The one-second wait ran out during the pause, so a2 follows almost at once.
    EXPECT_THAT(Pass(0.2), ElementsAre("a2"));
    EXPECT_EQ(controller->State(), RoutineState::Finished);

    const RoutineHandle stopped = StartRoutineEx(host, Work("b"), controller);
    // Takes effect when the routine would next continue: it stays in its wait, then ends without
    // b2.
    controller->Stop();
    EXPECT_THAT(Pass(0.5), ElementsAre("b1"));
    EXPECT_TRUE(stopped.IsRunning());  // until its wait is over
    EXPECT_THAT(Pass(1), IsEmpty());
    EXPECT_FALSE(stopped.IsRunning());

    engine::LogRecorder errors;
    StartRoutineEx(host, Fail(), controller);
    Pass(0.5);
    EXPECT_EQ(controller->State(), RoutineState::Finished);
    // Starting a finished controller again is the second error; the first is the exception from
    // Fail.
    host.StartRoutine(controller->Start());
    EXPECT_EQ(errors.Lines().size(), 2);
    EXPECT_THROW(StartRoutineEx(host, {}, controller), engine::Error);
}

// Holds a function that makes the routine, so the coroutine isn't created before the scheduler
// calls Run.
struct Job : Scheduler::Task {
    explicit Job(std::function<Routine()> work) : work(std::move(work)) {}
    Routine Run() override { return work(); }
    std::function<Routine()> work;
};

TEST_F(RoutinesTest, TheSchedulerRunsTasksOneAfterAnother) {
    auto& scheduler = Scheduler::TasksScheduler::Create(SceneObject::Create("Scheduler"));
    scheduler.Schedule(std::make_shared<Job>([&] { return Work("a"); }));
    scheduler.Schedule(std::make_shared<Job>([&] { return Fail(); }));
    scheduler.Schedule(std::make_shared<Job>([&] { return Work("b"); }));
    EXPECT_THAT(Pass(0.5), ElementsAre("a1"));
    // One task runs at a time by default, and the failing one doesn't hold up the next.
    EXPECT_THAT(Pass(3), ElementsAre("a2", "b1", "b2"));

    scheduler.maxParallelTasks = 2;
    scheduler.Schedule(std::make_shared<Job>([&] { return Work("c"); }));
    scheduler.Schedule(std::make_shared<Job>([&] { return Work("d"); }));
    EXPECT_THAT(Pass(2), ElementsAre("c1", "d1", "c2", "d2"));

    scheduler.maxParallelTasks = 1;
    scheduler.Schedule(std::make_shared<Job>([&] { return Work("e"); }));
    scheduler.Schedule(std::make_shared<Job>([&] { return Work("f"); }));
    // Task e has logged e1 and is lost with its second half. The waiting f stays queued, as does
    // g, which is added while the object is inactive.
    scheduler.GetObject().SetActive(false);  // ends the first in the middle
    scheduler.Schedule(std::make_shared<Job>([&] { return Work("g"); }));
    EXPECT_THAT(Pass(1), ElementsAre("e1"));
    scheduler.GetObject().SetActive(true);
    EXPECT_THAT(Pass(3), ElementsAre("f1", "f2", "g1", "g2"));
}

}  // namespace
