/*
 * Packs a sprite recipe held in memory, reads the bytes back as a SpriteAtlas and compares sizes,
 * borders and pixels with the recipe. Source stands in for the file being packed and NoReferences
 * for the links to other assets, so no project is needed. Invalid recipes must fail while they are
 * packed.
 */
#include <gtest/gtest.h>

#include "engine/base/Json.h"
#include "engine/content/Packing.h"
#include "engine/content/Template.h"
#include "engine/graphics/Sprite.h"

namespace engine {
namespace {

/// A source that stands alone.
class Source : public PackSource {
public:
    // The other methods return empty results, as the recipes here refer to no files or objects.
    explicit Source(std::string text) : text(std::move(text)) {}
    const std::string& Path() const override { return path; }
    std::string_view Text() override { return text; }
    Value Json() override { return ParseJson(text); }
    void ReadInto(void*, const ClassInfo&) override {}
    std::string ReadFile(std::string_view) override { return {}; }
    int Refer(const Value&, const ClassInfo&) override { return -1; }
    NewTree ReadTree(std::string_view, AssetClasses) override { return {}; }
    // Records the names in the order in which the step reports them, for the test to compare.
    void AddPart(std::string_view name) override { parts.emplace_back(name); }
    Object* FindObject(const Value&, const WantedType&) override { return nullptr; }
    std::shared_ptr<Asset> FindAsset(const Value&, const WantedType&) override { return nullptr; }

    std::vector<std::string> parts;

private:
    std::string path = "kit.sprites", text;
};

// The atlas is read without links to anything else, so each lookup finds nothing.
struct NoReferences : References {
    Object* FindObject(const Value&, const WantedType&) override { return nullptr; }
    std::shared_ptr<Asset> FindAsset(const Value&, const WantedType&) override { return nullptr; }
};

// The step is chosen by the file name, which matches the path of Source. The bytes are moved out
// of the writer, which ends with this call.
std::vector<std::byte> Pack(Source& source) {
    ByteWriter packed;
    PackStep::Find("kit.sprites")->pack(source, packed);
    return std::move(packed.bytes);
}

TEST(Sprites, ArePackedWithTheirRectAndBorder) {
    // The plate takes its colour from the gradient in "define", so a blue pixel proves that shared
    // definitions reach the sprites.
    Source source(
        "scale 2\n"
        "define\n"
        "    <linearGradient id='shade'><stop stop-color='#0000FF'/></linearGradient>\n"
        "sprite plate 20x10 border 4 1 4 2   # a comment\n"
        "    <rect width='20' height='10' fill='url(#shade)'/>\n"
        "sprite dot 8x8 pivot 0 1\n"
        "    <circle cx='4' cy='4' r='2' fill='#FF0000'/>\n");
    const std::vector<std::byte> bytes = Pack(source);
    EXPECT_EQ(source.parts, (std::vector<std::string>{"plate", "dot"}));

    NoReferences references;
    // Reading has two stages: ReadAsset takes the bytes and returns a function, which makes the
    // asset once it is given the references.
    const auto atlas =
        std::dynamic_pointer_cast<SpriteAtlas>(AssetKind::ReadAsset(SpriteAtlas::Class(), bytes)(references));
    ASSERT_TRUE(atlas);
    const auto plate = atlas->Find("plate"), dot = atlas->Find("dot");
    ASSERT_TRUE(plate && dot);
    // The scale doubles the size and the border: 20x10 becomes 40 by 20, and the border 4 1 4 2
    // becomes 8 2 8 4.
    EXPECT_EQ(plate->Size(), (Vector2{40, 20}));
    EXPECT_EQ(plate->Border(), (Vector4{8, 2, 8, 4}));
    EXPECT_EQ(plate->PixelsPerUnit(), 200);
    EXPECT_EQ(dot->Pivot(), (Vector2{0, 1}));
    // Names are case sensitive, and an unknown one gives null instead of an error.
    EXPECT_EQ(atlas->Find("Dot"), nullptr);

    const Image image = plate->Texture()->Pixels();
    EXPECT_EQ(plate->Texture()->Size(), (Vector2{80, 36}))
        << "no larger than two sprites and their gaps need";
    // Takes a position from 0 to 1 within the sprite and finds its pixel in the shared texture, so
    // the checks do not depend on where the packer put the sprite.
    const auto at = [&](const Sprite& sprite, float x, float y) {
        const Rect& place = sprite.Rect();
        return image.At(int(place.x + x * place.width), int(place.y + y * place.height));
    };
    EXPECT_EQ(at(*plate, 0.05f, 0.05f), (Color32{0, 0, 255, 255}));
    EXPECT_EQ(at(*dot, 0.5f, 0.5f), (Color32{255, 0, 0, 255}));
    // Transparent but red, because texture filtering blends it in at the edge.
    EXPECT_EQ(at(*dot, 0.1f, 0.5f).a, 0);
    // The dot is 16 pixels wide and its circle starts at 0.25, pixel 4. This reads pixel 2,
    // outside the circle, where the red must still be present.
    EXPECT_GT(at(*dot, 0.15f, 0.5f).r, 200);
}

TEST(Sprites, ErrorsNameTheirCauseAndLine) {
    const struct {
        const char *text, *message;
    } kCases[] = {
        {"sprite a 8\n", "line 1: 8 is not a size"},
        {"sprite a 8x8 edge 3\n", "line 1: \"edge\""},
        {"scale 2\nsprit a 8x8\n", "line 2: \"sprit a 8x8\""},
        {"scale 0\n", "line 1"},
        {"", "no sprites"},
        {"sprite a 8x8\n    <rect\n", "librsvg2-bin) failed"},
        {"sprite a 5000x5000\n    <g/>\n", "do not fit"},
    };
    for (const auto& [text, message] : kCases) {
        Source source(text);
        try {
            Pack(source);
            ADD_FAILURE() << text;
        } catch (const Error& error) {
            // Prints the actual message when the expected words are not in it.
            EXPECT_NE(std::string(error.what()).find(message), std::string::npos) << error.what();
        }
    }
}

}  // namespace
}  // namespace engine
