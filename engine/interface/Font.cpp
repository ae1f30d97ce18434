/*
 * Opens font files for both HarfBuzz, which finds and measures glyphs, and FreeType, which draws
 * them, and chains the faces into fonts with fallbacks. Typeface::Open shares one face among all
 * users of the same name, and a Font opens its files on the first call of Faces. The default font
 * and the text language live in one global state, whose version number tells others when the
 * language has changed.
 */
#include "engine/interface/Font.h"

#include <ft2build.h>
#include <hb.h>
#include <map>

#include "engine/base/Culture.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include FT_FREETYPE_H

ENGINE_MEMBERS(engine::Font, engine::Asset) {
    members.Field("files", &Font::files);
    members.Field("bold", &Font::bold);
}

namespace engine {
namespace {

// Started on first use. If that throws, the static stays uninitialized and the next call tries
// again.
FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library opened = nullptr;
        if (FT_Init_FreeType(&opened) != 0) throw Error("the font library does not start");
        return opened;
    }();
    return library;
}

struct LanguageState {
    std::string tag = "en";
    std::uint32_t version = 1;
    std::shared_ptr<Font> font;
};
// Never destroyed, so the default font and the language stay usable while other statics are torn
// down at exit.
LanguageState& State() {
    static LanguageState& state = *new LanguageState;
    return state;
}

}  // namespace

// Owns the handles of one face. FreeType reads glyphs straight from the blob's memory, so the face
// must go before the blob. The HarfBuzz calls accept null, which matters when Open throws halfway.
struct Typeface::Files {
    hb_blob_t* blob = nullptr;
    hb_font_t* shaper = nullptr;
    FT_Face face = nullptr;
    ~Files() {
        if (face) FT_Done_Face(face);
        hb_font_destroy(shaper);
        hb_blob_destroy(blob);
    }
};

std::shared_ptr<Typeface> Typeface::Open(const std::string& file) {
    static std::map<std::string, std::weak_ptr<Typeface>>& cache =
        *new std::map<std::string, std::weak_ptr<Typeface>>;
    // The cache holds weak pointers, so a face closes with its last user and a later call opens it
    // anew. The reference stays valid because a map doesn't move its entries.
    std::weak_ptr<Typeface>& entry = cache[file];
    if (std::shared_ptr<Typeface> open = entry.lock()) return open;

    // "Some.ttc#2" gives the path "Some.ttc" and face 2; without a mark the whole string is the
    // path and the face is 0.
    const std::size_t mark = file.rfind('#');
    const std::string path = file.substr(0, mark);
    const int index = mark == std::string::npos ? 0 : std::atoi(file.c_str() + mark + 1);

    std::shared_ptr<Typeface> opened(new Typeface);
    opened->files = std::make_unique<Files>();
    Files& files = *opened->files;
    files.blob = hb_blob_create_from_file_or_fail(path.c_str());
    if (!files.blob) throw Error(Format("the font {0} cannot be read", path));
    unsigned length = 0;
    const char* bytes = hb_blob_get_data(files.blob, &length);
    if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(bytes), static_cast<FT_Long>(length),
                           index, &files.face) != 0 ||
        !FT_IS_SCALABLE(files.face))
        throw Error(Format("{0} is not a font with outlines", file));

    hb_face_t* shape = hb_face_create(files.blob, static_cast<unsigned>(index));
    files.shaper = hb_font_create(shape);
    // The HarfBuzz font keeps its own reference to the face, so this drops only ours.
    hb_face_destroy(shape);
    hb_font_set_scale(files.shaper, int(kShapingUnits), int(kShapingUnits));

    // Font units become em: an ascender of 1900 in a font of 2048 units per em gives about 0.93.
    // FreeType's descender is negative below the baseline, hence the changed sign.
    const float em = files.face->units_per_EM;
    opened->ascent = files.face->ascender / em;
    opened->descent = -files.face->descender / em;
    static std::uint32_t last = 0;
    // Numbers start at 1 and don't return when a face closes, so glyphs that GlyphAtlas stored
    // under an old number are not mistaken for those of a new face.
    opened->number = ++last;
    entry = opened;
    return opened;
}

Typeface::~Typeface() = default;

std::uint32_t Typeface::GlyphOf(char32_t character) const {
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(files->shaper, character, &glyph) ? glyph : 0;
}

hb_font_t* Typeface::Shaper() const {
    return files->shaper;
}

Typeface::Bitmap Typeface::Rasterize(std::uint32_t glyph, int pixels) const {
    Bitmap bitmap;
    FT_Face face = files->face;
    // The size is state of the shared FreeType face, so it is set before each load.
    FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(pixels));
    // Unhinted outlines keep their shape at any size. On failure the bitmap stays empty, which
    // GlyphAtlas treats like a glyph without ink.
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 ||
        FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0)
        return bitmap;
    const FT_Bitmap& source = face->glyph->bitmap;
    bitmap.width = static_cast<int>(source.width);
    bitmap.height = static_cast<int>(source.rows);
    bitmap.left = face->glyph->bitmap_left;
    bitmap.top = face->glyph->bitmap_top;
    bitmap.pixels.resize(std::size_t(bitmap.width) * bitmap.height);
    for (int y = 0; y < bitmap.height; ++y) {
        // Rows may be padded, so the source advances by its pitch and the copy by the plain width.
        const std::uint8_t* row = source.buffer + std::ptrdiff_t(y) * source.pitch;
        std::copy(row, row + bitmap.width, bitmap.pixels.begin() + std::ptrdiff_t(y) * bitmap.width);
    }
    return bitmap;
}

Font::Font(std::vector<std::string> files, std::shared_ptr<Font> bold)
    : files(std::move(files)), bold(std::move(bold)) {}

// The result is kept, so an unreadable file is logged once per font and not for each text. A font
// with no readable file borrows the faces of the default font.
const std::vector<std::shared_ptr<Typeface>>& Font::Faces() const {
    if (!faces.empty()) return faces;
    for (const std::string& file : files) {
        try {
            faces.push_back(Typeface::Open(file));
        } catch (const Error& error) {
            LogError("Font {0}: {1}", Name(), error.what());
        }
    }
    if (faces.empty()) {
        // The default font has nothing to fall back on; without this check it would call itself
        // forever.
        if (Default().get() == this) throw Error("there is no font to write with");
        faces = Default()->Faces();
    }
    return faces;
}

// The order of the files decides: a character that several faces have comes from the earliest.
const Typeface& Font::FaceFor(char32_t character) const {
    const auto& all = Faces();
    for (const auto& face : all) {
        if (face->GlyphOf(character) != 0) return *face;
    }
    return *all.front();
}

const std::shared_ptr<Font>& Font::Default() {
    auto& font = State().font;
    if (!font) {
        const std::string latin = "/usr/share/fonts/truetype/roboto/unhinted/RobotoCondensed-";
        const std::string cjk = "/usr/share/fonts/opentype/noto/NotoSansCJK-";
        const std::string others = "/usr/share/fonts/truetype/dejavu/DejaVuSans";
        const std::string thai = "/usr/share/fonts/truetype/tlwg/Loma";
        const std::string hindi = "/usr/share/fonts/truetype/lohit-devanagari/Lohit-Devanagari.ttf";
        const std::string emoji = "/usr/share/fonts/truetype/ancient-scripts/Symbola_hint.ttf";
        // Only names are stored here; the files are opened when Faces is first called.
        font = std::make_shared<Font>(
            std::vector{latin + "Regular.ttf", cjk + "Regular.ttc", others + ".ttf", thai + ".ttf", hindi,
                        emoji},
            std::make_shared<Font>(std::vector{latin + "Bold.ttf", cjk + "Bold.ttc", others + "-Bold.ttf",
                                               thai + "-Bold.ttf", hindi, emoji}));
        font->SetPath("built-in");
    }
    return font;
}

void SetTextLanguage(std::string_view tag) {
    // Setting the same language again leaves the version alone, so nothing that compares versions
    // is redone.
    if (State().tag == tag) return;
    State().tag = tag;
    ++State().version;
}
const std::string& TextLanguage() {
    return State().tag;
}
const Culture& TextCulture() {
    // Only the first two letters count: "zh-Hans" looks up "zh".
    const Culture* culture = Culture::Find(std::string_view(State().tag).substr(0, 2));
    return culture ? *culture : Culture::Invariant();
}
std::uint32_t TextLanguageVersion() {
    return State().version;
}

}  // namespace engine
