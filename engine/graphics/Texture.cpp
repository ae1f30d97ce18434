/*
 * Holds images in memory and brings them to the GPU when they are first needed there. A Texture
 * has the options and the sampling settings, its GpuData the waiting pixels and the GL objects.
 * Setters mostly raise flags; GpuData::Name acts on them, creating storage, uploading pixels and
 * applying the sampling in that order before it returns the GL name. Free drops the GL objects but
 * keeps the pixels in memory, so the next Name can build the texture again. Render targets add a
 * framebuffer and a pool for temporary ones.
 */
#include "engine/graphics/Texture.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

#include "engine/base/Log.h"
#include "engine/content/BundleFile.h"
#include "engine/graphics/Gl.h"

namespace engine {
namespace {

/// The textures that are on the GPU and can be uploaded again from their compressed pixels.
std::vector<Texture::GpuData*>& Evictable() {
    // Never destroyed, because textures held by other statics may still call Free while the
    // program ends.
    static auto& textures = *new std::vector<Texture::GpuData*>;
    return textures;
}

// Size of a pixel in memory and in the byte counts. The copies, the size checks and the offsets
// all rest on it.
int PixelBytes(PixelFormat format) {
    return format == PixelFormat::Alpha ? 1 : 4;
}

struct GlFormat {
    GLenum internalFormat, layout, type;
};
GlFormat ToGlFormat(PixelFormat format) {
    switch (format) {
        case PixelFormat::Alpha:
            return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
        case PixelFormat::Hdr:
            // Without float targets HDR values clip at white: less bloom, the same colours.
            return Gl::floatTargets ? GlFormat{GL_R11F_G11F_B10F, GL_RGB, GL_FLOAT}
                                    : GlFormat{GL_RGB10_A2, GL_RGBA, GL_UNSIGNED_INT_2_10_10_10_REV};
        case PixelFormat::Depth:
            return {GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT};
        // Colours and data are stored alike, as plain RGBA8, so sampling does no sRGB conversion
        // for either.
        case PixelFormat::Color:
        case PixelFormat::Data:
            break;
    }
    return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
}

std::vector<std::byte> BytesOf(const Image& image, PixelFormat format) {
    std::vector<std::byte> bytes(image.pixels.size() * PixelBytes(format));
    // An alpha texture keeps one byte per pixel and drops the colour; ImageOf brings it back as
    // white with that alpha.
    if (format == PixelFormat::Alpha) {
        for (std::size_t i = 0; i < image.pixels.size(); ++i)
            bytes[i] = std::byte{image.pixels[i].a};
    } else if (!bytes.empty()) {
        std::memcpy(bytes.data(), image.pixels.data(), bytes.size());
    }
    return bytes;
}

// The reverse of BytesOf. `bytes` must hold width * height pixels of this format.
Image ImageOf(std::span<const std::byte> bytes, int width, int height, PixelFormat format) {
    Image image(width, height);
    if (format == PixelFormat::Alpha) {
        for (std::size_t i = 0; i < image.pixels.size(); ++i)
            image.pixels[i] = {255, 255, 255, static_cast<std::uint8_t>(bytes[i])};
    } else if (!bytes.empty()) {
        std::memcpy(image.pixels.data(), bytes.data(), bytes.size());
    }
    return image;
}

GLenum LayerTarget(TextureShape shape, int layer) {
    // The constants of the six faces are consecutive, in the order +x, -x, +y, -y, +z, -z: layer 3
    // is -y.
    return shape == TextureShape::Cube ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + layer : GL_TEXTURE_2D;
}

/// Writes a rectangle of the texture that is bound for editing.
void Upload(const TextureOptions& options, int x, int y, int width, int height, int layer,
            std::span<const std::byte> pixels) {
    // Writes level 0 only; callers with mipmaps generate the others afterwards. The queued call
    // gets a copy of the pixels, so the caller may free its own at once.
    const GlFormat format = ToGlFormat(options.format);
    if (options.shape == TextureShape::Array)
        Enqueue(glTexSubImage3D, GL_TEXTURE_2D_ARRAY, 0, x, y, layer, width, height, 1, format.layout,
                format.type, CopyOf(pixels));
    else
        Enqueue(glTexSubImage2D, LayerTarget(options.shape, layer), 0, x, y, width, height, format.layout,
                format.type, CopyOf(pixels));
}

/// Makes one image of a texture the source of reads and copies while it lives.
class ReadFramebuffer {
public:
    ReadFramebuffer(GLuint texture, TextureShape shape, int level, int layer) {
        Enqueue(glBindFramebuffer, GL_READ_FRAMEBUFFER, name.Generate(glGenFramebuffers));
        if (shape == TextureShape::Array)
            Enqueue(glFramebufferTextureLayer, GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, level,
                    layer);
        else
            Enqueue(glFramebufferTexture2D, GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0,
                    LayerTarget(shape, layer), texture, level);
    }
    // Deleting a framebuffer that is bound puts the binding back to 0, so reads don't go on from
    // this image.
    ~ReadFramebuffer() { name.Delete(glDeleteFramebuffers); }

private:
    GlName name;
};

std::shared_ptr<Texture> OneColor(std::string_view name, Color32 color,
                                  PixelFormat format = PixelFormat::Color) {
    auto texture = std::make_shared<Texture>(Image(1, 1, color), false, format);
    texture->SetPath(name);
    return texture;
}

}  // namespace

Texture::Texture() : gpu(std::make_unique<GpuData>()) {}

// A cube has six layers and a flat texture one, whatever the options say; only an array keeps the
// number it was given.
Texture::Texture(const TextureOptions& options) : Texture() {
    this->options = options;
    if (options.shape == TextureShape::Cube) this->options.layers = 6;
    if (options.shape == TextureShape::Flat) this->options.layers = 1;
}

Texture::Texture(const Image& image, bool mipmaps, PixelFormat format) : Texture() {
    options.format = format;
    options.mipmaps = mipmaps;
    // Keeps the copy in memory after the upload, so Pixels needs no read from the GPU.
    options.readable = true;
    // Comes after the format is set, since SetImage converts the pixels to it.
    SetImage(image);
}

Texture::~Texture() = default;

Texture::GpuData& Texture::Gpu() const {
    return *gpu;
}

int Texture::MipLevels() const {
    if (!options.mipmaps) return 1;
    // The bit width of the longer side is the length of the chain down to one pixel: 256 gives 9
    // levels, and so does 300 (300, 150, 75, 37, 18, 9, 4, 2, 1).
    const int fullChain = std::bit_width(static_cast<unsigned>(std::max(options.width, options.height)));
    return std::min(fullChain, options.maxMipLevels);
}

void Texture::SetFilter(TextureFilter value) {
    filter = value;
    // The GL parameters are set by the next Name, so this works before the texture is on the GPU.
    gpu->samplingChanged = true;
}
void Texture::SetWrap(TextureWrap value) {
    wrap = value;
    gpu->samplingChanged = true;
}
void Texture::SetAnisotropy(int value) {
    anisotropy = value;
    gpu->samplingChanged = true;
}

void Texture::SetImage(const Image& image) {
    // Storage made with glTexStorage can't change its size, so a new size needs a new texture.
    // With the same size the old storage is filled again.
    if (image.width != options.width || image.height != options.height) gpu->Free();
    // An empty image becomes a single pixel, and the resize below fills it with zeros; GL storage
    // can't have a side of 0.
    options.width = std::max(1, image.width);
    options.height = std::max(1, image.height);
    gpu->compressed.clear();
    gpu->layers.resize(1);
    gpu->layers[0] = BytesOf(image, options.format);
    gpu->layers[0].resize(static_cast<std::size_t>(options.width) * options.height *
                          PixelBytes(options.format));
    gpu->needsUpload = true;
    // New pixels bring a released texture back to use.
    gpu->released = false;
}

void Texture::SetPixels(int x, int y, int width, int height, std::span<const std::byte> pixels, int layer) {
    const int pixelBytes = PixelBytes(options.format);
    // The rectangle must lie wholly inside and the span must have exactly its size; nothing is
    // clipped.
    if (x < 0 || y < 0 || width < 0 || height < 0 || x + width > options.width ||
        y + height > options.height || layer < 0 || layer >= options.layers ||
        pixels.size() != static_cast<std::size_t>(width) * height * pixelBytes)
        throw Error("pixels outside of the texture " + Path());
    if (width == 0 || height == 0) return;
    // A part of compressed pixels can't be replaced, so the whole image is unpacked into a layer
    // first.
    if (!gpu->compressed.empty()) SetImage(Pixels());
    gpu->released = false;

    // A texture with a pending upload doesn't count: that upload sends the copy in memory and
    // would overwrite a direct write.
    const bool isOnGpu = static_cast<bool>(gpu->texture) && !gpu->needsUpload;
    if (!isOnGpu || options.readable) {
        gpu->layers.resize(options.layers);
        std::vector<std::byte>& copy = gpu->layers[layer];
        // When the copy is new, the pixels outside of the rectangle start as zeros.
        copy.resize(static_cast<std::size_t>(options.width) * options.height * pixelBytes);
        // Goes row by row, as the rectangle may be narrower than the texture. In a texture 100
        // pixels wide with 4 bytes each, the rectangle at x = 10 and y = 2 starts at byte (2 * 100
        // + 10) * 4 = 840, its second row at 1240.
        for (int row = 0; row < height; ++row)
            std::memcpy(&copy[(static_cast<std::size_t>(y + row) * options.width + x) * pixelBytes],
                        &pixels[static_cast<std::size_t>(row) * width * pixelBytes],
                        static_cast<std::size_t>(width) * pixelBytes);
    }
    if (!isOnGpu) {
        gpu->needsUpload = true;
        return;
    }
    const GLenum target = GpuData::Target(options.shape);
    Gl::EditTexture(target, gpu->texture.value);
    Upload(options, x, y, width, height, layer, pixels);
    // The smaller levels still show the old pixels until they are generated again.
    if (options.mipmaps) Enqueue(glGenerateMipmap, target);
}

// Takes the cheapest source that has the pixels: the copy in memory, then the compressed ones,
// then the GPU. Without a source the image comes back as it was constructed, in the right size.
Image Texture::Pixels(int layer) const {
    if (layer < 0 || layer >= options.layers) throw Error("the texture " + Path() + " has no such layer");
    if (static_cast<std::size_t>(layer) < gpu->layers.size() && !gpu->layers[layer].empty())
        return ImageOf(gpu->layers[layer], options.width, options.height, options.format);
    Image image(options.width, options.height);
    if (!gpu->compressed.empty()) {
        const std::vector<std::byte> pixels =
            Decompress(gpu->compressed, image.pixels.size() * sizeof(Color32));
        std::memcpy(image.pixels.data(), pixels.data(), pixels.size());
        return image;
    }
    if (!Gl::Exists() || !gpu->texture || options.format == PixelFormat::Depth) return image;

    const ReadFramebuffer source(gpu->texture.value, options.shape, 0, layer);
    const auto read = [&](GLenum type, void* pixels) {
        // Waits for the read, because it writes into memory of this call.
        RunAndWait([&] { glReadPixels(0, 0, options.width, options.height, GL_RGBA, type, pixels); });
    };
    // Float targets are read as floats and converted here, which leaves the reduction to 8 bits to
    // ToColor32; the alpha becomes 1.
    if (options.format == PixelFormat::Hdr && Gl::floatTargets) {
        std::vector<Vector4> hdr(image.pixels.size());
        read(GL_FLOAT, hdr.data());
        for (std::size_t i = 0; i < hdr.size(); ++i)
            image.pixels[i] = ToColor32({hdr[i].x, hdr[i].y, hdr[i].z, 1});
    } else {
        read(GL_UNSIGNED_BYTE, image.pixels.data());
        if (options.format == PixelFormat::Alpha) {
            // The swizzle applies to sampling, not to glReadPixels, so the alpha arrives in the
            // red channel.
            for (Color32& pixel : image.pixels)
                pixel = {255, 255, 255, pixel.r};
        }
    }
    return image;
}

void Texture::CopyLevel(const Texture& from, int level, int fromLayer, int toLayer) {
    // Each level halves the sides but never goes below one pixel: 256 by 2 at level 2 is 64 by 1.
    const int width = std::max(1, options.width >> level), height = std::max(1, options.height >> level);
    if (from.options.width != options.width || from.options.height != options.height ||
        PixelBytes(from.options.format) != PixelBytes(options.format) || level >= MipLevels() ||
        level >= from.MipLevels() || toLayer < 0 || toLayer >= options.layers)
        throw Error("the texture " + from.Path() + " does not fit into " + Path());
    if (!Gl::Exists()) {
        // Without GL only the full size is held in memory, so copies of smaller levels do nothing.
        if (level == 0) {
            const Image image = from.Pixels(fromLayer);
            SetPixels(0, 0, width, height, BytesOf(image, options.format), toLayer);
        }
        return;
    }
    // Both names come before the bindings below: Name may create a texture and bind it for
    // editing. It also finishes pending uploads, which would otherwise overwrite the copied pixels
    // later.
    const GLuint source = from.gpu->Name(from), target = gpu->Name(*this);
    const ReadFramebuffer reader(source, from.options.shape, level, fromLayer);
    Gl::EditTexture(GpuData::Target(options.shape), target);
    if (options.shape == TextureShape::Array)
        Enqueue(glCopyTexSubImage3D, GL_TEXTURE_2D_ARRAY, level, 0, 0, toLayer, 0, 0, width, height);
    else
        Enqueue(glCopyTexSubImage2D, LayerTarget(options.shape, toLayer), level, 0, 0, 0, 0, width, height);
}

// Unlike Free this drops the pixels in memory too. Until SetImage or SetPixels gives it new ones,
// Name returns the black texture in its place.
void Texture::Release() {
    gpu->Free();
    gpu->layers.clear();
    gpu->compressed.clear();
    gpu->needsUpload = false;
    gpu->released = true;
}

const std::shared_ptr<Texture>& Texture::Missing() {
    static const auto& texture = *new std::shared_ptr<Texture>([] {
        auto made = std::make_shared<Texture>(MissingImage());
        made->SetPath("missing");
        // Without smoothing the pattern keeps hard edges when it is enlarged.
        made->SetFilter(TextureFilter::Point);
        return made;
    }());
    return texture;
}
const std::shared_ptr<Texture>& Texture::White() {
    static const auto& texture = *new std::shared_ptr<Texture>(OneColor("white", {255, 255, 255, 255}));
    return texture;
}
const std::shared_ptr<Texture>& Texture::Black() {
    static const auto& texture = *new std::shared_ptr<Texture>(OneColor("black", {0, 0, 0, 255}));
    return texture;
}
const std::shared_ptr<Texture>& Texture::SoftDot() {
    static const auto& texture = *new std::shared_ptr<Texture>([] {
        Image image(64, 64);
        for (int y = 0; y < 64; ++y) {
            for (int x = 0; x < 64; ++x) {
                // 0 at the centre and 1 from a radius of 31 pixels. The outermost pixels are at
                // least 31.5 away and so fully transparent, which keeps the square from showing.
                const float distance = Clamp01(Length(Vector2{x - 31.5f, y - 31.5f}) / 31);
                // A smooth step from 1 to 0 that is level at both ends: a distance of 0.5 gives
                // 0.25 * 2 = 0.5, stored as 127.
                const float alpha = (1 - distance) * (1 - distance) * (1 + 2 * distance);
                image.At(x, y) = {255, 255, 255, static_cast<std::uint8_t>(alpha * 255)};
            }
        }
        auto made = std::make_shared<Texture>(image, true);
        made->SetPath("soft dot");
        made->SetWrap(TextureWrap::Clamp);
        return made;
    }());
    return texture;
}
// Read as -1..1, the colour 128, 128, 255 is a normal of about 0, 0, 1, which leaves the surface
// as it is.
const std::shared_ptr<Texture>& Texture::FlatNormals() {
    static const auto& texture =
        *new std::shared_ptr<Texture>(OneColor("flat", {128, 128, 255, 255}, PixelFormat::Data));
    return texture;
}

// --- On the GPU

GLenum Texture::GpuData::Target(TextureShape shape) {
    switch (shape) {
        case TextureShape::Array:
            return GL_TEXTURE_2D_ARRAY;
        case TextureShape::Cube:
            return GL_TEXTURE_CUBE_MAP;
        case TextureShape::Flat:
            break;
    }
    return GL_TEXTURE_2D;
}

Texture::GpuData::~GpuData() {
    Free();
}

void Texture::GpuData::EvictCompressed() {
    // Loops over a copy, since Free erases from the list itself. A texture stays if Name was
    // called since the last pass: this clears the mark, and the next pass frees the texture unless
    // Name has set it again.
    for (GpuData* data : std::vector(Evictable())) {
        if (!std::exchange(data->isUsed, false)) data->Free();
    }
}

void Texture::GpuData::Free() {
    // The list holds plain pointers, so the entry must go before this object does.
    if (texture.value != 0) std::erase(Evictable(), this);
    // Takes back what Allocate has counted, and only if there is a texture; calling Free twice is
    // harmless to the totals.
    if (texture) {
        Gl::textureBytes -= bytes;
        --Gl::textures;
    }
    texture.Delete(glDeleteTextures);
    framebuffer.Delete(glDeleteFramebuffers);
    depthBuffer.Delete(glDeleteRenderbuffers);
    bytes = 0;
}

// Must be called for each use rather than kept by the caller: the name changes after Free, and the
// call marks the texture as used for EvictCompressed.
GLuint Texture::GpuData::Name(const Texture& owner) {
    isUsed = true;
    if (texture && !needsUpload && !samplingChanged) return texture.value;
    if (released) return Texture::Black()->Gpu().Name(*Texture::Black());

    const bool isNew = !texture;
    if (isNew) texture.Generate(glGenTextures);
    Gl::EditTexture(Target(owner.options.shape), texture.value);
    // Storage must exist before pixels can go into it, and Allocate raises the two flags that are
    // tested next.
    if (isNew) Allocate(owner);
    if (std::exchange(needsUpload, false)) UploadPending(owner.options);
    if (std::exchange(samplingChanged, false)) ApplySampling(owner);
    return texture.value;
}

void Texture::GpuData::Allocate(const Texture& owner) {
    const TextureOptions& options = owner.options;
    const GLenum target = Target(options.shape), format = ToGlFormat(options.format).internalFormat;
    const int levels = owner.MipLevels();
    if (options.shape == TextureShape::Array)
        Enqueue(glTexStorage3D, target, levels, format, options.width, options.height, options.layers);
    else
        Enqueue(glTexStorage2D, target, levels, format, options.width, options.height);
    // An estimate for the statistics. A full mip chain adds about a third: 256 by 256 at 4 bytes
    // is 262144, counted as 349525 with mipmaps. Multiplying before dividing keeps the precision.
    bytes = static_cast<std::size_t>(options.width) * options.height * options.layers *
            PixelBytes(options.format) * (levels > 1 ? 4 : 3) / 3;
    Gl::textureBytes += bytes;
    ++Gl::textures;
    // After an eviction nothing else asks for the upload, so new storage does whenever there are
    // pixels in memory.
    needsUpload = needsUpload || !layers.empty() || !compressed.empty();
    if (!compressed.empty() && std::ranges::count(Evictable(), this) == 0) Evictable().push_back(this);
    // The parameters belong to the GL texture, so a new one needs them again.
    samplingChanged = true;
}

// Sends the compressed pixels to layer 0 and then every layer that has a copy. Layers that were
// never set are empty and skipped.
void Texture::GpuData::UploadPending(const TextureOptions& options) {
    const auto upload = [&](std::size_t layer, std::span<const std::byte> pixels) {
        if (!pixels.empty())
            Upload(options, 0, 0, options.width, options.height, static_cast<int>(layer), pixels);
    };
    try {
        if (!compressed.empty())
            upload(0, Decompress(compressed,
                                 static_cast<std::size_t>(options.width) * options.height * sizeof(Color32)));
    } catch (const Error& error) {
        LogError("A texture stays empty: {0}", error.what());
        // Dropped so that the same failure isn't repeated and logged at each new upload.
        compressed.clear();
    }
    for (std::size_t layer = 0; layer < layers.size(); ++layer)
        upload(layer, layers[layer]);
    // Comes after all layers, since the smaller levels are computed from level 0.
    if (options.mipmaps) Enqueue(glGenerateMipmap, Target(options.shape));
    // The GPU now has the only copy, unless compressed pixels remain to upload from again.
    if (!options.readable) layers.clear();
}

void Texture::GpuData::ApplySampling(const Texture& owner) {
    const TextureOptions& options = owner.options;
    const GLenum target = Target(options.shape);
    const bool smooth = owner.filter != TextureFilter::Point;
    GLenum minFilter = smooth ? GL_LINEAR : GL_NEAREST;
    // Filters that read mipmaps need more than level 0 to exist, so they are chosen only with
    // mipmaps. Only trilinear also blends between two levels.
    if (options.mipmaps)
        minFilter = owner.filter == TextureFilter::Trilinear ? GL_LINEAR_MIPMAP_LINEAR
                    : smooth                                 ? GL_LINEAR_MIPMAP_NEAREST
                                                             : GL_NEAREST_MIPMAP_NEAREST;
    // Cubes ignore the setting: repeating would bring in the opposite edge of the same face.
    const GLint wrap = options.shape == TextureShape::Cube || owner.wrap == TextureWrap::Clamp
                           ? GL_CLAMP_TO_EDGE
                       : owner.wrap == TextureWrap::Mirror ? GL_MIRRORED_REPEAT
                                                           : GL_REPEAT;
    Enqueue(glTexParameteri, target, GL_TEXTURE_MIN_FILTER, static_cast<GLint>(minFilter));
    // Enlarging reads level 0 alone, so there is no mipmap variant.
    Enqueue(glTexParameteri, target, GL_TEXTURE_MAG_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
    Enqueue(glTexParameteri, target, GL_TEXTURE_WRAP_S, wrap);
    Enqueue(glTexParameteri, target, GL_TEXTURE_WRAP_T, wrap);
    if (Gl::maxAnisotropy > 1)
        Enqueue(glTexParameteri, target, GL_TEXTURE_MAX_ANISOTROPY_EXT,
                std::clamp(owner.anisotropy, 1, Gl::maxAnisotropy));
    if (options.format == PixelFormat::Alpha) {  // swizzled to white with this alpha
        const GLint from[] = {GL_ONE, GL_ONE, GL_ONE, GL_RED};
        Enqueue(glTexParameteri, target, GL_TEXTURE_SWIZZLE_R, from[0]);
        Enqueue(glTexParameteri, target, GL_TEXTURE_SWIZZLE_G, from[1]);
        Enqueue(glTexParameteri, target, GL_TEXTURE_SWIZZLE_B, from[2]);
        Enqueue(glTexParameteri, target, GL_TEXTURE_SWIZZLE_A, from[3]);
    }
}

GLuint Texture::GpuData::Framebuffer(const RenderTarget& target) {
    // Built once and kept until Free, which deletes it together with the texture it refers to.
    if (framebuffer) return framebuffer.value;
    // Comes first, as the texture needs its storage before it can be attached.
    const GLuint color = Name(target);
    const GLuint name = framebuffer.Generate(glGenFramebuffers);
    Enqueue(glBindFramebuffer, GL_FRAMEBUFFER, name);
    Enqueue(glFramebufferTexture2D, GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
    if (target.HasDepth()) {
        const GLuint depth = depthBuffer.Generate(glGenRenderbuffers);
        Enqueue(glBindRenderbuffer, GL_RENDERBUFFER, depth);
        // Depth and stencil share one renderbuffer. It has the size of the target, since
        // attachments should match, and it can't be sampled.
        Enqueue(glRenderbufferStorage, GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, target.Width(), target.Height());
        Enqueue(glFramebufferRenderbuffer, GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER,
                depth);
    }
    // The framebuffer was bound here without going through Gl, whose remembered state no longer
    // holds.
    Gl::InvalidateCache();
    return name;
}

// --- Targets

RenderTarget::RenderTarget(int width, int height, PixelFormat format, bool depth) : depth(depth) {
    options.width = std::max(1, width);
    options.height = std::max(1, height);
    options.format = format;
    // Otherwise sampling near an edge would blend in pixels from the opposite side.
    SetWrap(TextureWrap::Clamp);
}

// The caller owns the target for as long as it holds the pointer; dropping it gives the target
// back. Nothing is cleared in between, so a reused one still shows its last content.
std::shared_ptr<RenderTarget> RenderTarget::Temporary(int width, int height, PixelFormat format, bool depth) {
    // Those that only the pool holds are free. A few are kept; sizes seldom change.
    static auto& pool = *new std::vector<std::shared_ptr<RenderTarget>>;
    constexpr std::size_t kKept = 16;
    for (auto& target : pool) {
        // All four properties must match, as a target is never resized here.
        if (target.use_count() == 1 && target->Width() == width && target->Height() == height &&
            target->Format() == format && target->HasDepth() == depth)
            return target;
    }
    // At 16 one idle target makes room for the new one. If all are in use the pool grows instead,
    // so a request never fails for lack of a place.
    if (pool.size() >= kKept) {
        const auto idle = std::find_if(pool.begin(), pool.end(),
                                       [](const auto& target) { return target.use_count() == 1; });
        if (idle != pool.end()) pool.erase(idle);
    }
    return pool.emplace_back(std::make_shared<RenderTarget>(width, height, format, depth));
}

}  // namespace engine

ENGINE_MEMBERS(engine::Texture, engine::Asset) {}
ENGINE_MEMBERS(engine::RenderTarget, engine::Texture) {}
