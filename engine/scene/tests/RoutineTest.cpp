#include <gmock/gmock.h>

#include "Probe.h"
#include "engine/scene/Routine.h"
#include "engine/scene/Task.h"
#include "engine/scene/Timer.h"
#include "engine/scene/Workers.h"

namespace engine {
namespace {

using testing::ElementsAre;

struct Routines : testing::Test {
    World world;
    Component& host = Probe::Make("host");
    std::vector<int> steps;

    ~Routines() override { Probe::Take(); }

    Routine Count(int from) {
        steps.push_back(from);
        co_await NextFrame();
        steps.push_back(from + 1);
        co_await Seconds(0.25f);
        steps.push_back(from + 2);
    }
    Routine CountTwice() {
        co_await Count(10);
        co_await Count(20);
    }
    Task<int> Add(int a, int b) {
        co_await NextFrame();
        co_return a + b;
    }
    Task<> AddUp(int& sum) {
        sum = co_await Add(1, 2);
        sum += co_await RunOnWorker([] { return 10; });
    }
};

TEST_F(Routines, RunAtOnceUpToTheFirstWaitAndThenFrameByFrame) {
    const RoutineHandle running = host.StartRoutine(CountTwice());
    EXPECT_THAT(steps, ElementsAre(10));
    world.Step(0.1);
    EXPECT_THAT(steps, ElementsAre(10, 11));
    world.Step(0.1);
    world.Step(0.1);
    EXPECT_THAT(steps, ElementsAre(10, 11));
    world.Step(0.1);
    EXPECT_THAT(steps, ElementsAre(10, 11, 12, 20));
    EXPECT_TRUE(running.IsRunning());
    running.Stop();
    EXPECT_FALSE(running.IsRunning());
    world.Step(0.1);
    EXPECT_THAT(steps, ElementsAre(10, 11, 12, 20));
}

TEST_F(Routines, TasksGiveResults) {
    int sum = 0;
    Task<> task = AddUp(sum);
    world.Step(0.1);
    EXPECT_EQ(sum, 3);
    FinishWork();
    world.Step(0.1);
    EXPECT_EQ(sum, 13);
    EXPECT_TRUE(task.IsDone());
}

}  // namespace
}  // namespace engine
