/*
 * Checks encoding, decoding, resizing and cropping on small images built in memory, so no files
 * are needed. Damaged input must throw instead of giving a partial image.
 */
#include <gmock/gmock.h>

#include "engine/base/Object.h"
#include "engine/graphics/Image.h"

namespace engine {
namespace {

Image Striped() {
    Image image(20, 10, {10, 200, 30, 255});
    // At 20 pixels a row, 80 pixels fill rows 0 to 3. Their alpha of 128 lets the PNG test notice
    // lost transparency.
    for (int i = 0; i < 80; ++i)
        image.pixels[i] = {250, 20, 20, 128};
    return image;
}

TEST(Images, RoundTripThroughPngAndJpeg) {
    const Image image = Striped();
    const Image png = DecodeImage(EncodePng(image));
    EXPECT_EQ(png.width, 20);
    EXPECT_EQ(png.height, 10);
    EXPECT_EQ(png.pixels, image.pixels);

    const Image jpeg = DecodeImage(EncodeJpeg(image, 95));
    ASSERT_EQ(jpeg.pixels.size(), image.pixels.size());
    // JPEG is lossy, so the colours are compared loosely, and at places away from the border
    // between the stripes.
    EXPECT_NEAR(jpeg.At(10, 8).g, 200, 12);
    EXPECT_GT(jpeg.At(10, 0).r, 150) << "the lowest row is the first";
}

TEST(Images, DamagedFilesAreRejected) {
    std::vector<std::byte> png = EncodePng(Striped()), jpeg = EncodeJpeg(Striped());
    const std::vector<std::byte> empty, text(40, std::byte{'a'});
    png.resize(png.size() / 2);
    jpeg.resize(jpeg.size() * 3 / 4);
    for (const auto& file : {png, jpeg, empty, text})
        EXPECT_THROW(DecodeImage(file), Error);
}

TEST(Images, ResizingWeightsByAlphaAndCroppingClips) {
    Image image(64, 64, {0, 0, 0, 0});
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 32; ++x)
            image.At(x, y) = {200, 100, 50, 255};
    }
    const Image small = Resized(image, 8, 4);
    EXPECT_EQ(small.width, 8);
    EXPECT_EQ(small.height, 4);
    EXPECT_EQ(small.At(1, 1), (Color32{200, 100, 50, 255}));
    EXPECT_EQ(small.At(6, 1).a, 0);
    // Half of the source is clear black. A plain average across the border would darken the red,
    // while weighting by alpha keeps it at 200.
    for (const Color32& pixel : small.pixels) {
        EXPECT_EQ(pixel.r, pixel.a > 0 ? 200 : 0) << "clear pixels must not darken the edge";
    }
    EXPECT_EQ(Cropped(image, 30, 60, 10, 10).width, 10);
    // Only rows 60 to 63 of the ten asked for exist, so four remain. A crop that starts beyond
    // column 63 has none.
    EXPECT_EQ(Cropped(image, 30, 60, 10, 10).height, 4);
    EXPECT_EQ(Cropped(image, 70, 0, 5, 5).pixels.size(), 0u);
}

}  // namespace
}  // namespace engine
