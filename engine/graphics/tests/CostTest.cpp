/*
 * Steps a filled scene until first-time allocations are over, then expects ten more steps to leave
 * the allocation count unchanged.
 */
#include "engine/base/tests/Allocations.h"
#include "engine/graphics/tests/GraphicsTest.h"

namespace engine {
namespace {

TEST_F(GraphicsTest, ASteadyFrameDoesNotAllocate) {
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
