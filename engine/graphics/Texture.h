// Textures and render targets.
#pragma once

#include <cstddef>
#include <memory>
#include <span>

#include "engine/content/Asset.h"
#include "engine/graphics/Image.h"

namespace engine {

ENGINE_ENUM(TextureShape, Flat, Array, Cube)
ENGINE_ENUM(TextureFilter, Point = 0, Bilinear = 1, Trilinear = 2)
ENGINE_ENUM(TextureWrap, Repeat, Clamp, Mirror)
ENGINE_ENUM(PixelFormat,
            Color,  // RGBA8, sRGB
            Data,   // RGBA8, linear: normal maps, masks
            Alpha,  // 8-bit alpha, sampled as white: text
            Hdr,    // floating-point RGB
            Depth)

struct TextureOptions {
    TextureShape shape = TextureShape::Flat;
    PixelFormat format = PixelFormat::Color;
    int width = 1, height = 1;
    int layers = 1;  // of an array; a cube always has 6: right, left, up, down, front, back
    bool mipmaps = false;
    int maxMipLevels = 16;  // counting the full image
    bool readable = false;  // keeps a copy in memory, so that Pixels() costs nothing
};

/// A texture works without a GPU: it is uploaded when it is first drawn.
class Texture : public Asset {
    ENGINE_CLASS(Texture)
public:
    Texture();
    explicit Texture(const TextureOptions& options);
    explicit Texture(const Image& image, bool mipmaps = false, PixelFormat format = PixelFormat::Color);
    ~Texture() override;

    TextureShape Shape() const { return options.shape; }
    PixelFormat Format() const { return options.format; }
    int Width() const { return options.width; }
    int Height() const { return options.height; }
    Vector2 Size() const { return {float(options.width), float(options.height)}; }
    int Layers() const { return options.layers; }
    int MipLevels() const;
    bool IsReadable() const { return options.readable; }

    TextureFilter Filter() const { return filter; }
    void SetFilter(TextureFilter value);
    TextureWrap Wrap() const { return wrap; }
    void SetWrap(TextureWrap value);
    void SetAnisotropy(int value);

    /// Replaces the whole image, including its size.
    void SetImage(const Image& image);
    /// Replaces a region; `pixels` has 4 bytes per pixel (1 for PixelFormat::Alpha), rows from the bottom up.
    void SetPixels(int x, int y, int width, int height, std::span<const std::byte> pixels, int layer = 0);
    /// The image, read back from the GPU when there is no CPU copy.
    Image Pixels(int layer = 0) const;
    /// Copies one mip level of another texture of the same format on the GPU.
    void CopyLevel(const Texture& from, int level, int fromLayer, int toLayer);

    /// Frees the memory on the GPU at once; the texture is then black.
    void Release();

    /// Placeholders for a texture that cannot be loaded, and for one that a material leaves out.
    static const std::shared_ptr<Texture>& Missing();
    static const std::shared_ptr<Texture>& White();
    static const std::shared_ptr<Texture>& Black();
    /// White, fading to transparent from the centre to the rim.
    static const std::shared_ptr<Texture>& SoftDot();
    /// A normal map without bumps.
    static const std::shared_ptr<Texture>& FlatNormals();

    struct GpuData;  // for the renderer
    GpuData& Gpu() const;

protected:
    TextureOptions options;

private:
    TextureFilter filter = TextureFilter::Bilinear;
    TextureWrap wrap = TextureWrap::Repeat;
    int anisotropy = 1;
    mutable std::unique_ptr<GpuData> gpu;
};

/// A texture that cameras and passes draw into, with a depth buffer of its own when it is asked for.
class RenderTarget : public Texture {
    ENGINE_CLASS(RenderTarget)
public:
    RenderTarget() = default;
    RenderTarget(int width, int height, PixelFormat format = PixelFormat::Color, bool depth = true);

    bool HasDepth() const { return depth; }

    /// Borrows a target from the pool; it returns there when the last reference is dropped.
    static std::shared_ptr<RenderTarget> Temporary(int width, int height,
                                                   PixelFormat format = PixelFormat::Color,
                                                   bool depth = false);

private:
    bool depth = true;
};

}  // namespace engine
