// The scenes of content/gallery.bundle match their golden images. After an intended change:
//     UPDATE_PICTURES=1 build/bin/engine_interface_tests --gtest_filter='*/Pictures*'
#include <gtest/gtest.h>
#include <iterator>

#include "engine/base/Random.h"
#include "engine/content/Content.h"
#include "engine/content/Template.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/tests/GoldenImage.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/Task.h"
#include "engine/scene/Workers.h"
#include "engine/scene/World.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

// Loads a scene from the bundle and places its tree in the world. The name is taken by value so
// that the coroutine has its own copy across its waits; "content" and "done" are references, so
// the caller must keep both alive until "done" is set.
Task<> Show(Content& content, std::string scene, bool& done) {
    const std::shared_ptr<Bundle> bundle = co_await content.OpenFile(ContentFolder() + "/Android/gallery");
    NewTree tree = co_await bundle->LoadScene(scene);
    World::Current().ChangeScene(scene, [&](Scene& made) { tree.Place(made); });
    done = true;
}

Image Draw(const std::string& scene) {
    // A scene that draws on the shared random numbers gets the same ones in each run.
    Random::Shared().Seed(1);
    World world;
    Graphics graphics({.offscreen = true, .width = 1280, .height = 720});
    Content content;
    bool done = false;
    const Task<> showing = Show(content, scene, done);
    // Letting the workers finish before a step makes the result depend less on their speed. The
    // limit of 1000 steps ends a load that does not complete.
    for (int i = 0; i < 1000 && !done; ++i) {
        WaitForWorkers();
        world.Step(0.02);
    }
    if (!done) throw Error("the scene does not load");
    // Another 0.1 seconds of world time pass between loading and the picture.
    for (int i = 0; i < 5; ++i)
        world.Step(0.02);
    return graphics.Screenshot();
}

TEST(CanvasPicture, BelongsToItsCamera) {
    World world;
    Graphics graphics({.offscreen = true, .width = 100, .height = 50});
    Camera& camera = SceneObject::Create("Eye").Add<Camera>();
    camera.clear = CameraClear::Color;
    // Differs from the 100 by 50 screen, so the size of the canvas tells which of the two it
    // follows.
    camera.target = std::make_shared<RenderTarget>(40, 20);
    SceneObject& root = SceneObject::Create("Screen");
    UIRect& rect = root.Add<UIRect>();
    root.Add<Canvas>().SetCamera(&camera);
    EXPECT_EQ(rect.ScreenRect(), (Rect{0, 0, 40, 20}));
    UIRect& left = UIRect::Create("Left", rect);
    left.SetAnchors({0, 0}, {0.5f, 1});
    // With nothing added to the anchors the image spans x from 0 to 20: pixel 10 is red, pixel 30
    // is not.
    left.SetSizeDelta({});
    left.GetObject().Add<UIImage>().SetColor({1, 0, 0, 1});
    world.Step(0.02);
    const Image image = camera.target->Pixels();
    EXPECT_EQ(image.At(10, 10), (Color32{255, 0, 0, 255}));
    EXPECT_EQ(image.At(30, 10).r, 0);
    EXPECT_EQ(graphics.Screenshot().At(10, 10).r, 0);
}

struct Pictures : testing::TestWithParam<const char*> {};

TEST_P(Pictures, LookLikeTheReference) {
    ExpectGoldenImage(Draw(GetParam()), std::string(PICTURES) + "/" + GetParam() + ".png", 50);
}

INSTANTIATE_TEST_SUITE_P(OfTheGallery, Pictures, testing::Values("widgets", "texts", "landscape"));

}  // namespace
}  // namespace engine
