/*
 * Draws the blurred backdrop of the settings window offscreen, from the window's own template, and
 * checks it by pixels and by counts. The first test runs the blur over a known picture; the second
 * steps a whole scene to see when the covered wall is left out of the frame and when it is drawn
 * again.
 */
#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/content/Template.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Renderer.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/World.h"
#include "game/ui/widgets/graphics/ImageEffectRenderer.h"

using namespace engine;

TEST(WindowBackdropTest, BlursInBothDirectionsAndFreesItsTextureWhenHidden) {
    World world;
    Graphics graphics({.offscreen = true, .width = 64, .height = 64});
    Content content;
    const auto window = content.Resource<Template>("settings/HangarScreens/SettingsWindow");
    SceneObject& backdrop = CopyOf(*window->Original().Find("Shade/Blur")).Place();
    auto& image = *backdrop.Get<RawImage>();
    auto target = std::dynamic_pointer_cast<RenderTarget>(image.GetTexture());
    ASSERT_TRUE(target);

    // The lower left quarter is white.
    Image source(target->Width(), target->Height(), {0, 0, 0, 255});
    const int centerX = source.width / 2, centerY = source.height / 2;
    for (int y = 0; y < centerY; ++y) {
        for (int x = 0; x < centerX; ++x)
            source.At(x, y) = {255, 255, 255, 255};
    }
    graphics.Blit(Texture(source), target.get());
    backdrop.Get<ImageEffectRenderer>()->DoublePass();

    const Image blurred = target->Pixels();
    // This pixel and the next one were black, each just across one edge of the white quarter; they
    // show the horizontal and the vertical blur separately.
    EXPECT_GT(blurred.At(centerX + 1, 20).r, 40);
    EXPECT_GT(blurred.At(20, centerY + 1).r, 40);
    EXPECT_GT(blurred.At(20, 20).r, 250) << "far from the edges nothing changes";
    EXPECT_LT(blurred.At(centerX + 20, 20).r, 5);

    backdrop.SetActive(false);
    // The one reference left is the local one, so the image and the effect have both let go of the
    // texture.
    EXPECT_EQ(target.use_count(), 1);
}

TEST(WindowBackdropTest, SparesTheSceneThatItCoversButShowsItInTheNextWindow) {
    World world;
    Graphics graphics({.offscreen = true, .width = 64, .height = 36});
    Content content;
    SceneObject::Create("eye").Add<Camera>();
    SceneObject& wall = SceneObject::Create("wall");
    wall.SetPosition({0, 0, 2});
    wall.SetLocalScale({10, 10, 10});
    auto& renderer = wall.Add<MeshRenderer>();
    renderer.SetSharedMesh(Mesh::Quad());
    auto red = std::make_shared<Material>("Unlit");
    red->SetColor({1, 0, 0, 1});
    renderer.SetSharedMaterial(red);

    SceneObject& interface = SceneObject::Create("interface");
    interface.Add<UIRect>();
    interface.Add<Canvas>();
    const auto window = content.Resource<Template>("settings/HangarScreens/SettingsWindow");
    const auto open = [&]() -> SceneObject& {
        return CopyOf(*window->Original().Find("Shade/Blur")).Place(&interface);
    };
    // Steps one frame and tells how many renderers it drew. The calls whose result is dropped give
    // a change one frame to take effect.
    const auto drawnRenderers = [&] {
        world.Step(0.02);
        return graphics.LastFrame().renderers;
    };
    SceneObject& first = open();
    auto& fade = first.Add<UIGroup>();
    // At 0.9 the wall still shows through, so it must be drawn.
    fade.SetOpacity(0.9f);
    drawnRenderers();
    EXPECT_EQ(drawnRenderers(), 1) << "while the window fades in";
    fade.SetOpacity(1);
    EXPECT_EQ(drawnRenderers(), 0);
    EXPECT_TRUE(renderer.IsVisible()) << "its effects go on";

    // The wall is being left out of the frames when the second window opens, yet the new backdrop
    // needs a picture of it: the red in the middle comes from the wall.
    SceneObject& second = open();
    drawnRenderers();
    auto picture = std::dynamic_pointer_cast<RenderTarget>(second.Get<RawImage>()->GetTexture());
    ASSERT_TRUE(picture);
    EXPECT_GT(picture->Pixels().At(picture->Width() / 2, picture->Height() / 2).r, 100);
    second.SetActive(false);
    EXPECT_EQ(drawnRenderers(), 0) << "the first one still covers it";
    first.SetActive(false);
    EXPECT_EQ(drawnRenderers(), 1);
}
