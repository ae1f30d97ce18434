// A texture as plain bytes: what bundles hold, and what worker threads may touch.
#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/graphics/Texture.h"

namespace engine {

struct TextureData {
    Image image;
    PixelFormat format = PixelFormat::Color;
    TextureFilter filter = TextureFilter::Trilinear;
    TextureWrap wrap = TextureWrap::Clamp;
    int anisotropy = 1;
    bool mipmaps = true, readable = false;

    std::shared_ptr<Texture> MakeTexture() const;
    void Write(ByteWriter& bytes) const;
    /// Throws when the bytes are damaged.
    static TextureData Read(ByteReader& bytes);
};

}  // namespace engine
