#include "engine/interface/GlyphAtlas.h"

#include <algorithm>
#include <cstddef>

#include "engine/base/Log.h"
#include "engine/graphics/Texture.h"
#include "engine/interface/Font.h"

namespace engine {
namespace {

constexpr int kEmPixels = 48;      // the font size in the texture
constexpr int kSpread = 8;         // pixels around the edge that hold distances
constexpr int kSupersampling = 2;  // distances are measured at twice the resolution
constexpr int kWindow = kSpread * kSupersampling;

/// Each pixel's squared distance to the edge, estimated from its own coverage.
struct Field {
    int width = 0, height = 0;
    std::vector<float> values;
    float* Row(int y) { return &values[std::size_t(y) * width]; }
    void Reset(int newWidth, int newHeight, float value) {
        width = newWidth;
        height = newHeight;
        values.assign(std::size_t(width) * height, value);
    }
};

/// For every other pixel in every other row of `fine`, the squared distance to the nearest edge, up to the
/// window. `fine` has a margin as wide as the window; the result hasn't.
void FindDistances(Field& fine, Field& result) {
    // A separable distance transform: vertical pass, then horizontal. Even and odd columns are stored apart,
    // so that the inner loops are contiguous and vectorize.
    const int width = (fine.width - 2 * kWindow) / kSupersampling,
              height = (fine.height - 2 * kWindow) / kSupersampling;
    static std::vector<float> column, even, odd;
    column.resize(std::size_t(fine.width));
    even.resize(std::size_t(fine.width / 2 + 1));
    odd.resize(std::size_t(fine.width / 2 + 1));
    result.Reset(width, height, float(2 * kWindow * kWindow));
    for (int row = 0; row < height; ++row) {
        const int y = row * kSupersampling + kWindow;
        std::copy_n(fine.Row(y), fine.width, column.begin());
        for (int d = -kWindow; d <= kWindow; ++d) {
            const float* from = fine.Row(y + d);
            const float extra = float(d * d);
            float* to = column.data();
            for (int x = 0; x < fine.width; ++x) {
                const float value = from[x] + extra;
                to[x] = value < to[x] ? value : to[x];
            }
        }
        for (int x = 0; x < fine.width; ++x)
            (x % 2 ? odd : even)[std::size_t(x / 2)] = column[std::size_t(x)];
        float* to = result.Row(row);
        for (int d = 0; d <= 2 * kWindow; ++d) {
            const float* from = (d % 2 ? odd : even).data() + d / 2;
            const float extra = float((d - kWindow) * (d - kWindow));
            for (int x = 0; x < width; ++x) {
                const float value = from[x] + extra;
                to[x] = value < to[x] ? value : to[x];
            }
        }
    }
}

}  // namespace

GlyphAtlas& GlyphAtlas::Get() {
    static GlyphAtlas& atlas = *new GlyphAtlas;
    return atlas;
}

GlyphAtlas::GlyphAtlas(int size) : size(size) {
    texture = std::make_shared<Texture>(
        TextureOptions{.format = PixelFormat::Alpha, .width = size, .height = size, .readable = true});
    texture->SetPath("glyphs");
    texture->SetWrap(TextureWrap::Clamp);
    Clear();
}

GlyphAtlas::~GlyphAtlas() = default;

std::uint8_t GlyphAtlas::Distance(float outwards) {
    return static_cast<std::uint8_t>(Clamp(128 - outwards / kDistanceRange * 127, 1, 255));
}

const GlyphAtlas::Glyph& GlyphAtlas::Find(const Typeface& face, std::uint32_t glyph) {
    const std::uint64_t key = std::uint64_t(face.Number()) << 32 | glyph;
    const auto known = glyphs.find(key);
    if (known != glyphs.end()) return known->second;
    const Glyph added = Rasterize(face, glyph);  // may empty the table
    return glyphs.emplace(key, added).first->second;
}

GlyphAtlas::Glyph GlyphAtlas::Rasterize(const Typeface& face, std::uint32_t glyph) {
    const Typeface::Bitmap bitmap = face.Rasterize(glyph, kEmPixels * kSupersampling);
    if (bitmap.width == 0 || bitmap.height == 0) return {};

    const int width = (bitmap.width + 2 * kWindow + 1) / kSupersampling;
    const int height = (bitmap.height + 2 * kWindow + 1) / kSupersampling;
    const float far = float(2 * kWindow * kWindow);
    static Field fineOutside, fineInside, outside, inside;
    fineOutside.Reset(width * kSupersampling + 2 * kWindow, height * kSupersampling + 2 * kWindow, far);
    fineInside.Reset(fineOutside.width, fineOutside.height, 0);
    for (int y = 0; y < bitmap.height; ++y) {
        const std::uint8_t* from = &bitmap.pixels[std::size_t(y) * bitmap.width];
        float* toOutside = fineOutside.Row(y + 2 * kWindow) + 2 * kWindow;
        float* toInside = fineInside.Row(y + 2 * kWindow) + 2 * kWindow;
        for (int x = 0; x < bitmap.width; ++x) {
            // The coverage of an edge pixel gives the distance from its centre to the edge.
            const float coverage = float(from[x]) / 255;
            const float out = std::max(0.0f, 0.5f - coverage), in = std::max(0.0f, coverage - 0.5f);
            toOutside[x] = coverage == 0 ? far : out * out;
            toInside[x] = coverage == 1 ? far : in * in;
        }
    }
    FindDistances(fineOutside, outside);
    FindDistances(fineInside, inside);

    int x = 0, y = 0;
    if (!Allocate(width + 1, height + 1, x, y)) {
        Clear();
        if (!Allocate(width + 1, height + 1, x, y)) {
            LogError("A glyph is too large for the interface's texture");
            return {};
        }
    }
    std::vector<std::byte> pixels(std::size_t(width) * height);
    for (int row = 0; row < height; ++row) {
        for (int column = 0; column < width; ++column) {
            const float distance = std::sqrt(inside.Row(row)[column]) - std::sqrt(outside.Row(row)[column]);
            pixels[std::size_t(height - 1 - row) * width + column] =
                std::byte(Clamp(Round(128 + distance / kSupersampling * 127 / kSpread), 0, 255));
        }
    }
    texture->SetPixels(x, y, width, height, pixels);

    // Inset by half a texel so that neighbours don't bleed in. Distances were sampled a quarter of a pixel up
    // and left of the centre.
    const float left = float(bitmap.left - kWindow) / kSupersampling + 0.25f;
    const float bottom = float(bitmap.top + kWindow) / kSupersampling - float(height) + 0.75f;
    return {
        {left / kEmPixels, bottom / kEmPixels, float(width - 1) / kEmPixels, float(height - 1) / kEmPixels},
        {(float(x) + 0.5f) / size, (float(y) + 0.5f) / size, float(width - 1) / size,
         float(height - 1) / size}};
}

void GlyphAtlas::Clear() {
    glyphs.clear();
    shelves.clear();
    top = 0;
    ++version;
    constexpr int kSide = 8;  // around kSolid
    int x = 0, y = 0;
    Allocate(kSide, kSide, x, y);
    const std::vector<std::byte> solid(kSide * kSide, std::byte(255));
    texture->SetPixels(x, y, kSide, kSide, solid);
}

bool GlyphAtlas::Allocate(int width, int height, int& x, int& y) {
    constexpr int kMaxWaste = 12;  // pixels by which a shelf may be higher than needed
    Shelf* best = nullptr;
    for (Shelf& shelf : shelves) {
        if (shelf.used + width <= size && height <= shelf.height && height > shelf.height - kMaxWaste &&
            (!best || shelf.height < best->height))
            best = &shelf;
    }
    if (!best) {
        const int rounded = (height + 7) / 8 * 8;
        if (top + rounded > size || width > size) return false;
        shelves.push_back({top, rounded, 0});
        top += rounded;
        best = &shelves.back();
    }
    x = best->used;
    y = best->y;
    best->used += width;
    return true;
}

}  // namespace engine
