// Typefaces, and the fonts that are made of them.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/Asset.h"

struct hb_font_t;

namespace engine {

class Culture;

/// One face of a font file. The file stays on the disk and is read where it is needed, so a large one costs
/// little memory.
class Typeface {
public:
    /// "/usr/share/fonts/.../Some.ttf", or "Some.ttc#2" for another face of a collection. Shared by all who
    /// use it; throws when the file is missing or damaged.
    static std::shared_ptr<Typeface> Open(const std::string& file);
    ~Typeface();
    Typeface(const Typeface&) = delete;
    Typeface& operator=(const Typeface&) = delete;

    /// Different for each face that is open.
    std::uint32_t Number() const { return number; }
    /// The glyph that shows a character, 0 when it has none.
    std::uint32_t GlyphOf(char32_t character) const;
    /// Metrics relative to the baseline, in em.
    float Ascent() const { return ascent; }
    float Descent() const { return descent; }

    /// A glyph's coverage, rows from the top down.
    struct Bitmap {
        int width = 0, height = 0;
        int left = 0, top = 0;  // from the pen to its upper left corner, up being positive
        std::vector<std::uint8_t> pixels;
    };
    /// At that font size in pixels.
    Bitmap Rasterize(std::uint32_t glyph, int pixels) const;

    /// The HarfBuzz font. It measures in thousandths of an em (kShapingUnits).
    hb_font_t* Shaper() const;
    static constexpr float kShapingUnits = 1000;

private:
    struct Files;
    Typeface() = default;
    std::unique_ptr<Files> files;
    std::uint32_t number = 0;
    float ascent = 0, descent = 0;
};

/// A fallback chain of typefaces. In content:
///     {"files": ["/usr/share/fonts/.../Roboto-Regular.ttf", "/usr/share/fonts/.../NotoSansCJK-Regular.ttc"],
///      "bold": "fonts/bold"}
class Font : public Asset {
    ENGINE_CLASS(Font)
public:
    Font() = default;
    explicit Font(std::vector<std::string> files, std::shared_ptr<Font> bold = nullptr);

    /// Never empty: files that cannot be read are logged and left out, and something else stands in.
    const std::vector<std::shared_ptr<Typeface>>& Faces() const;
    /// The first face that has the character, else the first one, which then shows its missing-glyph box.
    const Typeface& FaceFor(char32_t character) const;
    /// For text between <b> and </b>; this font itself when it has no other.
    const Font& Bold() const { return bold ? *bold : *this; }

    /// The font of text that names none.
    static const std::shared_ptr<Font>& Default();

private:
    std::vector<std::string> files;
    std::shared_ptr<Font> bold;
    mutable std::vector<std::shared_ptr<Typeface>> faces;
};

/// The language of the interface, "ja" or "zh-Hans": the same characters look different and lines break at
/// other places. Texts follow in the next frame.
void SetTextLanguage(std::string_view tag);
const std::string& TextLanguage();
/// For its capitals; numbers and dates follow the device's culture.
const Culture& TextCulture();
/// Grows with every change of the language or the default font.
std::uint32_t TextLanguageVersion();

}  // namespace engine
