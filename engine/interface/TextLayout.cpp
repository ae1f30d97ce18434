/*
 * Turns text into placed glyphs in two stages. Set does the expensive one: it cuts paragraphs into
 * runs of one face, span, direction and script, and shapes them with HarfBuzz into advances for a
 * font size of 1. Place then breaks lines and positions glyphs for one box, and can be repeated
 * for other sizes without shaping again. Measure and FittingSize go through Place too and
 * overwrite its results, so a final Place has to follow them. The caret and hit tests answer for
 * whatever was placed last.
 */
#include "engine/interface/TextLayout.h"

#include <algorithm>
#include <cmath>
#include <hb.h>
#include <unicode/ubidi.h>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/utf16.h>

#include "engine/base/Log.h"
#include "engine/interface/Font.h"

namespace engine {
namespace {

/// Where lines may break, by the rules of the interface's language.
UBreakIterator* LineBreaks() {
    // Kept between calls and reopened when the language changes. All layouts share it and move it,
    // so text can't be laid out on two threads at once.
    static UBreakIterator* breaks = nullptr;
    static std::string language;
    if (!breaks || language != TextLanguage()) {
        if (breaks) ubrk_close(breaks);
        language = TextLanguage();
        UErrorCode error = U_ZERO_ERROR;
        // "lw=phrase" keeps Japanese words whole; other languages ignore it.
        breaks = ubrk_open(UBRK_LINE, (language + "@lw=phrase").c_str(), nullptr, 0, &error);
        if (U_FAILURE(error)) throw Error("the rules for line breaks are missing");
    }
    return breaks;
}

/// Letters without script of their own (digits, points) join the script around them.
bool HasScript(hb_script_t script) {
    return script != HB_SCRIPT_COMMON && script != HB_SCRIPT_INHERITED && script != HB_SCRIPT_UNKNOWN;
}

bool IsHangul(char16_t c) {
    // Whole syllables; single jamo lie outside this range.
    return c >= 0xAC00 && c <= 0xD7A3;
}
/// Japanese words end in hiragana, which the rules often take for a new word.
bool ContinuesWord(std::u16string_view text, std::size_t at) {
    // Reads the character before, so `at` must not be 0.
    return text[at] >= 0x3041 && text[at] <= 0x309F && u_isalpha(text[at - 1]);
}
bool IsBlank(char16_t c) {
    // Includes the ideographic and the zero width space. A no-break space is missing, so it does
    // count towards a line's width.
    return c == ' ' || c == '\t' || c == '\n' || c == 0x3000 || c == 0x200B;
}

/// Right-to-left scripts and directional controls: only these need the bidirectional algorithm.
bool MayBeRightToLeft(char16_t c) {
    // The text is tested by UTF-16 units, so the last four are the high surrogates of
    // right-to-left scripts beyond the first plane. A false hit costs time but does no harm, as
    // the levels are then computed properly.
    return (c >= 0x590 && c < 0x900) || (c >= 0xFB1D && c < 0xFEFF) || (c >= 0x200E && c <= 0x202E) ||
           (c >= 0x2066 && c <= 0x2069) || c == 0xD802 || c == 0xD803 || c == 0xD83A || c == 0xD83B;
}

/// Labels are often made exactly as large as their text, so rounding must not make it overflow.
constexpr float kFitTolerance = 1.0001f;
constexpr char32_t kEllipsis = 0x2026;
/// Languages stack no more accents on a letter; those of pranksters would cover the lines above.
constexpr int kMaxAccents = 2;

}  // namespace

// Lines, glyphs and character boxes still belong to the old text after this; Place has to run
// before they are read.
void TextLayout::Set(std::u16string newText, std::vector<TextSpan> newSpans,
                     std::shared_ptr<const Font> newFont) {
    text = std::move(newText);
    spans = std::move(newSpans);
    font = std::move(newFont);
    shaped.clear();
    runs.clear();
    // One entry for each UTF-16 unit. Line breaks are not shaped and keep 0.
    advances.assign(text.size(), 0);
    hasRightToLeft = std::ranges::any_of(text, MayBeRightToLeft);
    for (int begin = 0; begin < int(text.size());) {
        int end = int(text.find(u'\n', std::size_t(begin)));
        // A failed search becomes -1 in the cast.
        if (end < 0) end = int(text.size());
        if (end > begin) ShapeParagraph(begin, end);
        begin = end + 1;
    }
}

// HarfBuzz shapes a piece of text with one face, script and direction, so a change in any of them,
// or of the span, ends the run.
void TextLayout::ShapeParagraph(int begin, int end) {
    std::vector<UBiDiLevel> levels;
    if (hasRightToLeft) {
        UErrorCode error = U_ZERO_ERROR;
        UBiDi* bidi = ubidi_open();
        // The first letter with a direction decides that of the paragraph; without one it is left
        // to right.
        ubidi_setPara(bidi, text.data() + begin, end - begin, UBIDI_DEFAULT_LTR, nullptr, &error);
        const UBiDiLevel* found = ubidi_getLevels(bidi, &error);
        // Copied, as the levels belong to `bidi`, which is closed next. If it fails they stay
        // empty and the paragraph is taken as left to right.
        if (U_SUCCESS(error)) levels.assign(found, found + (end - begin));
        ubidi_close(bidi);
    }
    const auto levelAt = [&](int at) {
        return levels.empty() ? UBiDiLevel(0) : levels[std::size_t(at - begin)];
    };

    // The last span that begins at or before the paragraph, -1 if there is none. This relies on
    // the spans being sorted by their beginning.
    int span = -1;
    for (int i = 0; i < int(spans.size()) && spans[std::size_t(i)].begin <= begin; ++i)
        span = i;

    Run run{begin, begin, 0, 0, levelAt(begin), span, 1};
    // Null differs from any face, so the first character sets up the run; `finish` ignores the
    // empty one before it.
    const Typeface* face = nullptr;
    hb_script_t script = HB_SCRIPT_COMMON;
    const auto finish = [&](int at) {
        if (at == run.begin) return;
        run.end = at;
        run.size = run.span < 0 ? 1 : SpanAt(run.span)->size;
        ShapeRun(run, *face);
    };
    for (int at = begin; at < end;) {
        int next = at;
        char32_t c;
        // Reads a surrogate pair as one character, so a run can't begin in its middle.
        U16_NEXT(text.data(), next, end, c);
        int newSpan = run.span;
        while (newSpan + 1 < int(spans.size()) && spans[std::size_t(newSpan + 1)].begin <= at)
            ++newSpan;
        const Font& family = newSpan >= 0 && SpanAt(newSpan)->bold ? font->Bold() : *font;

        // Accents and joiners stay with the letter before them, spaces with the face before them.
        const bool joins = at > run.begin && newSpan == run.span &&
                           (u_hasBinaryProperty(UChar32(c), UCHAR_GRAPHEME_EXTEND) || c == 0x200D);
        // A space after fallback text would otherwise go back to the first face and split the run.
        // A new span still chooses anew, since it may be bold.
        const bool keepsFace = joins || (face && newSpan == run.span && c == ' ');
        const Typeface* newFace = keepsFace ? face : &family.FaceFor(c);
        const hb_script_t own = hb_unicode_script(hb_unicode_funcs_get_default(), c);
        // In Latin text followed by digits and then Cyrillic, the digits stay with the Latin run
        // and the first Cyrillic letter begins a new one.
        const bool otherScript = HasScript(own) && HasScript(script) && own != script;
        if (newFace != face || newSpan != run.span || levelAt(at) != run.level || (otherScript && !joins)) {
            finish(at);
            run = {at, at, 0, 0, levelAt(at), newSpan, 1};
            face = newFace;
            script = HB_SCRIPT_COMMON;
        }
        if (HasScript(own)) script = own;
        at = next;
    }
    finish(end);
}

void TextLayout::ShapeRun(const Run& given, const Typeface& face) {
    static hb_buffer_t* const buffer = hb_buffer_create();
    Run run = given;
    hb_buffer_clear_contents(buffer);
    // The whole text is passed with the run marked in it: letters at its edges are shaped by their
    // neighbors, as Arabic needs, and the clusters come back as indices into the whole text.
    hb_buffer_add_utf16(buffer, reinterpret_cast<const std::uint16_t*>(text.data()), int(text.size()),
                        unsigned(run.begin), run.end - run.begin);
    static std::string known;
    static hb_language_t language = nullptr;
    if (known != TextLanguage() || !language) {
        known = TextLanguage();
        language = hb_language_from_string(known.c_str(), -1);
    }
    // This supplies the script. Its guesses for language and direction are replaced just below, so
    // the order matters.
    hb_buffer_guess_segment_properties(buffer);
    hb_buffer_set_language(buffer, language);
    hb_buffer_set_direction(buffer, run.level % 2 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_shape(face.Shaper(), buffer, nullptr, 0);

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
    run.firstGlyph = int(shaped.size());
    // Brings the shaper's units to a font size of 1, times the factor of the span.
    const float unit = run.size / Typeface::kShapingUnits;
    int accents = 0;
    for (unsigned i = 0; i < count; ++i) {
        const int character = int(infos[i].cluster);
        const float advance = float(positions[i].x_advance) * unit;
        // A glyph without advance in the cluster of the one before it. A letter with four accents
        // keeps two; the skipped ones have no width, so nothing else moves.
        const bool isAccent = i > 0 && infos[i].cluster == infos[i - 1].cluster && advance == 0;
        accents = isAccent ? accents + 1 : 0;
        if (accents > kMaxAccents) continue;
        shaped.push_back({&face,
                          infos[i].codepoint,
                          character,
                          advance,
                          {float(positions[i].x_offset) * unit, float(positions[i].y_offset) * unit}});
        // Glyphs of one cluster add up on its first character. If "fi" becomes one glyph 0.6 wide,
        // f gets 0.6 and i gets 0, and code below takes a 0 to mean that the character can't be
        // parted from the one before.
        advances[std::size_t(character)] += advance;
    }
    run.endGlyph = int(shaped.size());
    runs.push_back(run);
}

// For a font size of 1; callers multiply by the size or divide the width they compare it with.
float TextLayout::WidthOf(int begin, int end) const {
    float width = 0;
    for (int i = begin; i < end; ++i)
        width += advances[std::size_t(i)];
    return width;
}

// Blanks at the end of a line may hang over it, so they neither cause a break nor shift aligned
// text.
int TextLayout::TrimmedEnd(int begin, int end) const {
    while (end > begin && IsBlank(text[std::size_t(end - 1)]))
        --end;
    return end;
}

void TextLayout::Break(float size, float width) {
    lines.clear();
    int begin = 0;
    // Runs at least once, so empty text still has one line and a final line break adds an empty
    // one. Place and Measure rely on `lines` not being empty.
    for (;;) {
        int end = int(text.find(u'\n', std::size_t(begin)));
        const bool last = end < 0;
        if (last) end = int(text.size());
        BreakParagraph(begin, end, width / size);
        if (last) break;
        begin = end + 1;
    }
}

void TextLayout::FindBreaks(int begin, int end, float maxWidth) {
    UBreakIterator* rules = LineBreaks();
    UErrorCode error = U_ZERO_ERROR;
    ubrk_setText(rules, text.data() + begin, end - begin, &error);
    breaks.clear();
    // Breaks inside a word are collected on trial. With one at 4 in a word that ends at 8, 4 is
    // dropped if the word fits a line and kept if it doesn't.
    std::size_t before = 0;  // the breaks before the current word
    int wordBegin = begin;
    for (int next = ubrk_next(rules); next != UBRK_DONE; next = ubrk_next(rules)) {
        // The rules count from the start of the paragraph, the rest of the code from the start of
        // the text.
        const int at = begin + next;
        // Korean breaks between words, though the general rules allow it between syllables.
        if (at < end && IsHangul(text[std::size_t(at - 1)]) && IsHangul(text[std::size_t(at)])) continue;
        if (at < end && ContinuesWord(text, std::size_t(at))) {
            breaks.push_back(at);
            continue;
        }
        // Only a word that is wider than a line breaks inside.
        if (WidthOf(wordBegin, TrimmedEnd(wordBegin, at)) <= maxWidth) breaks.resize(before);
        breaks.push_back(at);
        before = breaks.size();
        wordBegin = at;
    }
}

// Fills lines greedily from the breaks found. With characters 1 wide and room for 10, "aaaa bbbb
// cc" reaches 9 after the second word without its space, but 12 with the third, so the line ends
// before "cc".
void TextLayout::BreakParagraph(int begin, int end, float width) {
    const float maxWidth = width * kFitTolerance + 0.001f;
    // Negated so that a width that is not a number, as from 0 / 0, leaves the paragraph on one
    // line.
    if (!(WidthOf(begin, TrimmedEnd(begin, end)) > maxWidth)) {
        lines.push_back({begin, end, 0, 0, 0, 0, 0});
        return;
    }
    FindBreaks(begin, end, maxWidth);
    int lineBegin = begin, lastBreak = begin;
    float lineWidth = 0, sinceBreak = 0;  // up to the last break, and from there
    const auto finishLine = [&](int at) {
        lines.push_back({lineBegin, at, 0, 0, 0, 0, 0});
        lineBegin = at;
    };
    for (const int at : breaks) {
        sinceBreak = WidthOf(lastBreak, at);
        if (lineWidth + WidthOf(lastBreak, TrimmedEnd(lastBreak, at)) > maxWidth) {
            // Without this test, an overlong word at the start of a line would leave an empty line
            // before it.
            if (lastBreak > lineBegin) finishLine(lastBreak);
            lineWidth = 0;
            // A word that is wider than a whole line is broken anywhere.
            if (WidthOf(lineBegin, TrimmedEnd(lineBegin, at)) > maxWidth) {
                float used = 0;
                for (int i = lineBegin; i < TrimmedEnd(lineBegin, at); ++i) {
                    const float advance = advances[std::size_t(i)];
                    // A line takes at least one character, however narrow it is, or this would
                    // never get on. Characters without advance stay with their letter.
                    if (used + advance > maxWidth && i > lineBegin && advance > 0) {
                        finishLine(i);
                        used = 0;
                    }
                    used += advance;
                }
                // Only the rest of the word is on the current line now; the next word continues
                // after it.
                sinceBreak = WidthOf(lineBegin, at);
            }
        }
        lineWidth += sinceBreak;
        lastBreak = at;
    }
    // What follows the last finished line.
    if (lineBegin < end || lines.empty()) finishLine(end);
}

Vector2 TextLayout::Measure(float size, float width, float lineSpacing) {
    Box box;
    box.rect = {0, 0, width, 0};
    box.size = size;
    box.lineSpacing = lineSpacing;
    Place(box);
    float widest = 0;
    for (const Line& line : lines)
        widest = std::max(widest, line.width);
    // y points up, so the first top is the larger one. Empty text has the height of one line.
    return {widest, lines.front().top - lines.back().bottom};
}

// Halves the range between the two sizes until it is at most 0.25 wide: from 10 to 40 that takes
// seven steps. `low` is a size that fitted or minSize itself, which is returned even if it is too
// large.
float TextLayout::FittingSize(const Box& box, float minSize) {
    const auto fits = [&](float size) {
        const Vector2 needed = Measure(size, box.wrap ? box.rect.width : INFINITY, box.lineSpacing);
        return needed.x <= box.rect.width * kFitTolerance && needed.y <= box.rect.height * kFitTolerance;
    };
    if (fits(box.size)) return box.size;
    float low = minSize, high = box.size;
    while (high - low > 0.25f) {
        const float middle = (low + high) / 2;
        (fits(middle) ? low : high) = middle;
    }
    return low;
}

void TextLayout::Place(const Box& box) {
    // Without wrapping only line breaks in the text end a line.
    const float width = box.wrap ? box.rect.width : INFINITY;
    ellipsisAt = -1;
    Break(box.size, width);

    // The first face sets the height of the lines, so a character from a fallback face doesn't
    // push them apart.
    const Typeface& face = *font->Faces().front();
    const auto setHeights = [&] {
        float y = 0;
        for (Line& line : lines) {
            // With spans it starts at 0, so a line entirely in small text becomes lower. A line
            // without runs gets 1 below.
            float largest = spans.empty() ? 1 : 0;
            for (const Run& run : runs) {
                if (run.begin < line.end && run.end > line.begin) largest = std::max(largest, run.size);
            }
            if (largest == 0) largest = 1;
            const float fontSize = largest * box.size;
            line.top = y;
            line.baseline = y - face.Ascent() * fontSize;
            line.bottom = line.baseline - face.Descent() * fontSize;
            // Spacing changes the distance between lines, not their height. With ascent 0.8,
            // descent 0.2, size 20 and spacing 1.5, the first line reaches from 0 to -20 and the
            // second starts at -30.
            y -= (face.Ascent() + face.Descent()) * fontSize * box.lineSpacing;
        }
    };
    setHeights();
    // Needs the heights, and has to come before the total is taken, since it removes lines.
    if (box.overflow == TextOverflow::Ellipsis) Truncate(box);

    const float height = lines.front().top - lines.back().bottom;
    float up = box.rect.y + box.rect.height;
    // In a box of 100, text of 40 moves down by 30. Text that is too high stands out equally at
    // both ends.
    if (box.anchor == TextAnchor::Middle) up -= (box.rect.height - height) / 2;
    if (box.anchor == TextAnchor::Bottom) up -= box.rect.height - height;

    glyphs.clear();
    // One more than there are characters, for the caret behind the last.
    characterBoxes.assign(text.size() + 1, {});
    for (Line& line : lines) {
        line.top += up;
        line.baseline += up;
        line.bottom += up;
        PlaceLine(line, box);
    }
}

void TextLayout::Truncate(const Box& box) {
    const float maxWidth = box.rect.width / box.size * kFitTolerance + 0.001f;
    // The first line stays even if the box is too low for it.
    std::size_t shown = 1;
    while (shown < lines.size() && lines.front().top - lines[shown].bottom <= box.rect.height * kFitTolerance)
        ++shown;
    const bool isTruncated = shown < lines.size();
    lines.resize(shown);
    Line& last = lines.back();
    // Nothing is hidden below, and this line isn't too wide: no ellipsis.
    if (!isTruncated && WidthOf(last.begin, TrimmedEnd(last.begin, last.end)) <= maxWidth) return;

    int end = TrimmedEnd(last.begin, last.end);
    // Room is made for the ellipsis first. With 12 characters and an ellipsis 1 wide each and room
    // for 10, three characters go. In a very narrow box the ellipsis is left alone.
    float width = WidthOf(last.begin, end) + EllipsisWidth();
    while (end > last.begin && width > maxWidth)
        width -= advances[std::size_t(--end)];
    // Not between a letter and its accent.
    while (end > last.begin && end < int(text.size()) && advances[std::size_t(end)] == 0)
        --end;
    last.end = TrimmedEnd(last.begin, end);
    // Also tells PlaceLine to draw it. The line now ends here, so the characters behind it get no
    // glyphs.
    ellipsisAt = last.end;
}

float TextLayout::EllipsisWidth() const {
    const Typeface& face = font->FaceFor(kEllipsis);
    // For a font size of 1, like WidthOf; the sizes of spans don't apply to it.
    return float(hb_font_get_glyph_h_advance(face.Shaper(), face.GlyphOf(kEllipsis))) /
           Typeface::kShapingUnits;
}

const std::vector<const TextLayout::Run*>& TextLayout::RunsOf(const Line& line) const {
    // Reused by the next call, so the result must not be kept.
    static std::vector<const Run*> order;
    order.clear();
    for (const Run& run : runs) {
        if (run.begin < line.end && run.end > line.begin) order.push_back(&run);
    }
    if (hasRightToLeft && order.size() > 1) {
        std::vector<UBiDiLevel> levels;
        for (const Run* run : order)
            levels.push_back(run->level);
        std::vector<std::int32_t> positions(levels.size());
        // Gives the runs from left to right: levels 0, 1, 1, 0 become the order 0, 2, 1, 3. Within
        // a run, HarfBuzz has already put the glyphs in that order.
        ubidi_reorderVisual(levels.data(), std::int32_t(levels.size()), positions.data());
        std::vector<const Run*> reordered;
        for (const std::int32_t index : positions)
            reordered.push_back(order[std::size_t(index)]);
        order = reordered;
    }
    return order;
}

void TextLayout::PlaceLine(Line& line, const Box& box) {
    const int end = TrimmedEnd(line.begin, line.end);
    const bool isTruncated = ellipsisAt >= 0 && &line == &lines.back();
    line.width = (WidthOf(line.begin, end) + (isTruncated ? EllipsisWidth() : 0)) * box.size;
    line.left = box.rect.x;
    if (box.align == TextAlign::Center) line.left += (box.rect.width - line.width) / 2;
    if (box.align == TextAlign::Right) line.left += box.rect.width - line.width;

    const std::vector<const Run*>& order = RunsOf(line);
    // Found from its address, so `line` has to be an element of `lines`.
    const int number = int(&line - lines.data());
    float pen = line.left;
    const auto addEllipsis = [&](int span) {
        const Typeface& face = font->FaceFor(kEllipsis);
        glyphs.push_back({&face, face.GlyphOf(kEllipsis), {pen, line.baseline}, box.size, line.end, span});
        pen += EllipsisWidth() * box.size;
    };
    // Right-to-left text ends on the left; its trailing spaces lie outside the line.
    const bool endsLeft = !order.empty() && order.front()->level % 2 && order.front()->end >= line.end;
    // Starts left of the line by the width of those spaces, so the first visible glyph lands on
    // its edge.
    if (endsLeft) pen -= WidthOf(end, line.end) * box.size;
    if (endsLeft && isTruncated) addEllipsis(order.front()->span);
    for (const Run* run : order) {
        for (int i = run->firstGlyph; i < run->endGlyph; ++i) {
            const Shaped& glyph = shaped[std::size_t(i)];
            // A run may stretch over several lines.
            if (glyph.character < line.begin || glyph.character >= line.end) continue;
            const float advance = glyph.advance * box.size;
            CharacterBox& bounds = characterBoxes[std::size_t(glyph.character)];
            // The first glyph of a character sets where its box begins; further ones widen it.
            if (bounds.width == 0) bounds = {pen, 0, number, run->level % 2 != 0};
            bounds.width += advance;
            // The advance already contains the factor of the span, the font size needs it here.
            glyphs.push_back({glyph.face,
                              glyph.glyph,
                              {pen + glyph.offset.x * box.size, line.baseline + glyph.offset.y * box.size},
                              run->size * box.size,
                              glyph.character,
                              run->span});
            pen += advance;
        }
    }
    if (isTruncated && !endsLeft) addEllipsis(order.empty() ? -1 : order.back()->span);
    // Characters that were drawn together with an earlier one stand at its end.
    float x = line.left;
    for (int i = line.begin; i < line.end; ++i) {
        CharacterBox& bounds = characterBoxes[std::size_t(i)];
        // This gives them the number of their line as well, which CharacterRect needs.
        if (bounds.width == 0) bounds = {x, 0, number};
        x = bounds.After();
    }
    if (line.end == int(text.size())) characterBoxes.back() = {x, 0, number};
}

int TextLayout::CharacterAt(Vector2 point) const {
    for (const Line& line : lines) {
        // Edges are half open, so a point between two lines or characters hits just one. A point
        // beside the text gives -1.
        if (point.y < line.bottom || point.y >= line.top) continue;
        for (int i = line.begin; i < line.end; ++i) {
            const CharacterBox& bounds = characterBoxes[std::size_t(i)];
            if (point.x >= bounds.x && point.x < bounds.x + bounds.width) return i;
        }
    }
    return -1;
}

int TextLayout::CaretIndexNear(Vector2 point) const {
    if (lines.empty()) return 0;
    const Line* line = &lines.back();
    for (const Line& other : lines) {
        // Lines go from top to bottom, so a point above them takes the first, and one below them
        // keeps the last.
        if (point.y >= other.bottom) {
            line = &other;
            break;
        }
    }
    const bool isLast = line == &lines.back();
    int best = line->begin;
    float distance = INFINITY;
    for (int i = line->begin; i <= line->end; ++i) {
        // The gap after a wrapped line's last character belongs to the next line.
        if (i == line->end && !isLast && i > line->begin && text[std::size_t(i)] != u'\n') break;
        // The caret can't stand inside a ligature or between a letter and its accent.
        if (i > line->begin && i < line->end && characterBoxes[std::size_t(i)].width == 0) continue;
        const float offset = std::abs(CaretRect(i).x - point.x);
        if (offset < distance) {
            distance = offset;
            best = i;
        }
    }
    return best;
}

Rect TextLayout::CaretRect(int caret) const {
    if (lines.empty()) return {};
    caret = std::clamp(caret, 0, int(text.size()));
    const Line* line = &lines.back();
    for (const Line& other : lines) {
        // The end of a wrapped line is the start of the next, so the caret goes there. In
        // "ab\ncd", 2 stays behind "b" on the first line and 3 begins the second.
        if (caret <= other.end &&
            (caret < other.end || &other == &lines.back() || text[std::size_t(caret)] == u'\n')) {
            line = &other;
            break;
        }
    }
    float x = line->left;
    if (caret < line->end) {
        x = characterBoxes[std::size_t(caret)].Before();
    } else if (line->end > line->begin) {
        // Behind the last character; on an empty line the caret stays at the left edge that
        // alignment gave it.
        x = characterBoxes[std::size_t(line->end - 1)].After();
    }
    return {x, line->bottom, 0, line->top - line->bottom};
}

Rect TextLayout::CharacterRect(int character) const {
    // An index out of range is brought to the nearest end, and the text's length finds the extra
    // box behind the last character.
    const CharacterBox& bounds = characterBoxes[std::size_t(std::clamp(character, 0, int(text.size())))];
    const Line& line = lines[std::size_t(bounds.line)];
    return {bounds.x, line.bottom, bounds.width, line.top - line.bottom};
}

}  // namespace engine
