/*
 * Checks where rectangles end up on the screen, first through anchors, parents and the scale of
 * the canvas, then through the layout components that place children. Coordinates grow upwards
 * from the lower left corner, so a list filled from the top has falling y values. Changes to
 * anchors and sizes can be read back at once, while the layout tests step a frame or call
 * RebuildLayout before they look.
 */
#include "engine/interface/Label.h"
#include "engine/interface/Layout.h"
#include "engine/interface/tests/Screen.h"

namespace engine {
namespace {

using UIRectTest = ScreenTest;
using LayoutTest = ScreenTest;

TEST_F(UIRectTest, FollowsItsAnchorsAndMeasuresTheScreenInPixels) {
    UIRect& panel = AddRect({100, 50, 400, 200});
    UIRect& corner = UIRect::Create("Corner", panel);
    corner.SetAnchors({1, 1}, {1, 1});
    corner.SetPivot({1, 1});
    corner.SetSize({50, 20});
    corner.SetAnchoredPosition({-10, -5});
    // The anchor is the panel's upper right corner {500, 250}. The offset puts the pivot at {490,
    // 245}, and taking off the size gives {440, 225}.
    EXPECT_EQ(corner.ScreenRect(), (Rect{440, 225, 50, 20}));

    UIRect& filling = UIRect::Create("Filling", panel);
    // The margins are left, bottom, right and top: 400 - 10 - 30 = 360 and 200 - 20 - 40 = 140.
    filling.Stretch(10, 20, 30, 40);
    EXPECT_EQ(filling.ScreenRect(), (Rect{110, 70, 360, 140}));

    panel.SetSize({200, 100});
    EXPECT_EQ(corner.ScreenRect(), (Rect{240, 125, 50, 20}));
    EXPECT_EQ(filling.ScreenRect(), (Rect{110, 70, 160, 40}));

    // Code that moves the object in the world moves the rectangle permanently.
    corner.GetObject().SetPosition({200, 100, 0});
    // The anchor is at {300, 150} by now, so the offset becomes {200, 100} - {300, 150}.
    EXPECT_EQ(corner.AnchoredPosition(), (Vector2{-100, -50}));
    panel.SetSize({300, 100});
    EXPECT_EQ(corner.ScreenRect().Max(), (Vector2{300, 100}));
    EXPECT_TRUE(corner.Contains({290, 90}));
    EXPECT_FALSE(corner.Contains({310, 90}));
}

TEST_F(UIRectTest, ReparentingKeepsTheAnchoredOrTheScreenPosition) {
    UIRect& from = AddRect({0, 0, 100, 100});
    UIRect& to = AddRect({500, 200, 300, 100});
    UIRect& kept = UIRect::Create("Kept", from);
    UIRect& moved = UIRect::Create("Moved", from);
    kept.SetAnchoredPosition({7, 3});
    const Rect before = moved.ScreenRect();
    // Local keeps the offset from the anchors, World the place on the screen. A fresh rectangle is
    // centred in its parent, so "kept" lands at {650, 250} + {7, 3}.
    kept.GetObject().SetParent(&to.GetObject(), KeepTransform::Local);
    moved.GetObject().SetParent(&to.GetObject(), KeepTransform::World);
    EXPECT_EQ(kept.AnchoredPosition(), (Vector2{7, 3}));
    EXPECT_EQ(kept.ScreenRect().Center(), (Vector2{657, 253}));
    EXPECT_EQ(moved.ScreenRect(), before);
}

TEST_F(UIRectTest, ScalesWithTheScreen) {
    CanvasScaler& scaler = root.Add<CanvasScaler>();
    // 1000 / 500 makes 2 pixels per unit. The larger screen makes 4, while the canvas still
    // measures 500 by 250 units.
    scaler.SetReferenceResolution({500, 250});
    UIRect& rect = AddRect({10, 10, 100, 50});
    EXPECT_EQ(rect.ScreenRect(), (Rect{20, 20, 200, 100}));
    InterfaceLoop::SetScreenSize({2000, 1000});
    Frames();
    EXPECT_EQ(rect.ScreenRect(), (Rect{40, 40, 400, 200}));
    EXPECT_EQ(canvas.Size(), (Vector2{500, 250}));

    // By height the scale would be 1000 / 250 = 4, leaving 200 units of width, less than 400. So
    // the width decides: 800 / 400 = 2, and the height is 1000 / 2 units.
    scaler.minWidth = 400;
    InterfaceLoop::SetScreenSize({800, 1000});
    Frames();
    EXPECT_EQ(canvas.Size(), (Vector2{400, 500})) << "a narrow screen scales by its width";
}

TEST_F(LayoutTest, StacksActiveChildrenInTheOrderOfTheTree) {
    UIRect& list = AddRect({0, 0, 200, 400});
    VerticalLayout& layout = list.GetObject().Add<VerticalLayout>();
    // Left, bottom, right and top. The first row lies at 400 - 30 - 40 = 330, the next ones 45
    // lower each, and the width becomes 200 - 20 = 180.
    layout.padding = {10, 20, 10, 30};
    layout.spacing = 5;
    layout.controlsHeight = false;
    layout.expandsWidth = true;
    UIRect* rows[3];
    for (UIRect*& row : rows) {
        row = &UIRect::Create("Row", list);
        row->SetSize({10, 40});
    }
    Frames();
    EXPECT_EQ(rows[0]->ScreenRect(), (Rect{10, 330, 180, 40}));
    EXPECT_EQ(rows[2]->ScreenRect(), (Rect{10, 240, 180, 40}));

    rows[2]->GetObject().SetAsFirstChild();
    rows[0]->GetObject().SetActive(false);
    Frames();
    EXPECT_EQ(rows[2]->ScreenRect().y, 330);
    EXPECT_EQ(rows[1]->ScreenRect().y, 285);

    // A gap that opens: a placeholder whose height grows from nothing.
    layout.usesChildScale = true;
    // At half scale the row counts as 20 high: 370 - 20 - 5 - 40 = 305.
    rows[2]->GetObject().SetLocalScale({1, 0.5f, 1});
    list.RebuildLayout();
    EXPECT_EQ(rows[1]->ScreenRect().y, 305);
}

TEST_F(LayoutTest, DistributesSpaceByMinPreferredAndFlexibleSizes) {
    UIRect& row = AddRect({0, 0, 300, 50});
    row.GetObject().Add<HorizontalLayout>();
    const auto add = [&](float min, float preferred, float flexible) -> UIRect& {
        UIRect& child = UIRect::Create("Child", row);
        LayoutElement& element = child.GetObject().Add<LayoutElement>();
        element.min = {min, -1};
        element.preferred = {preferred, -1};
        element.flexible = {flexible, -1};
        return child;
    };
    // The preferred widths take 200 of the 300. The other 100 are shared 1 to 3, which adds 25 and
    // 75; "fixed" has no share.
    UIRect &fixed = add(20, 100, 0), &one = add(20, 50, 1), &three = add(20, 50, 3);
    row.RebuildLayout();
    EXPECT_EQ(fixed.Width(), 100);
    EXPECT_EQ(one.Width(), 75);
    EXPECT_EQ(three.Width(), 125);
    // The least widths sum to 60, the preferred ones to 200. At 130 a child gets half of its own
    // difference, such as 20 + 80 / 2 = 60.
    row.SetWidth(130);  // halfway between least and preferred
    row.RebuildLayout();
    EXPECT_EQ(fixed.Width(), 60);
    EXPECT_EQ(one.Width(), 35);
}

TEST_F(LayoutTest, FitsABubbleToItsTextAsItChanges) {
    UIRect& bubble = AddRect({0, 0, 10, 10});
    HorizontalLayout& layout = bubble.GetObject().Add<HorizontalLayout>();
    layout.padding = {10, 5, 10, 5};
    ContentFitter& fitter = bubble.GetObject().Add<ContentFitter>();
    fitter.width = fitter.height = FitMode::Preferred;
    Label& label = UIRect::Create("Text", bubble).GetObject().Add<Label>();
    label.SetText("Hi");
    Frames();
    const float width = bubble.Width(), height = bubble.Height();
    EXPECT_NEAR(width, 20 + label.GetLayout().Lines()[0].width, 0.01);
    label.SetText("Hi there");
    Frames();
    EXPECT_GT(bubble.Width(), width * 1.5f);
    label.SetText("Hi\nthere");
    Frames();
    EXPECT_GT(bubble.Height(), height * 1.5f);
}

TEST_F(LayoutTest, FollowsWhatIsSwitchedOffAndOn) {
    UIRect& row = AddRect({0, 0, 300, 50});
    row.GetObject().Add<HorizontalLayout>();
    Label& first = UIRect::Create("First", row).GetObject().Add<Label>();
    UIRect& second = UIRect::Create("Second", row);
    first.SetText("Hello");
    Frames();
    const float place = second.ScreenRect().x;
    EXPECT_GT(place, 10);
    // The object stays active, but without its label it takes up no width.
    first.SetEnabled(false);
    Frames();
    EXPECT_EQ(second.ScreenRect().x, 0);

    // The only canvas goes and comes back before the frame could follow.
    Canvas& whole = *root.Get<Canvas>();
    // The label needs a new layout from here on, and that need must survive the canvas going off
    // and on within the same frame.
    first.SetEnabled(true);
    whole.SetEnabled(false);
    whole.SetEnabled(true);
    whole.SetOrder(5);
    Frames();
    EXPECT_EQ(second.ScreenRect().x, place);
}

TEST_F(LayoutTest, FillsAGridRowByRow) {
    UIRect& grid = AddRect({0, 0, 250, 300});
    GridLayout& layout = grid.GetObject().Add<GridLayout>();
    // Two cells and a gap take 210 of the 250, a third column would need 320. So the third cell
    // opens a row at 300 - 50 - 10 - 50 = 190.
    layout.cellSize = {100, 50};
    layout.spacing = {10, 10};
    UIRect* cells[3];
    for (UIRect*& cell : cells)
        cell = &UIRect::Create("Cell", grid);
    Frames();
    EXPECT_EQ(cells[1]->ScreenRect(), (Rect{110, 250, 100, 50}));
    EXPECT_EQ(cells[2]->ScreenRect(), (Rect{0, 190, 100, 50}));
}

}  // namespace
}  // namespace engine
