#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/content/Template.h"
#include "engine/graphics/Graphics.h"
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
    EXPECT_GT(blurred.At(centerX + 1, 20).r, 40);
    EXPECT_GT(blurred.At(20, centerY + 1).r, 40);
    EXPECT_GT(blurred.At(20, 20).r, 250) << "far from the edges nothing changes";
    EXPECT_LT(blurred.At(centerX + 20, 20).r, 5);

    backdrop.SetActive(false);
    EXPECT_EQ(target.use_count(), 1);
}
