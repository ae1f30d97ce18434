/*
 * Spreads the colour of opaque pixels into transparent ones, pass by pass.
 */
#include "game/authoring/TextureDilation.h"

#include <algorithm>

using namespace engine;

namespace {

Color32 Dilated(const Image& image, int x, int y, bool tiled) {
    // For a size of 4, tiling turns -1 into 3 and 4 into 0; clamping repeats the edge pixel.
    const auto wrap = [&](int i, int size) { return tiled ? (i + size) % size : std::clamp(i, 0, size - 1); };
    Color sum = Color::Clear();
    for (int dy = -1; dy <= 1; ++dy) {
        for (int dx = -1; dx <= 1; ++dx) {
            if (dx == 0 && dy == 0) continue;
            const Color c = ToColor(image.At(wrap(x + dx, image.width), wrap(y + dy, image.height)));
            sum = {sum.r + c.r * c.a, sum.g + c.g * c.a, sum.b + c.b * c.a, sum.a + c.a};
        }
    }
    // With no alpha around it there is nothing to average, so the pixel waits for a later pass. A
    // filled one becomes opaque and feeds the next pass.
    return sum.a == 0 ? image.At(x, y) : ToColor32({sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, 1});
}

}  // namespace

void TextureDilation::Dilation(Image& image, int padding, bool tiled) {
    for (int pass = 0; pass < padding; ++pass) {
        // Read from a copy, so that pixels filled in this pass count only from the next one; in
        // place, colour would run on along the scan.
        const Image before = image;
        for (int y = 0; y < image.height; ++y) {
            for (int x = 0; x < image.width; ++x) {
                if (before.At(x, y).a < 128) image.At(x, y) = Dilated(before, x, y, tiled);
            }
        }
    }
}

void TextureDilation::Dilation(Texture& texture, int padding) {
    Image image = texture.Pixels();
    Dilation(image, padding, texture.Wrap() == TextureWrap::Repeat);
    texture.SetImage(image);
}

void TextureDilation::Apply(Texture& texture) {
    texture.SetImage(texture.Pixels());
}
