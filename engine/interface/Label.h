// Texts in the interface.
#pragma once

#include <array>

#include "engine/interface/Font.h"
#include "engine/interface/Graphic.h"
#include "engine/interface/TextLayout.h"

namespace engine {

/// What plain and rich labels have in common.
class TextGraphic : public Graphic {
    ENGINE_CLASS(TextGraphic)
public:
    const std::string& GetText() const { return text; }
    void SetText(std::string_view value);
    /// Of the letters, in units of the interface.
    float FontSize() const { return fontSize; }
    void SetFontSize(float value);
    void SetWrap(bool on);
    /// Above 0, the text shrinks down to that size until it fits: translations differ in length.
    void SetMinFontSize(float value);
    /// An outline; its width is in em, at most GlyphAtlas::kDistanceRange.
    void SetOutline(float width, Color color);

    LayoutSize MeasureLayout(int axis) override;
    /// The glyphs, lines and character positions, in the rectangle's space.
    const TextLayout& GetLayout();
    /// Marks the text for shaping, layout and drawing.
    void MarkText();

protected:
    TextGraphic() { usesText = true; }
    void Draw(ShapeMesh& mesh) override;
    /// The text to show, with its markup parsed.
    virtual RichText ParseText() const = 0;
    /// The colour of a glyph's four corners, before the label's own opacity counts.
    virtual std::array<Color32, 4> CornerColors(const TextLayout::Glyph& glyph, Color32 baseColor) const;
    /// Shapes the text, unless that is up to date.
    void Shape();

private:
    TextLayout::Box BoxFor(const Rect& rect) const;
    void AddGlyphs(ShapeMesh& mesh, Vector2 offset, std::uint8_t edge, std::uint8_t softness,
                   const Color* overrideColor);

    std::string text;
    std::shared_ptr<Font> font;
    float fontSize = 24, lineSpacing = 1, minFontSize = 0;
    TextAlign align = TextAlign::Left;
    TextAnchor anchor = TextAnchor::Top;
    TextOverflow overflow = TextOverflow::Visible;
    bool wrap = true, bold = false;
    float outlineWidth = 0;
    Color outlineColor = Color::Black();
    Vector2 shadowOffset;  // in em
    float shadowSoftness = 0;
    Color shadowColor = Color::Clear();

    TextLayout layout;
    bool isShaped = false, isPlaced = false;
    TextLayout::Box placedBox;
    std::uint32_t languageVersion = 0;
};

/// Shows its text literally, whatever stands in it.
class Label : public TextGraphic {
    ENGINE_CLASS(Label)
protected:
    RichText ParseText() const override { return {ToUtf16(GetText()), {}, {}}; }
};

/// Interprets markup, see Markup.h. Text from other players must go through EscapeMarkup first.
class RichLabel : public TextGraphic {
    ENGINE_CLASS(RichLabel)
public:
    /// The link under a screen position, -1 for none.
    int LinkAt(Vector2 screen);
    std::size_t LinkCount();
    const std::string& LinkUrl(int link);
    /// The character range of a link: its first character, and the one after its last.
    std::pair<int, int> LinkCharacters(int link);

    /// Whether the character is drawn: blanks are not.
    bool IsVisible(int character);
    /// Its corners: lower left, upper left, upper right, lower right. Changes hold until the text changes.
    std::array<Color32, 4> CharacterColors(int character);
    void SetCharacterColors(int character, const std::array<Color32, 4>& colors);

protected:
    RichText ParseText() const override;
    std::array<Color32, 4> CornerColors(const TextLayout::Glyph& glyph, Color32 baseColor) const override;

private:
    struct ColorOverride {
        int character;
        std::array<Color32, 4> colors;
    };
    mutable std::vector<std::string> links;
    mutable std::vector<ColorOverride> colorOverrides;
};

}  // namespace engine
