// Pictures in memory, and the files they come from.
#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

/// Rows run from the bottom up, each from left to right.
struct Image {
    int width = 0, height = 0;
    std::vector<Color32> pixels;

    Image() = default;
    Image(int width, int height, Color32 fill = {0, 0, 0, 0})
        : width(width), height(height), pixels(static_cast<std::size_t>(width) * height, fill) {}
    Color32& At(int x, int y) { return pixels[static_cast<std::size_t>(y) * width + x]; }
    Color32 At(int x, int y) const { return pixels[static_cast<std::size_t>(y) * width + x]; }
};

/// Reads a PNG or JPEG file's bytes. Throws an Error that says what is wrong with them.
Image DecodeImage(std::span<const std::byte> bytes);
std::vector<std::byte> EncodePng(const Image& image);
/// `quality` from 1 to 100. Opacity is lost.
std::vector<std::byte> EncodeJpeg(const Image& image, int quality = 75);

/// Scaled with every source pixel counted, so that small copies stay calm.
Image Resized(const Image& image, int width, int height);
/// The part inside the picture; empty when there is none.
Image Cropped(const Image& image, int x, int y, int width, int height);

/// The grey and pink squares that stand for a picture that cannot be shown.
Image MissingImage();

}  // namespace engine
