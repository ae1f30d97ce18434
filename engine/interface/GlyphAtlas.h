// The glyph cache: one texture, filled on demand.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

class Texture;
class Typeface;

/// Glyphs are stored as signed distance fields (see ShapeVertex), so one image serves all sizes.
class GlyphAtlas {
public:
    /// One for the whole interface.
    static GlyphAtlas& Get();
    explicit GlyphAtlas(int size = 2048);
    ~GlyphAtlas();

    struct Glyph {
        Rect box;  // relative to the pen on the baseline, in em; empty for a blank
        Rect uv;   // in the texture, 0..1
    };
    /// May evict all other glyphs to make room: then Version grows, and texts must rebuild their meshes.
    const Glyph& Find(const Typeface& face, std::uint32_t glyph);
    std::uint32_t Version() const { return version; }
    const std::shared_ptr<Texture>& GetTexture() const { return texture; }

    /// A texture coordinate that is fully opaque, for plain colours.
    static constexpr Vector2 kSolid = {1.0f / 512, 1.0f / 512};
    /// The distance field's range, in em: the widest possible outline.
    static constexpr float kDistanceRange = 8.0f / 48.0f;
    /// The stored value (see ShapeVertex::edge) at `outwards` em from the edge.
    static std::uint8_t Distance(float outwards);

private:
    void Clear();
    Glyph Rasterize(const Typeface& face, std::uint32_t glyph);
    /// Allocates a rectangle by shelf packing; false when the atlas is full.
    bool Allocate(int width, int height, int& x, int& y);

    int size;
    std::shared_ptr<Texture> texture;
    std::unordered_map<std::uint64_t, Glyph> glyphs;
    struct Shelf {
        int y, height, used;
    };
    std::vector<Shelf> shelves;
    int top = 0;
    std::uint32_t version = 1;
};

}  // namespace engine
