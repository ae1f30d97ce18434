// Pictures on the GPU.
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
            Color,    // 8 bits each of red, green, blue and opacity, the colours as a screen shows them
            Data,     // the same for things that are no colours: normals, masks
            Alpha,    // 8 bits of opacity, drawn white: text
            Hdr,      // colours that may be brighter than a screen, without opacity
            Depth)

struct TextureOptions {
    TextureShape shape = TextureShape::Flat;
    PixelFormat format = PixelFormat::Color;
    int width = 1, height = 1;
    int layers = 1;  // of an array; a cube always has 6: right, left, up, down, front, back
    bool mipmaps = false;
    bool readable = false;  // keeps a copy in memory, so that Pixels() costs nothing
};

/// A texture may live without a GPU: it is sent there when it is first drawn.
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
    int Anisotropy() const { return anisotropy; }
    void SetAnisotropy(int value);

    /// Replaces the whole picture, its size too.
    void SetImage(const Image& image);
    /// Replaces a part; `pixels` has 4 bytes a pixel, of an opacity texture 1, rows from the bottom up.
    void SetPixels(int x, int y, int width, int height, std::span<const std::byte> pixels, int layer = 0);
    /// The picture, read back from the GPU when there is no copy in memory.
    Image Pixels(int layer = 0) const;
    /// Copies one mip level of another texture of the same format on the GPU.
    void CopyLevel(const Texture& from, int level, int fromLayer, int toLayer);

    /// Frees the memory on the GPU at once; the texture is then black.
    void Release();

    /// What stands for a texture that cannot be loaded, and for one that a material leaves out.
    static const std::shared_ptr<Texture>& Missing();
    static const std::shared_ptr<Texture>& White();
    static const std::shared_ptr<Texture>& Black();
    /// White, fading to clear from the middle to the rim.
    static const std::shared_ptr<Texture>& SoftDot();
    /// Points straight up: no bumps.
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

    /// One from the pool, kept by the caller and free again when he lets go of it.
    static std::shared_ptr<RenderTarget> Temporary(int width, int height,
                                                   PixelFormat format = PixelFormat::Color,
                                                   bool depth = false);

private:
    bool depth = true;
};

}  // namespace engine
