/*
 * Changes the scene a thousand times and checks that the graphics statistics end where they began.
 */
#include "engine/graphics/tests/GraphicsTest.h"

namespace engine {
namespace {

TEST_F(GraphicsTest, UnloadedScenesLeakNoGpuMemory) {
    const auto change = [&] {
        world.ChangeScene("next", [](Scene&) { FillScene(); });
        world.Step(0.02);
    };
    // A few changes first, so that the baseline is taken from a settled state.
    for (int i = 0; i < 3; ++i)
        change();
    // A copy, so that later frames cannot alter the baseline.
    const Graphics::Statistics before = graphics.LastFrame();
    EXPECT_GT(before.meshBytes, 0u);
    for (int i = 0; i < 1000; ++i)
        change();
    const Graphics::Statistics& after = graphics.LastFrame();
    EXPECT_EQ(after.textures, before.textures);
    EXPECT_EQ(after.meshes, before.meshes);
    EXPECT_EQ(after.textureBytes, before.textureBytes);
    EXPECT_EQ(after.meshBytes, before.meshBytes);
    EXPECT_EQ(after.renderers, before.renderers);
}

}  // namespace
}  // namespace engine
