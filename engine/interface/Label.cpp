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
void TextGraphic::SetFont(std::shared_ptr<Font> value) {
    font = std::move(value);
    MarkText();
}
void TextGraphic::SetFontSize(float value) {
    if (value == fontSize) return;
    fontSize = value;
    MarkText();
}
void TextGraphic::SetAlign(TextAlign across, TextAnchor up) {
    align = across;
    anchor = up;
    MarkChanged();
}
void TextGraphic::SetWrap(bool on) {
    wrap = on;
    MarkText();
}
void TextGraphic::SetOverflow(TextOverflow value) {
    overflow = value;
    MarkChanged();
}
void TextGraphic::SetMinFontSize(float value) {
    minFontSize = value;
    isPlaced = false;
    MarkChanged();
}
void TextGraphic::SetOutline(float width, Color color) {
    outlineWidth = width;
    outlineColor = color;
    MarkChanged();
}
void TextGraphic::SetShadow(Vector2 offset, float softness, Color color) {
    shadowOffset = offset;
    shadowSoftness = softness;
    shadowColor = color;
    MarkChanged();
}

void TextGraphic::Shape() {
    if (isShaped && languageVersion == TextLanguageVersion()) return;
    languageVersion = TextLanguageVersion();
    RichText read = Read();
    std::shared_ptr<const Font> used = font ? font : Font::Default();
    if (bold) used = std::shared_ptr<const Font>(used, &used->Bold());
    layout.Set(std::move(read.text), std::move(read.parts), std::move(used));
    isShaped = true;
    isPlaced = false;
}

TextLayout::Box TextGraphic::BoxFor(const Rect& place) const {
    return {.place = place,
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
    placedBox = box;
    if (minFontSize > 0) box.size = layout.FittingSize(box, minFontSize);
    layout.Place(box);
    isPlaced = true;
    return layout;
}

LayoutSize TextGraphic::MeasureLayout(int axis) {
    Shape();
    isPlaced = false;  // measuring uses the same lines
    if (axis == 0) return {0, layout.Measure(fontSize, INFINITY, lineSpacing).x, 0};
    return {0, layout.Measure(fontSize, wrap ? GetRect().Width() : INFINITY, lineSpacing).y, 0};
}

std::array<Color32, 4> TextGraphic::CornerColors(const TextLayout::Glyph& glyph, Color32 usual) const {
    if (glyph.part >= 0) {
        const TextPart& part = layout.Parts()[std::size_t(glyph.part)];
        if (part.color) usual = ToColor32(ToColor(*part.color) * Color{1, 1, 1, color.a} * Tint());
    }
    return {usual, usual, usual, usual};
}

void TextGraphic::AddGlyphs(ShapeMesh& mesh, Vector2 offset, std::uint8_t edge, std::uint8_t softness,
                            const Color* flat) {
    GlyphAtlas& atlas = GlyphAtlas::Get();
    const Color32 usual = flat ? ToColor32(*flat * Color{1, 1, 1, color.a * Tint().a}) : DrawnColor();
    for (const TextLayout::Glyph& glyph : layout.Glyphs()) {
        const GlyphAtlas::Glyph& picture = atlas.Find(*glyph.face, glyph.glyph);
        if (picture.box.width == 0) continue;
        const Vector2 pen = glyph.pen + offset * glyph.size;
        const Rect place = {pen.x + picture.box.x * glyph.size, pen.y + picture.box.y * glyph.size,
                            picture.box.width * glyph.size, picture.box.height * glyph.size};
        const std::size_t first = mesh.vertices.size();
        mesh.AddQuad(place, picture.place, usual);
        const std::array<Color32, 4> colors =
            flat ? std::array{usual, usual, usual, usual} : CornerColors(glyph, usual);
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
        const float reach = GlyphAtlas::kReach * shadowSoftness;
        AddGlyphs(mesh, shadowOffset, GlyphAtlas::Distance(std::max(outlineWidth, reach / 2)),
                  std::uint8_t(shadowSoftness * 127), &shadowColor);
    }
    if (outlineWidth > 0) AddGlyphs(mesh, {}, GlyphAtlas::Distance(outlineWidth), 0, &outlineColor);
    AddGlyphs(mesh, {}, 128, 0, nullptr);
}

// --- RichLabel

RichText RichLabel::Read() const {
    RichText read = ParseMarkup(GetText());
    links = read.links;
    painted.clear();
    return read;
}

std::size_t RichLabel::LinkCount() {
    return GetLayout(), links.size();
}
const std::string& RichLabel::LinkUrl(int link) {
    return GetLayout(), links.at(std::size_t(link));
}

int RichLabel::LinkAt(Vector2 screen) {
    const TextLayout& layout = GetLayout();
    const int character = layout.CharacterAt(GetRect().FromScreen(screen));
    int link = -1;
    for (const TextPart& part : layout.Parts()) {
        if (part.begin <= character) link = part.link;
    }
    return character < 0 ? -1 : link;
}

std::pair<int, int> RichLabel::LinkCharacters(int link) {
    const TextLayout& layout = GetLayout();
    std::pair<int, int> range = {0, 0};
    const std::vector<TextPart>& parts = layout.Parts();
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (parts[i].link != link) continue;
        const int end = i + 1 < parts.size() ? parts[i + 1].begin : int(layout.Text().size());
        if (range.second == 0) range.first = parts[i].begin;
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
    const Color32 usual = DrawnColor();
    return {usual, usual, usual, usual};
}

void RichLabel::SetCharacterColors(int character, const std::array<Color32, 4>& colors) {
    GetLayout();
    std::erase_if(painted, [&](const Painted& other) { return other.character == character; });
    painted.push_back({character, colors});
    MarkChanged();
}

std::array<Color32, 4> RichLabel::CornerColors(const TextLayout::Glyph& glyph, Color32 usual) const {
    for (const Painted& own : painted) {
        if (own.character == glyph.character) return own.colors;
    }
    return TextGraphic::CornerColors(glyph, usual);
}

}  // namespace engine
