/*
 * Checks that a ScreenSizeObserver, which looks at the screen at intervals, makes
 * UITransformScaler elements take the width divided by the height as their scale.
 */
#include <gtest/gtest.h>

#include "engine/interface/InterfaceLoop.h"
#include "engine/scene/World.h"
#include "game/ui/widgets/ScreenSizeObserver.h"
#include "game/ui/widgets/UIScaler.h"

using namespace engine;

TEST(Scaling, ElementsScaleWithTheAspectRatio) {
    World world;
    SceneObject& element = SceneObject::Create("Element");
    element.Add<UITransformScaler>();
    ScreenSizeObserver observer(0.5f);
    observer.Initialize();
    const auto scaleAfter = [&](float seconds) {
        for (float time = 0; time < seconds; time += 0.1f)
            world.Step(0.1);
        return element.LocalScale().x;
    };
    InterfaceLoop::SetScreenSize({1920, 1080});
    EXPECT_NEAR(scaleAfter(1), 1.7778f, 1e-4f);
    InterfaceLoop::SetScreenSize({1080, 1920});
    EXPECT_NEAR(scaleAfter(0.2f), 1.7778f, 1e-4f) << "the next look comes later";
    EXPECT_NEAR(scaleAfter(1), 0.5625f, 1e-4f);
    // 8000 / 1000 would be 8, but the scale ends at 5.
    InterfaceLoop::SetScreenSize({8000, 1000});
    EXPECT_EQ(scaleAfter(1), 5);
    // Once disposed of, the observer ignores the square screen, which would give 1.
    observer.Dispose();
    InterfaceLoop::SetScreenSize({1000, 1000});
    EXPECT_EQ(scaleAfter(1), 5);
}
