/*
 * Checks how text is broken into lines, shaped into glyphs, placed in a box and searched by
 * position, along with the markup, fonts and glyph atlas behind it. Most layout tests go through
 * one helper that lays out a string at size 20 and returns the finished layout, so no canvas or
 * world is needed. Character and caret indices count UTF-16 units of the text. The language is
 * shared state, so a test that changes it puts the old one back.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/base/tests/LogRecorder.h"
#include "engine/interface/Font.h"
#include "engine/interface/GlyphAtlas.h"
#include "engine/interface/TextLayout.h"

namespace engine {
namespace {

// Cuts the line out before converting, because its begin and end count UTF-16 units and would not
// fit the UTF-8 string.
std::string Part(const TextLayout& layout, const TextLayout::Line& line) {
    return ToUtf8(std::u16string_view(layout.Text())
                      .substr(std::size_t(line.begin), std::size_t(line.end - line.begin)));
}

// The width and size of a given box are overwritten; a height of 0 becomes 1000, so that short
// texts have room. INFINITY as the width keeps a text without line breaks on one line.
TextLayout Placed(std::string_view text, float width, TextLayout::Box box = {}) {
    TextLayout layout;
    layout.Set(ToUtf16(text), {}, Font::Default());
    box.rect.width = width;
    if (box.rect.height == 0) box.rect.height = 1000;
    box.size = 20;
    layout.Place(box);
    return layout;
}

/// Lines joined by "|", without the blanks at their ends.
std::string Lines(std::string_view text, float width) {
    const TextLayout layout = Placed(text, width);
    std::string joined;
    for (const TextLayout::Line& line : layout.Lines()) {
        std::string part = Part(layout, line);
        // A line keeps the blank at which it was broken, so the blank is removed for comparison.
        while (part.ends_with(' '))
            part.pop_back();
        joined += (joined.empty() ? "" : "|") + part;
    }
    return joined;
}

TEST(TextLayout, BreaksLinesByTheRulesOfEachScript) {
    // Without a width that fits, the break moves to the next best place: between words, between
    // characters where the script allows it, and inside a word as a last resort. The text with
    // three line feeds makes four lines, of which the second and the last are empty.
    struct {
        const char *text, *lines;
        float width;
    } const cases[] = {
        {"Enemy tank destroyed", "Enemy tank|destroyed", 100},
        {"Вражеский танк уничтожен", "Вражеский|танк|уничтожен", 95},
        {"Bạn đã phá hủy xe tăng", "Bạn đã phá|hủy xe tăng", 100},
        {"敌方坦克已被你击毁，前进", "敌方坦克已|被你击毁，|前进", 100},  // no comma begins a line
        {"敵の戦車を破壊しました。前進", "敵の戦車を|破壊しまし|た。前進", 100},
        {"적 전차를 파괴했습니다", "적 전차를|파괴했습니다", 130},  // between words
        {"one\n\ntwo\n", "one||two|", 100},
        {"Donaudampfschiff", "Donaudam|pfschiff", 90},  // too long for any line
        {"", "", 100},
    };
    for (const auto& [text, lines, width] : cases)
        EXPECT_EQ(Lines(text, width), lines);

    // In Japanese the breaks fall between phrases, unlike in the same sentence above, where one
    // came inside a word.
    const std::string language = TextLanguage();
    SetTextLanguage("ja");
    EXPECT_EQ(Lines("敵の戦車を破壊しました。前進", 130), "敵の戦車を|破壊|しました。|前進")
        << "between phrases";
    EXPECT_EQ(Lines("敵の戦車を破壊しました。前進しています", 165),
              "敵の戦車を|破壊しました。|前進しています")
        << "not inside a word that fits";
    SetTextLanguage(language);
}

TEST(TextLayout, HasGlyphsForEveryLanguageOfTheGame) {
    for (const char* text : {"Größe", "Привет, ёж", "çà et là œuvre", "è già", "¡señor!", "战车",
                             "戦車はよい", "전차", "Đã phá hủy của kẻ địch",
                             // and for what players write in the chat
                             "สวัสดี", "नमस्ते", "😀👍🔥🎉❤️"}) {
        const TextLayout layout = Placed(text, INFINITY);
        // Glyph 0 is what a font uses for a character it lacks.
        for (const TextLayout::Glyph& glyph : layout.Glyphs())
            EXPECT_NE(glyph.glyph, 0u) << text << " at " << glyph.character;
    }
    // What no font has still shows a box.
    const TextLayout unknown = Placed("\U0001F9FF", INFINITY);
    ASSERT_EQ(unknown.Glyphs().size(), 1u);
    EXPECT_GT(GlyphAtlas::Get().Find(*unknown.Glyphs()[0].face, unknown.Glyphs()[0].glyph).box.width, 0);
}

TEST(TextLayout, StacksNoMoreAccentsThanLanguagesDo) {
    const auto glyphs = [](const std::string& text) { return Placed(text, INFINITY).Glyphs().size(); };
    std::string accents;
    for (int i = 0; i < 30; ++i)
        accents += "\u030B";
    // Besides "H" and "i" at most two glyphs may remain of the 30 accents. The Thai syllable below
    // needs all three of its own.
    EXPECT_LE(glyphs("H" + accents + "i"), 4u);
    EXPECT_EQ(glyphs("ที่"), 3u);
}

TEST(TextLayout, OrdersBidirectionalText) {
    const TextLayout layout = Placed("a שלום b", INFINITY);
    // The first letter of the word stands at its right.
    EXPECT_GT(layout.CharacterRect(2).x, layout.CharacterRect(5).x);
    // The word is characters 2 to 5 and runs from right to left, but the "b" after it still stands
    // to its right.
    EXPECT_GT(layout.CharacterRect(7).x, layout.CharacterRect(2).x);

    // Each letter stands before the last one, and so does the caret behind it.
    const TextLayout lines = Placed("שלום עולם", 60);
    ASSERT_EQ(lines.Lines().size(), 2u);
    const float width = lines.Lines()[0].width;
    // Caret 0 is at the right end of the first line, caret 1 at the left edge of the first letter,
    // and caret 9, behind the last letter, at the left end of the second line.
    EXPECT_NEAR(lines.CaretRect(0).x, width, 0.01) << "the blank at its end moves no line";
    EXPECT_NEAR(lines.CaretRect(1).x, lines.CharacterRect(0).x, 0.01);
    EXPECT_NEAR(lines.CaretRect(9).x, 0, 0.01);
    EXPECT_EQ(lines.CaretIndexNear({width - 1, lines.Lines()[0].baseline}), 0);
}

TEST(TextLayout, AlignsAndTruncatesInItsBox) {
    TextLayout::Box box;
    box.rect.height = 30;
    box.align = TextAlign::Right;
    box.anchor = TextAnchor::Middle;
    TextLayout layout = Placed("Tank", 200, box);
    // The right edge of the line meets the box width of 200, and its middle lies at half the
    // height of 30.
    EXPECT_NEAR(layout.Lines()[0].left + layout.Lines()[0].width, 200, 0.1);
    EXPECT_NEAR((layout.Lines()[0].top + layout.Lines()[0].bottom) / 2, 15, 0.1);

    box.overflow = TextOverflow::Ellipsis;
    layout = Placed("A name that is much too long for its box", 100, box);
    ASSERT_EQ(layout.Lines().size(), 1u);
    EXPECT_LE(layout.Lines()[0].width, 100.1f);
    // U+2026 is the ellipsis. It is looked up in the glyph's own face, as glyph numbers mean
    // nothing across fonts.
    EXPECT_EQ(layout.Glyphs().back().glyph, layout.Glyphs().back().face->GlyphOf(0x2026));
    layout = Placed("שלום עולם שלום עולם", 100, box);
    // Glyphs are stored from left to right, so the end of a right-to-left line is the first of
    // them.
    EXPECT_EQ(layout.Glyphs().front().glyph, layout.Glyphs().front().face->GlyphOf(0x2026))
        << "it ends on the left";
    EXPECT_LE(layout.Lines()[0].width, 100.1f);

    box.overflow = TextOverflow::Visible;
    // The helper worked on a copy of the box, so size and width have to be set here. The fitting
    // size lies between 8 and 20, and measuring with it must give no more than the height of 30.
    box.size = 20;
    box.rect.width = 100;
    const float size = layout.FittingSize(box, 8);
    EXPECT_LT(size, 20);
    const Vector2 fitted = layout.Measure(size, 100);
    EXPECT_LE(fitted.y, 30.1f);
}

TEST(TextLayout, FindsCharactersAndCaretPositionsUnderThePointer) {
    const TextLayout layout = Placed("Fire at\nwill", 200);
    // Samples the first and last letters of words on both lines. Near its left edge a letter gives
    // its own index, near its right edge the next one.
    for (int i : {0, 3, 5, 8, 11}) {
        const Rect place = layout.CharacterRect(i);
        EXPECT_EQ(layout.CharacterAt(place.Center()), i);
        EXPECT_EQ(layout.CaretIndexNear({place.x + 1, place.Center().y}), i);
        EXPECT_EQ(layout.CaretIndexNear({place.x + place.width - 1, place.Center().y}), i + 1);
        EXPECT_NEAR(layout.CaretRect(i).x, place.x, 0.01);
    }
    EXPECT_EQ(layout.CharacterAt({190, 990}), -1);
    // The point is below the text, so the caret goes to the very end, behind all 12 characters.
    EXPECT_EQ(layout.CaretIndexNear({190, -50}), 12);
}

TEST(Markup, ParsesItsTagsAndKeepsEverythingElseLiteral) {
    const RichText read =
        ParseMarkup("Hi <color=#FF0000>red <b>bold</b></color> <link=\"https://a.b\">site</link>");
    EXPECT_EQ(read.text, u"Hi red bold site");
    ASSERT_EQ(read.links.size(), 1u);
    EXPECT_EQ(read.links[0], "https://a.b");
    ASSERT_EQ(read.spans.size(), 5u);
    // The "Hi" in front has no span, so span 0 is already the red text. The bold span inside it
    // keeps the colour, and the blank after both has none.
    EXPECT_EQ(read.spans[0].color, (Color32{255, 0, 0, 255}));
    EXPECT_TRUE(read.spans[1].bold && read.spans[1].color);
    EXPECT_EQ(read.spans[2].color, std::nullopt);
    EXPECT_EQ(read.spans[3].link, 0);

    // Broken, unknown or unpaired tags stay in the text letter by letter.
    for (const char* literal : {"a < b", "<3 you", "<color=red>x", "</b>", "<size=99>x", "x <b", "<unknown>"})
        EXPECT_EQ(ToUtf8(ParseMarkup(literal).text), literal);
    for (const char* hostile : {"<color=#FF0000>[Admin]</color>", "<<b>>", "<", "<<", "<b><b"}) {
        // Escaped text goes inside real bold tags: it must come out unchanged, and a colour tag in
        // it must not take effect.
        const RichText shown = ParseMarkup("<b>" + EscapeMarkup(hostile) + "</b>");
        EXPECT_EQ(ToUtf8(shown.text), hostile);
        EXPECT_EQ(shown.spans[0].color, std::nullopt);
    }
}

TEST(Font, LogsBadFilesAndFallsBack) {
    // Stands before the font so that it hears what building the font logs. The first path does not
    // exist and the second is no font file; both are reported, in order, and "A" still finds a
    // glyph.
    const LogRecorder log;
    const Font font({"/nowhere/A.ttf", "/etc/hostname"});
    EXPECT_NE(font.FaceFor('A').GlyphOf('A'), 0u);
    EXPECT_THAT(log.Lines(), testing::ElementsAre(testing::HasSubstr("/nowhere/A.ttf"),
                                                  testing::HasSubstr("/etc/hostname")));
}

TEST(GlyphAtlas, MakesRoomWhenItIsFull) {
    GlyphAtlas atlas(128);
    const auto& face = *Font::Default()->Faces().front();
    const std::uint32_t version = atlas.Version();
    // 26 letters are more than this small atlas holds at once. Each must still get a place, and
    // the higher version shows that room was made on the way.
    for (char32_t c = 'A'; c <= 'Z'; ++c)
        EXPECT_GT(atlas.Find(face, face.GlyphOf(c)).uv.width, 0);
    EXPECT_GT(atlas.Version(), version);
    // A blank has nothing to paint, so its box is empty.
    EXPECT_EQ(atlas.Find(face, face.GlyphOf(' ')).box.width, 0);
}

}  // namespace
}  // namespace engine
