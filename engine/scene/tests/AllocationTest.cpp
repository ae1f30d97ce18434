// A frame in which nothing is due takes no memory.
#include <gtest/gtest.h>

#include "engine/base/tests/Allocations.h"
#include "engine/scene/Task.h"
#include "engine/scene/Timer.h"
#include "engine/scene/World.h"

namespace engine {

// Gives the loop work of several kinds: three hooks that move the object, a routine that resumes
// in each frame, a long sleep and a condition that is never met.
class Walker : public Component {
    ENGINE_CLASS(Walker)
public:
    void OnPhysicsStep() override { Walk(); }
    void OnFrame() override { Walk(); }
    void OnLateFrame() override { Walk(); }
    void Walk() { GetObject().SetPosition(GetObject().Position() + GetObject().Forward()); }

    Routine Patrol() {
        for (;;) {
            Walk();
            co_await NextFrame();
        }
    }
    Routine Wait() { co_await Seconds(1000); }
    Task<> Watch() {
        co_await Until([] { return false; });
    }
};

namespace {

TEST(FrameMemory, ASteadyFrameDoesNotAllocate) {
    World world;
    for (int i = 0; i < 20; ++i) {
        auto& walker = SceneObject::Create("walker").Add<Walker>();
        walker.StartRoutine(walker.Patrol());
        walker.StartRoutine(walker.Wait());
        walker.Watch();
        walker.CallEvery({&walker, &Walker::Walk}, 0, 0.05f);
        Timer::Start(1000, [] {});
    }
    // Ten warm-up frames let start hooks and first-time allocations pass before the count is
    // taken.
    for (int i = 0; i < 10; ++i)
        world.Step(0.016);
    const long before = allocations;
    // Proves that the counter counts at all, since the setup must have allocated.
    EXPECT_GT(before, 100);
    // 1.6 s of game time: the 0.05 s calls recur, while the 1000 s waits stay pending.
    for (int i = 0; i < 100; ++i)
        world.Step(0.016);
    EXPECT_EQ(allocations, before);
}

}  // namespace
}  // namespace engine

ENGINE_MEMBERS(engine::Walker, engine::Component) {}
