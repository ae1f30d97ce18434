// Images in memory, and their file formats.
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

/// Decodes a PNG or JPEG file. Throws when it is invalid.
/// An image wider or taller than `maxSide` pixels is refused before its memory is allocated.
Image DecodeImage(std::span<const std::byte> bytes, unsigned maxSide = 16384);
std::vector<std::byte> EncodePng(const Image& image);
/// `quality` from 1 to 100. Alpha is dropped.
std::vector<std::byte> EncodeJpeg(const Image& image, int quality = 75);

/// Resamples with every source pixel weighted in, so that thumbnails don't alias.
Image Resized(const Image& image, int width, int height);
/// The rectangle clipped to the image; empty when they don't overlap.
Image Cropped(const Image& image, int x, int y, int width, int height);

/// The grey and pink checkerboard that replaces an image that cannot be loaded.
Image MissingImage();

}  // namespace engine
