// Compares a rendered image with a stored one. With UPDATE_PICTURES=1 in the environment it stores the image instead.
#pragma once

#include <cstdlib>
#include <gtest/gtest.h>
#include <string>

#include "engine/base/Bytes.h"
#include "engine/graphics/Image.h"
#include "engine/system/Files.h"

namespace engine {

/// Other versions of the rasterizer and of the fonts shade edges differently, so it compares thumbnails and counts
/// only pixels that differ clearly. A missing icon changes over a hundred.
inline void ExpectGoldenImage(const Image& image, const std::string& file, int maxDifferentPixels) {
    const Image actual = Resized(image, 320, 180);
    if (std::getenv("UPDATE_PICTURES")) return WriteFile(file, AsText(EncodePng(actual)));
    const std::string stored = ReadFile(file);
    const Image expected = DecodeImage(std::as_bytes(std::span(stored)));
    ASSERT_EQ(expected.pixels.size(), actual.pixels.size()) << file;
    int different = 0;
    for (std::size_t i = 0; i < actual.pixels.size(); ++i) {
        const Color32 a = actual.pixels[i], b = expected.pixels[i];
        different += std::abs(a.r - b.r) > 40 || std::abs(a.g - b.g) > 40 || std::abs(a.b - b.b) > 40;
    }
    EXPECT_LE(different, maxDifferentPixels) << "compare with " << file;
}

}  // namespace engine
