/*
 * Turns a label's string into glyph quads in stages that are cached separately. Shape parses the
 * text and hands it to the layout with a font, GetLayout places the glyphs in the rectangle, and
 * Draw writes them to the mesh. MarkText makes both stages stale, while setters that affect less
 * reset less. RichLabel adds links and colours per character, which are replaced or dropped with
 * each new shaping.
 */
#include "engine/interface/Label.h"

#include <algorithm>

#include "engine/interface/GlyphAtlas.h"

ENGINE_MEMBERS(engine::TextGraphic, engine::Graphic) {
    members.Field("text", &TextGraphic::text);
    members.Field("font", &TextGraphic::font);
    members.Field("fontSize", &TextGraphic::fontSize);
    members.Field("minFontSize", &TextGraphic::minFontSize);
    members.Field("lineSpacing", &TextGraphic::lineSpacing);
    members.Field("align", &TextGraphic::align);
    members.Field("anchor", &TextGraphic::anchor);
    members.Field("overflow", &TextGraphic::overflow);
    members.Field("wrap", &TextGraphic::wrap);
    members.Field("bold", &TextGraphic::bold);
    members.Field("outlineWidth", &TextGraphic::outlineWidth);
    members.Field("outlineColor", &TextGraphic::outlineColor);
    members.Field("shadowOffset", &TextGraphic::shadowOffset);
    members.Field("shadowSoftness", &TextGraphic::shadowSoftness);
    members.Field("shadowColor", &TextGraphic::shadowColor);
    members.Property("Text", &TextGraphic::GetText, &TextGraphic::SetText);
    members.Property("FontSize", &TextGraphic::FontSize, &TextGraphic::SetFontSize);
}
ENGINE_MEMBERS(engine::Label, engine::TextGraphic) {}
ENGINE_MEMBERS(engine::RichLabel, engine::TextGraphic) {}

namespace engine {

// --- TextGraphic

void TextGraphic::MarkText() {
    isShaped = isPlaced = false;
    MarkChanged();
    if (IsRunning()) GetRect().MarkLayout();
}

void TextGraphic::SetText(std::string_view value) {
    if (value == text) return;
    text = value;
    MarkText();
}
void TextGraphic::SetFontSize(float value) {
    if (value == fontSize) return;
    fontSize = value;
    MarkText();
}
void TextGraphic::SetWrap(bool on) {
    wrap = on;
    MarkText();
}
void TextGraphic::SetMinFontSize(float value) {
    minFontSize = value;
    // The box that GetLayout compares holds fontSize but not this minimum, so the placement has to
    // be reset by hand. Measuring ignores the minimum too, hence no MarkLayout.
    isPlaced = false;
    MarkChanged();
}
void TextGraphic::SetOutline(float width, Color color) {
    outlineWidth = width;
    outlineColor = color;
    MarkChanged();
}

void TextGraphic::Shape() {
    if (isShaped && languageVersion == TextLanguageVersion()) return;
    languageVersion = TextLanguageVersion();
    RichText parsed = ParseText();
    std::shared_ptr<const Font> used = font ? font : Font::Default();
    // The aliasing pointer refers to the bold face but shares ownership of the font, which stays
    // alive while the layout uses that face.
    if (bold) used = std::shared_ptr<const Font>(used, &used->Bold());
    layout.Set(std::move(parsed.text), std::move(parsed.spans), std::move(used));
    isShaped = true;
    isPlaced = false;
}

TextLayout::Box TextGraphic::BoxFor(const Rect& rect) const {
    return {.rect = rect,
            .size = fontSize,
            .lineSpacing = lineSpacing,
            .wrap = wrap,
            .overflow = overflow,
            .align = align,
            .anchor = anchor};
}

const TextLayout& TextGraphic::GetLayout() {
    Shape();
    TextLayout::Box box = BoxFor(GetRect().LocalRect());
    if (isPlaced && box == placedBox) return layout;
    // Stored before the size shrinks: with font size 24 fitted to 18, the box still says 24 and
    // matches on the next call. Storing 18 would place the text anew each time.
    placedBox = box;
    if (minFontSize > 0) box.size = layout.FittingSize(box, minFontSize);
    layout.Place(box);
    isPlaced = true;
    return layout;
}

LayoutSize TextGraphic::MeasureLayout(int axis) {
    Shape();
    isPlaced = false;  // measuring uses the same lines
    // Width is measured as if the space were endless. Height depends on the current width when the
    // text wraps, so widths must be set first.
    if (axis == 0) return {0, layout.Measure(fontSize, INFINITY, lineSpacing).x, 0};
    return {0, layout.Measure(fontSize, wrap ? GetRect().Width() : INFINITY, lineSpacing).y, 0};
}

std::array<Color32, 4> TextGraphic::CornerColors(const TextLayout::Glyph& glyph, Color32 baseColor) const {
    if (glyph.span >= 0) {
        const TextSpan& span = layout.Spans()[std::size_t(glyph.span)];
        // The span replaces the label's colour but not its opacity, so coloured text fades with
        // the label.
        if (span.color) baseColor = ToColor32(ToColor(*span.color) * Color{1, 1, 1, color.a} * Tint());
    }
    return {baseColor, baseColor, baseColor, baseColor};
}

// Appends a quad for each glyph that has a visible box, from a layout that the caller must have
// brought up to date. offset is in em: 0.1 at glyph size 24 moves the quad by 2.4 units. With
// overrideColor, the colours of spans and characters are ignored, but the label's opacity still
// counts.
void TextGraphic::AddGlyphs(ShapeMesh& mesh, Vector2 offset, std::uint8_t edge, std::uint8_t softness,
                            const Color* overrideColor) {
    GlyphAtlas& atlas = GlyphAtlas::Get();
    const Color32 baseColor =
        overrideColor ? ToColor32(*overrideColor * Color{1, 1, 1, color.a * Tint().a}) : DrawnColor();
    for (const TextLayout::Glyph& glyph : layout.Glyphs()) {
        const GlyphAtlas::Glyph& cached = atlas.Find(*glyph.face, glyph.glyph);
        if (cached.box.width == 0) continue;
        const Vector2 pen = glyph.pen + offset * glyph.size;
        const Rect rect = {pen.x + cached.box.x * glyph.size, pen.y + cached.box.y * glyph.size,
                           cached.box.width * glyph.size, cached.box.height * glyph.size};
        const std::size_t first = mesh.vertices.size();
        mesh.AddQuad(rect, cached.uv, baseColor);
        const std::array<Color32, 4> colors = overrideColor
                                                  ? std::array{baseColor, baseColor, baseColor, baseColor}
                                                  : CornerColors(glyph, baseColor);
        for (std::size_t i = 0; i < 4; ++i) {
            ShapeVertex& vertex = mesh.vertices[first + i];
            vertex.color = colors[i];
            vertex.text = 255;
            vertex.edge = edge;
            vertex.softness = softness;
        }
    }
}

void TextGraphic::Draw(ShapeMesh& mesh) {
    GetLayout();
    if (shadowColor.a > 0) {
        // The edge distance is half the blur or the outline width, whichever is larger. Softness
        // 0.5 without an outline gives a quarter of the distance range, and 63 as the softness
        // byte.
        const float blur = GlyphAtlas::kDistanceRange * shadowSoftness;
        AddGlyphs(mesh, shadowOffset, GlyphAtlas::Distance(std::max(outlineWidth, blur / 2)),
                  std::uint8_t(shadowSoftness * 127), &shadowColor);
    }
    if (outlineWidth > 0) AddGlyphs(mesh, {}, GlyphAtlas::Distance(outlineWidth), 0, &outlineColor);
    // The letters come last so that they cover the outline and the shadow.
    AddGlyphs(mesh, {}, GlyphAtlas::Distance(0), 0, nullptr);
}

// --- RichLabel

RichText RichLabel::ParseText() const {
    RichText parsed = ParseMarkup(GetText());
    links = parsed.links;
    // Overrides are keyed by character index, which means nothing in a new text.
    colorOverrides.clear();
    return parsed;
}

std::size_t RichLabel::LinkCount() {
    Shape();
    return links.size();
}
const std::string& RichLabel::LinkUrl(int link) {
    // Parsing fills the links, so it must come first. An index out of range, -1 included, throws
    // from at().
    Shape();
    return links.at(std::size_t(link));
}

int RichLabel::LinkAt(Vector2 screen) {
    const TextLayout& layout = GetLayout();
    const int character = layout.CharacterAt(GetRect().FromScreen(screen));
    int link = -1;
    // Relies on spans sorted by begin: the last one that starts at or before the character wins.
    // With starts 0, 5 and 9, character 6 belongs to the second.
    for (const TextSpan& span : layout.Spans()) {
        if (span.begin <= character) link = span.link;
    }
    return character < 0 ? -1 : link;
}

std::pair<int, int> RichLabel::LinkCharacters(int link) {
    const TextLayout& layout = GetLayout();
    std::pair<int, int> range = {0, 0};
    const std::vector<TextSpan>& spans = layout.Spans();
    for (std::size_t i = 0; i < spans.size(); ++i) {
        if (spans[i].link != link) continue;
        // A span reaches to the start of the next one. A link in several spans joins them: spans
        // from 4 and 7, with the next at 12, give {4, 12}. An unknown link gives {0, 0}.
        const int end = i + 1 < spans.size() ? spans[i + 1].begin : int(layout.Text().size());
        if (range.second == 0) range.first = spans[i].begin;
        range.second = end;
    }
    return range;
}

bool RichLabel::IsVisible(int character) {
    return std::ranges::any_of(GetLayout().Glyphs(), [&](const TextLayout::Glyph& glyph) {
        return glyph.character == character && GlyphAtlas::Get().Find(*glyph.face, glyph.glyph).box.width > 0;
    });
}

std::array<Color32, 4> RichLabel::CharacterColors(int character) {
    for (const TextLayout::Glyph& glyph : GetLayout().Glyphs()) {
        if (glyph.character == character) return CornerColors(glyph, DrawnColor());
    }
    const Color32 baseColor = DrawnColor();
    return {baseColor, baseColor, baseColor, baseColor};
}

void RichLabel::SetCharacterColors(int character, const std::array<Color32, 4>& colors) {
    // Shaping drops the overrides, so any that is pending has to happen now; otherwise a colour
    // set right after SetText would vanish at the next draw.
    GetLayout();
    std::erase_if(colorOverrides, [&](const ColorOverride& other) { return other.character == character; });
    colorOverrides.push_back({character, colors});
    MarkChanged();
}

std::array<Color32, 4> RichLabel::CornerColors(const TextLayout::Glyph& glyph, Color32 baseColor) const {
    for (const ColorOverride& own : colorOverrides) {
        // Returned as given: neither opacity nor tint is applied, so whoever sets the colours has
        // to include them.
        if (own.character == glyph.character) return own.colors;
    }
    return TextGraphic::CornerColors(glyph, baseColor);
}

}  // namespace engine
