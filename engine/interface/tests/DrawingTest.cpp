/*
 * Changes widgets on a test canvas and checks the parts, vertices and costs that its drawing
 * reports. The fixture borrows the drawing from the canvas that the base class has set up. A test
 * calls Update after its changes and before it reads Parts, Vertices or LastCosts, because these
 * describe the latest update. Hit tests go through the same drawing, so some tests also check that
 * looking does not disturb drawing.
 */
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/interface/CanvasDrawing.h"
#include "engine/interface/Label.h"
#include "engine/interface/Tween.h"
#include "engine/interface/tests/Screen.h"

namespace engine {
namespace {

struct DrawingTest : ScreenTest {
    // The base constructor has added the Canvas by the time this initialiser runs, so Get finds
    // it.
    CanvasDrawing& drawing = root.Get<Canvas>()->Drawing();
    std::shared_ptr<Texture> texture = std::make_shared<Texture>(TextureOptions{.width = 64, .height = 32});
};

TEST_F(DrawingTest, AnUnchangedCanvasIsNotRebuiltAndAChangedNumberIsPatchedInPlace) {
    // Images 18 wide at a pitch of 20 do not touch, and the last one ends at 398. Together with
    // the label they must still come out as one part.
    for (int i = 0; i < 20; ++i)
        Add<UIImage>({float(i) * 20, 0, 18, 18});
    Label& label = Add<Label>({0, 100, 200, 30});
    label.SetText("100");
    Frames();
    drawing.Update();
    EXPECT_TRUE(drawing.LastCosts().all);
    EXPECT_EQ(drawing.Parts().size(), 1u) << "plain colours and text share a draw";
    Frames(3);
    drawing.Update();
    EXPECT_EQ(drawing.LastCosts().meshes, 0);
    EXPECT_FALSE(drawing.LastCosts().all);

    // Three glyphs become two. One mesh without a full rebuild means that the 20 images were left
    // alone.
    label.SetText("98");
    Frames();
    drawing.Update();
    EXPECT_EQ(drawing.LastCosts().meshes, 1);
    EXPECT_FALSE(drawing.LastCosts().all);
}

TEST_F(DrawingTest, ASlicedImageIsPatchedInPlaceUntilItsIndicesOrItsMaterialChange) {
    UIImage& image = Add<UIImage>({0, 0, 200, 100});
    image.SetSprite(
        std::make_shared<Sprite>(texture, Rect{0, 0, 64, 32}, Vector2{0.5f, 0.5f}, Vector4{8, 8, 8, 8}));
    image.SetKind(ImageKind::Sliced);
    drawing.Update();

    // Opacity and width change the same sixteen corners, so the indices still fit. Vertex 3 ends
    // the top row of four, hence x = 0 + 150.
    image.SetOpacity(0.5f);
    image.GetRect().SetWidth(150);
    drawing.Update();
    EXPECT_FALSE(drawing.LastCosts().all);
    EXPECT_EQ(drawing.Vertices()[3].position.x, 150);

    // Without the centre, 8 of the 9 cells are left, at 6 indices each.
    image.SetFillsCenter(false);
    drawing.Update();
    EXPECT_EQ(drawing.Parts()[0].indexCount, 8u * 6);

    image.SetMaterial(std::make_shared<Material>());
    drawing.Update();
    EXPECT_EQ(drawing.Parts()[0].material, image.GetMaterial());
}

TEST_F(DrawingTest, TextsFollowTheLanguageAndShrinkToFit) {
    Label& label = Add<Label>({0, 0, 60, 30});
    label.SetText("直骨海");
    Frames();
    drawing.Update();
    const std::uint32_t glyph = label.GetLayout().Glyphs()[0].glyph;
    // The text stays the same here; the language alone has to rebuild the label and choose another
    // glyph for its first character.
    SetTextLanguage("zh");
    Frames();
    drawing.Update();
    EXPECT_EQ(drawing.LastCosts().meshes, 1);
    EXPECT_NE(label.GetLayout().Glyphs()[0].glyph, glyph);
    SetTextLanguage("en");

    // GetLayout answers for new settings without a frame in between. On one line the text is wider
    // than its box of 60 until a smallest size of 5 lets it shrink; 0.1 is left for rounding.
    label.SetWrap(false);
    EXPECT_GT(label.GetLayout().Lines()[0].width, 60);
    label.SetMinFontSize(5);
    EXPECT_LE(label.GetLayout().Lines()[0].width, 60.1f);
}

TEST_F(DrawingTest, BuildsNineSlicedImagesFromSixteenVertices) {
    UIImage& image = Add<UIImage>({100, 100, 200, 100});
    image.SetSprite(
        std::make_shared<Sprite>(texture, Rect{0, 0, 64, 32}, Vector2{0.5f, 0.5f}, Vector4{8, 4, 16, 2}));
    image.SetKind(ImageKind::Sliced);
    drawing.Update();
    const auto vertices = drawing.Vertices();
    ASSERT_GE(vertices.size(), 16u);
    // Rows run from the top, so the first corner is at y = 100 + 100, where v is 1.
    EXPECT_EQ(vertices[0].position, (Vector2{100, 200}));
    EXPECT_EQ(vertices[0].uv, (Vector2{0, 1}));
    EXPECT_EQ(vertices[5].position, (Vector2{108, 198}));  // second row, second column
    // The left border of 8 gives u = 8 / 64, the top border of 2 gives v = (32 - 2) / 32. Borders
    // keep their pixels while the image is stretched.
    EXPECT_EQ(vertices[5].uv, (Vector2{8.0f / 64, 30.0f / 32}));
    EXPECT_EQ(vertices[15].position, (Vector2{300, 100}));
    EXPECT_EQ(drawing.Parts()[0].indexCount, 54u);
    image.SetFillsCenter(false);
    drawing.Update();
    EXPECT_EQ(drawing.Parts()[0].indexCount, 48u);
}

TEST_F(DrawingTest, MultipliesGroupOpacityAndSkipsInvisibleBranches) {
    UIRect& panel = AddRect({0, 0, 100, 100});
    UIGroup& outer = panel.GetObject().Add<UIGroup>();
    UIRect& inner = AddRect({0, 0, 100, 100}, &panel);
    inner.GetObject().Add<UIGroup>().SetOpacity(0.5f);
    Add<UIImage>({0, 0, 10, 10}, &inner);
    outer.SetOpacity(0.5f);
    drawing.Update();
    // Opacities multiply down the tree: 0.5 * 0.5 * 255 = 63.75, rounded to 64. With the outer
    // group at 1 it is 127.5, which becomes 128.
    EXPECT_EQ(drawing.Vertices()[0].color.a, 64);
    outer.SetOpacity(0);
    drawing.Update();
    EXPECT_TRUE(drawing.Parts().empty());
    outer.SetOpacity(1);
    drawing.Update();
    EXPECT_EQ(drawing.Vertices()[0].color.a, 128);
    root.Get<Canvas>()->SetEnabled(false);
    drawing.Update();
    EXPECT_TRUE(drawing.Parts().empty());
}

TEST_F(DrawingTest, ATransparentAreaTakesClicksWithoutBeingDrawn) {
    UIImage& area = Add<UIImage>({0, 0, 1000, 500});
    area.SetOpacity(0);
    drawing.Update();
    EXPECT_TRUE(drawing.Parts().empty());
    std::vector<SceneObject*> hits;
    drawing.FindHits({5, 5}, hits);
    EXPECT_EQ(hits, std::vector{&area.GetObject()});
    area.SetOpacity(0.5f);
    drawing.Update();
    EXPECT_EQ(drawing.Parts().size(), 1u);
    area.SetOpacity(0);
    area.SetMaterial(std::make_shared<Material>());
    drawing.Update();
    EXPECT_EQ(drawing.Parts().size(), 1u) << "its shader may show something all the same";
}

TEST_F(DrawingTest, ALargeAreaIsDrawnWithoutTheTexturesOfWhatLiesOnIt) {
    // This covers the whole screen and has no sprite. The three small widgets after it need a
    // texture and text between them, and sharing their draw would burden the whole area with both.
    Add<UIImage>({0, 0, 1000, 500});
    Add<UIImage>({0, 0, 20, 20});
    Label& label = Add<Label>({0, 0, 200, 30});
    label.SetText("100");
    Add<UIImage>({0, 40, 20, 20}).SetSprite(std::make_shared<Sprite>(texture));
    drawing.Update();
    const auto parts = drawing.Parts();
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_FALSE(parts[0].texture || parts[0].text);
    EXPECT_TRUE(parts[1].texture && parts[1].text) << "small things share a draw";
}

TEST_F(DrawingTest, ClipsToRectanglesAndShapes) {
    UIRect& window = AddRect({10, 10, 100, 100});
    window.GetObject().Add<Mask>();
    // The nested rectangle spans 10 + 50 = 60 to 160 and the window ends at 110, so 50 by 50
    // remain. Once the window is 60 wide it ends at 70, and 10 by 10 remain.
    UIRect& nested = AddRect({50, 50, 100, 100}, &window);
    nested.GetObject().Add<Mask>();
    Add<UIImage>({0, 0, 500, 500}, &nested);
    UIImage& round = Add<UIImage>({300, 0, 100, 100});
    round.SetSprite(std::make_shared<Sprite>(texture));
    // A mask by shape costs two extra parts: one raises the mask depth by 1, the other lowers it
    // again, and what lies between is drawn at depth 1.
    round.GetObject().Add<Mask>().byShape = true;
    Add<UIImage>({0, 0, 500, 500}, UIRect::Of(round.GetObject()));
    drawing.Update();
    const auto parts = drawing.Parts();
    ASSERT_EQ(parts.size(), 5u);
    EXPECT_EQ(parts[0].clip, (Rect{60, 60, 50, 50}));
    EXPECT_EQ(parts[1].maskStep, 0);  // the image itself, its mask, what is inside, and the end
    EXPECT_EQ(parts[2].maskStep, 1);
    EXPECT_EQ(parts[3].mask, 1);
    EXPECT_EQ(parts[4].maskStep, -1);
    window.SetSize({60, 60});
    drawing.Update();
    EXPECT_EQ(drawing.Parts()[0].clip, (Rect{60, 60, 10, 10}));
}

TEST_F(DrawingTest, RowsFarOutsideTheirMaskCostNothingUntilTheyScrollIntoView) {
    UIRect& window = AddRect({0, 0, 100, 100});
    window.GetObject().Add<Mask>();
    UIRect& list = AddRect({0, 0, 100, 2000}, &window);
    Add<UIImage>({0, 0, 100, 20}, &list);
    Label& far = Add<Label>({0, 1900, 100, 30}, &list);
    far.SetText("old");
    drawing.Update();
    // These corners belong to the image at the bottom of the list. The label at 1900 is far above
    // the window and adds none, so a new text for it builds no mesh either.
    EXPECT_EQ(drawing.Vertices().size(), 4u);
    far.SetText("new text");
    drawing.Update();
    EXPECT_EQ(drawing.LastCosts().meshes, 0);

    // Brings the label down to 0 and pushes the image out to -1900.
    list.SetAnchoredPosition(list.AnchoredPosition() + Vector2{0, -1900});
    drawing.Update();
    const auto isGlyph = [](const ShapeVertex& vertex) {
        return vertex.text != 0 && vertex.position.y < 100;
    };
    // The new text has 8 characters, and its blank has no corners, which leaves 7 glyphs of 4
    // vertices.
    EXPECT_EQ(std::ranges::count_if(drawing.Vertices(), isGlyph), 7 * 4);
}

TEST_F(DrawingTest, AHitTestDoesNotSwallowPendingChanges) {
    UIRect& window = AddRect({0, 0, 100, 100});
    window.GetObject().Add<Mask>();
    SceneObject& image = Add<UIImage>({0, 0, 500, 500}, &window).GetObject();
    drawing.Update();
    // The hit test comes between the change and Update. Whatever it brings up to date for itself
    // must still count as changed for the drawing, or the old clip would stay.
    const auto lookAndDraw = [&] {
        std::vector<SceneObject*> hits;
        drawing.FindHits({5, 5}, hits);
        drawing.Update();
    };
    window.SetSize({60, 60});
    lookAndDraw();
    EXPECT_EQ(drawing.Parts()[0].clip, (Rect{0, 0, 60, 60}));
    image.DestroyNow();
    lookAndDraw();
    EXPECT_TRUE(drawing.Parts().empty()) << "the last thing in the window has gone";
}

TEST_F(DrawingTest, AHiddenCanvasReleasesItsTextures) {
    UIImage& photo = Add<UIImage>({0, 0, 100, 100});
    // Moves the fixture's own reference into the sprite. If the fixture kept one, the weak pointer
    // could not expire and the test would show nothing about the drawing.
    photo.SetSprite(std::make_shared<Sprite>(std::exchange(texture, nullptr)));
    const std::weak_ptr<Texture> shown = photo.GetSprite()->Texture();
    Frames();
    drawing.Update();
    root.SetActive(false);
    photo.GetObject().Destroy();
    Frames();
    EXPECT_TRUE(shown.expired());
}

TEST_F(DrawingTest, PaintsSingleCharactersOfRichText) {
    RichLabel& label = Add<RichLabel>({0, 0, 400, 40});
    // Without its tags the text is "See our page now". The link covers characters 4 up to but not
    // including 12, and character 7 is the blank inside it.
    label.SetText("See <link=\"https://a.b/c\">our page</link> now");
    Frames();
    EXPECT_EQ(label.LinkCharacters(0), (std::pair{4, 12}));
    const Rect place = label.GetLayout().CharacterRect(6);
    EXPECT_EQ(label.LinkAt(place.Center()), 0);
    EXPECT_EQ(label.LinkAt(label.GetLayout().CharacterRect(1).Center()), -1);
    EXPECT_EQ(label.LinkUrl(0), "https://a.b/c");
    EXPECT_FALSE(label.IsVisible(7));

    const Color32 blue = {60, 120, 255, 255};
    const auto old = label.CharacterColors(4);
    // Takes one colour per corner. Three glyphs come before the "o", so it starts at vertex 12;
    // the "u" after it starts at 16 and must keep its colour.
    label.SetCharacterColors(4, {blue, blue, blue, blue});
    drawing.Update();
    EXPECT_EQ(drawing.Vertices()[3 * 4].color, blue);  // blanks have no corners
    EXPECT_EQ(drawing.Vertices()[4 * 4].color, old[0]);
    label.SetCharacterColors(4, old);
    drawing.Update();
    EXPECT_EQ(drawing.Vertices()[3 * 4].color, old[0]);
}

}  // namespace
}  // namespace engine
