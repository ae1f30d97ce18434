#include "Stage.h"
#include "engine/base/tests/Allocations.h"

namespace engine {
namespace {

TEST_F(Stage, ASteadyFrameTakesNoMemory) {
    graphics.SetQualityLevel(3);
    FillScene();
    for (int i = 0; i < 80; ++i)
        world.Step(0.02);
    const long before = allocations;
    for (int i = 0; i < 10; ++i)
        world.Step(0.02);
    EXPECT_EQ(allocations - before, 0);
}

}  // namespace
}  // namespace engine
