// Text shaped into glyphs, broken into lines and placed in a box. It needs no GPU.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/interface/Markup.h"

namespace engine {

class Font;
class Typeface;

ENGINE_ENUM(TextAlign, Left, Center, Right)
ENGINE_ENUM(TextAnchor, Top, Middle, Bottom)
ENGINE_ENUM(TextOverflow,
            Visible,   // goes on outside of the box
            Ellipsis)  // is truncated with an ellipsis

/// Shaping happens once for a text (Set), placing again for each size or box (Place): that is much cheaper.
class TextLayout {
public:
    struct Glyph {
        const Typeface* face;
        std::uint32_t glyph;
        Vector2 pen;    // on the baseline
        float size;     // font size
        int character;  // the first one that it shows
        int span;       // index into the text's spans, -1 before the first
    };
    struct Line {
        int begin, end;     // characters
        float left, width;  // without the spaces at its end
        float bottom, baseline, top;
    };
    struct Box {
        Rect rect;
        float size = 24;  // font size
        float lineSpacing = 1;
        bool wrap = true;
        TextOverflow overflow = TextOverflow::Visible;
        TextAlign align = TextAlign::Left;
        TextAnchor anchor = TextAnchor::Top;
        friend bool operator==(const Box&, const Box&) = default;
    };

    void Set(std::u16string text, std::vector<TextSpan> spans, std::shared_ptr<const Font> font);
    const std::u16string& Text() const { return text; }
    const std::vector<TextSpan>& Spans() const { return spans; }

    /// How large the text is at that font size, when its lines may be that wide.
    Vector2 Measure(float size, float width = INFINITY, float lineSpacing = 1);

    void Place(const Box& box);
    /// The largest size up to the box's, down to `minSize`, with which the text fits into the box.
    float FittingSize(const Box& box, float minSize);

    std::span<const Glyph> Glyphs() const { return glyphs; }
    std::span<const Line> Lines() const { return lines; }
    /// The character drawn at that place, -1 when there is none.
    int CharacterAt(Vector2 point) const;
    /// The nearest caret position, 0 before the first character.
    int CaretIndexNear(Vector2 point) const;
    /// The caret at that position: a rectangle without width, as high as its line.
    Rect CaretRect(int caret) const;
    /// The rectangle of one character, as high as its line.
    Rect CharacterRect(int character) const;

private:
    struct Shaped {  // in em
        const Typeface* face;
        std::uint32_t glyph;
        int character;
        float advance;
        Vector2 offset;
    };
    struct Run {  // shaped in one go: one face, one direction, one span
        int begin, end;
        int firstGlyph, endGlyph;
        std::uint8_t level;  // bidi embedding level; odd is right to left
        int span;
        float size;
    };
    struct CharacterBox {  // of a character, in the box
        float x = 0, width = 0;
        int line = 0;
        bool isReversed = false;  // read from right to left
        /// Where a caret stands before or behind it.
        float Before() const { return isReversed ? x + width : x; }
        float After() const { return isReversed ? x : x + width; }
    };

    void ShapeParagraph(int begin, int end);
    void ShapeRun(const Run& run, const Typeface& face);
    void Break(float size, float width);
    void BreakParagraph(int begin, int end, float width);
    /// Where the paragraph's lines may break, and its end.
    void FindBreaks(int begin, int end, float maxWidth);
    float WidthOf(int begin, int end) const;
    int TrimmedEnd(int begin, int end) const;
    void Truncate(const Box& box);
    void PlaceLine(Line& line, const Box& box);
    /// The width of the ellipsis, in em.
    float EllipsisWidth() const;
    /// From left to right.
    const std::vector<const Run*>& RunsOf(const Line& line) const;
    const TextSpan* SpanAt(int index) const { return index < 0 ? nullptr : &spans[std::size_t(index)]; }

    std::u16string text;
    std::vector<TextSpan> spans;
    std::shared_ptr<const Font> font;
    std::vector<Shaped> shaped;
    std::vector<Run> runs;
    std::vector<float> advances;  // per character, in em
    bool hasRightToLeft = false;

    std::vector<int> breaks;  // of the paragraph that is being broken
    std::vector<Line> lines;
    std::vector<Glyph> glyphs;
    std::vector<CharacterBox> characterBoxes;
    int ellipsisAt = -1;  // the character at which a truncated line ends; -1 for none
};

}  // namespace engine
