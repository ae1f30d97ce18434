/*
 * Draws small images from recipes and checks single pixels whose colours can be worked out from
 * the coordinates. Rows count from the bottom, as in the recipes. The tests cover the outlines of
 * shapes, wrapping at the borders, blending and transforms, and the errors for invalid lines.
 */
#include <gmock/gmock.h>

#include "engine/base/Object.h"
#include "engine/recipes/TextureRecipe.h"

namespace engine {
namespace {

TEST(Pictures, ShapesCoverTheirArea) {
    const Image image = BuildImage(R"(
size 40 20
fill #101010
box 2 2 16 16 #FF0000 round 4
disc 30 10 6 #00FF00
line 0,19.5 40,19.5 #0000FF width 1
shape 26,6 34,6 30,14 #FFFFFF
)");
    EXPECT_EQ(image.At(10, 10), (Color32{255, 0, 0, 255}));
    EXPECT_LT(image.At(2, 2).r, 60) << "the corner is round";
    // The disc reaches from x = 24 to 36, so this pixel is green. The next one is also inside the
    // disc but white, as later lines cover earlier ones.
    EXPECT_EQ(image.At(25, 10), (Color32{0, 255, 0, 255}));
    EXPECT_EQ(image.At(30, 9), (Color32{255, 255, 255, 255}));
    EXPECT_EQ(image.At(20, 19), (Color32{0, 0, 255, 255}));
    EXPECT_EQ(image.At(21, 2), (Color32{16, 16, 16, 255}));
}

TEST(Pictures, SeamlessOnesTile) {
    // The disc is centred on a corner, so a quarter of it must appear in each corner. An alpha of
    // 128 also shows that the copies do not overlap there.
    const Image corner = BuildImage("size 64 64\nseamless\ndisc 0 0 8 #FF000080");
    for (const int x : {1, 62}) {
        for (const int y : {1, 62})
            EXPECT_EQ(corner.At(x, y), (Color32{255, 0, 0, 128})) << x << ", " << y;
    }
    const Image noise = BuildImage("size 64 64\nseamless\nnoise 30 1.5 #000000 to #FFFFFF");
    for (int i = 0; i < 64; ++i) {
        EXPECT_NEAR(noise.At(0, i).r, noise.At(63, i).r, 24);
        EXPECT_NEAR(noise.At(i, 0).r, noise.At(i, 63).r, 24);
    }
}

TEST(Pictures, LayersBlendByTheirMode) {
    const Image image = BuildImage(R"(
size 30 30
box 0 0 30 10 #FFFFFF to #000000
box 0 10 30 10 #FF0000
box 0 10 15 10 #000000 blend cut
box 0 20 10 10 #800000
box 0 20 30 10 #0000FF80 inside
group at 15 25 rotate 90 scale 2
    box 0 -0.5 2 1 #00FF00
)");
    EXPECT_GT(image.At(15, 9).r, 220) << "the first colour is on top";
    EXPECT_LT(image.At(15, 0).r, 30);
    EXPECT_EQ(image.At(5, 15).a, 0);
    EXPECT_EQ(image.At(20, 15).a, 255);
    // Half transparent blue over opaque dark red: 255 * 128 / 255 = 128.
    EXPECT_NEAR(image.At(5, 25).b, 128, 2);
    EXPECT_EQ(image.At(25, 25).a, 0) << "nothing lay there";
    // Turned by 90 degrees and doubled, the box of 2 by 1 reaches 4 pixels up from y = 25, so it
    // covers row 27.
    EXPECT_EQ(image.At(15, 27).g, 255) << "turned upwards";
}

TEST(Pictures, ErrorsNameTheirLine) {
    for (const auto& [text, wanted] : std::initializer_list<std::pair<const char*, const char*>>{
             {"fill #FFFFFF", "begins with its size"},
             {"size 0 5", "line 1"},
             {"size 9 9\ncircle 1 2 3", "line 2: unknown command \"circle\""},
             {"size 9 9\nshape 1,2 3,4", "line 2: \"shape\" needs 3 points"},
             {"size 9 9\nimage", "line 2: \"image\" needs the name"},
             {"size 9 9\nfill #FFFFFF blend up", "line 2"}}) {
        try {
            BuildImage(text, [](std::string_view) { return std::string(); });
            ADD_FAILURE() << text;
        } catch (const Error& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(wanted));
        }
    }
}

}  // namespace
}  // namespace engine
