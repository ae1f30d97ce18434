// The pictures of all glyphs that texts show, made when a glyph is first needed.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

class Texture;
class Typeface;

/// Each glyph is stored as distances to its edge (see ShapeVertex), so one picture serves all sizes.
class GlyphAtlas {
public:
    /// One for the whole interface.
    static GlyphAtlas& Get();
    explicit GlyphAtlas(int size = 2048);
    ~GlyphAtlas();

    struct Glyph {
        Rect box;    // from the pen on the baseline, for letters of size 1; without size for a blank
        Rect place;  // in the texture, 0..1
    };
    /// May make room by dropping all others: then Version grows, and texts have to be meshed again.
    const Glyph& Find(const Typeface& face, std::uint32_t glyph);
    std::uint32_t Version() const { return version; }
    const std::shared_ptr<Texture>& GetTexture() const { return texture; }

    /// A place in the texture (0..1) that lies deep inside of a shape, for plain colours.
    static constexpr Vector2 kSolid = {1.0f / 512, 1.0f / 512};
    /// How far a contour may reach from the letters' edge, for letters of size 1.
    static constexpr float kReach = 8.0f / 48.0f;
    /// The stored distance (see ShapeVertex::edge) at `outwards` from the edge, for letters of size 1.
    static std::uint8_t Distance(float outwards);

private:
    void Clear();
    Glyph Make(const Typeface& face, std::uint32_t glyph);
    /// The lower left corner of free room; false when there is none.
    bool Place(int width, int height, int& x, int& y);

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
