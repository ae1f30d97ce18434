/*
 * Plays mouse and finger input into the interface and checks which objects hear of it and in what
 * order. Widgets carry a component that appends a word per event to a string, and the tests
 * compare that string after stepping frames. Input set on the devices takes effect in the next
 * frame, so a press and its release need a frame between them. Some tests ask Pointer directly
 * instead, without any devices.
 */
#include <algorithm>

#include "engine/interface/Pointer.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/Selectable.h"
#include "engine/interface/tests/Screen.h"

namespace engine {
namespace {

/// Writes down what it hears.
class Listener : public Component,
                 public PointerEnterHandler,
                 public PointerLeaveHandler,
                 public PointerDownHandler,
                 public PointerUpHandler,
                 public PointerClickHandler {
    ENGINE_CLASS(Listener)
public:
    // Grows for the whole test and is not cleared, so an expected string holds the full history.
    // Each word ends with a blank, and so do the expected strings.
    std::string received;
    void OnPointerEnter(PointerEvent&) override { received += "enter "; }
    void OnPointerLeave(PointerEvent&) override { received += "leave "; }
    void OnPointerDown(PointerEvent&) override { received += "down "; }
    void OnPointerUp(PointerEvent&) override { received += "up "; }
    void OnPointerClick(PointerEvent&) override { received += "click "; }
};

}  // namespace
}  // namespace engine

// Stands outside the namespaces and names the class in full, which is why they are closed above
// and opened again below.
ENGINE_MEMBERS(engine::Listener, engine::Component) {}

namespace engine {
namespace {

using PointerTest = ScreenTest;

TEST_F(PointerTest, HitsTheTopmostObjectAndBubblesToAHandler) {
    Listener& below = AddWidget<Listener>({0, 0, 200, 200});
    Listener& panel = AddWidget<Listener>({100, 0, 200, 200});
    // Covers {120, 20} but handles no event, so the click has to travel up to the panel. "below"
    // lies there too, yet hears nothing, because the panel was added later and is on top.
    Add<UIImage>({0, 0, 50, 50}, UIRect::Of(panel.GetObject()));  // an icon that wants nothing
    Click({120, 20});
    EXPECT_EQ(panel.received, "enter down up click ");
    EXPECT_EQ(below.received, "");
    Click({20, 20});
    EXPECT_EQ(panel.received, "enter down up click leave ");
    EXPECT_EQ(below.received, "enter down up click ");

    // Pressed on the panel and released over "below". The panel still gets the "up" that belongs
    // to its press, after the "leave".
    devices.MoveMouse({120, 20});
    devices.Press(MouseButton::Left);
    Frames();
    devices.MoveMouse({20, 20});
    devices.Release(MouseButton::Left);
    Frames(2);
    EXPECT_EQ(panel.received, "enter down up click leave enter down leave up ")
        << "released beside it: no click";
}

TEST_F(PointerTest, AFingerPressesASmallControlBesideIt) {
    Listener& area = AddWidget<Listener>({0, 0, 1000, 500});
    const Toggle& small = AddWidget<Toggle>({100, 100, 30, 30});
    AddWidget<Button>({140, 100, 30, 30});
    AddWidget<Button>({500, 100, 100, 100});
    const auto tap = [&](Vector2 at) {
        devices.TouchDown(1, at);
        Frames(2);
        devices.TouchUp(1, at);
        Frames(2);
    };
    // This point is 10 pixels left of the toggle and the next one 10 above it; both still switch
    // it.
    tap({90, 115});
    EXPECT_TRUE(small.IsOn());
    tap({115, 140});
    EXPECT_FALSE(small.IsOn());
    tap({142, 115});
    EXPECT_FALSE(small.IsOn()) << "the neighbour was touched itself";
    EXPECT_EQ(area.received, "");
    // 20 pixels from the toggle is too far, so the area behind takes this tap and the one beside
    // the large button. That makes its two clicks.
    tap({80, 115});
    tap({490, 150});  // a large control needs no help
    EXPECT_FALSE(small.IsOn());
    EXPECT_EQ(area.received, "enter down up click leave enter down up click leave ");
    Click({90, 115});
    EXPECT_FALSE(small.IsOn()) << "a mouse is exact";
    InterfaceLoop::SetScreenSize({500, 1000});  // held upright
    // The screen is twice as high now, yet the reach of a finger must stay below 20 pixels.
    tap({80, 115});
    EXPECT_FALSE(small.IsOn());
}

TEST_F(PointerTest, ListsAllHitsAndForwardsEventsToExactlyOneObject) {
    Listener& below = AddWidget<Listener>({0, 0, 200, 200});
    Listener& above = AddWidget<Listener>({0, 0, 100, 100});
    UIImage& icon = Add<UIImage>({0, 0, 100, 100}, UIRect::Of(above.GetObject()));
    const std::vector<SceneObject*> hits = Pointer::HitsAt({50, 50});
    EXPECT_EQ(hits, (std::vector{&icon.GetObject(), &above.GetObject(), &below.GetObject()}));
    PointerEvent event;
    // Run does not bubble: the icon has no click handler, and its parent, which has one, is not
    // called.
    EXPECT_FALSE(Pointer::Run(icon.GetObject(), &PointerClickHandler::OnPointerClick, event));
    EXPECT_TRUE(Pointer::Run(below.GetObject(), &PointerClickHandler::OnPointerClick, event));
    EXPECT_EQ(below.received, "click ");
    EXPECT_EQ(above.received, "");
}

TEST_F(PointerTest, IsStoppedByGatesMasksAndInactiveObjects) {
    UIRect& frame = AddRect({0, 0, 500, 500});
    UIGroup& gate = frame.GetObject().Add<UIGroup>();
    UIRect& window = AddRect({0, 0, 100, 100}, &frame);
    window.GetObject().Add<Mask>();
    UIImage& wide = Add<UIImage>({0, 0, 300, 300}, &window);
    const auto isHit = [&](Vector2 at) {
        const auto hits = Pointer::HitsAt(at);
        return std::ranges::find(hits, &wide.GetObject()) != hits.end();
    };
    EXPECT_TRUE(isHit({50, 50}));
    EXPECT_FALSE(isHit({150, 50})) << "outside of the mask";
    window.GetObject().Add<UIImage>();
    window.GetObject().Get<Mask>()->byShape = true;
    // The mask's field was written directly, without a setter that could report the change, so the
    // tree is marked by hand.
    InterfaceLoop::MarkTree();
    EXPECT_TRUE(isHit({50, 50}));
    EXPECT_FALSE(isHit({150, 50}));
    gate.SetAcceptsPointer(false);
    EXPECT_FALSE(isHit({50, 50}));
    gate.SetAcceptsPointer(true);
    wide.SetAcceptsPointer(false);
    EXPECT_FALSE(isHit({50, 50}));
    wide.SetAcceptsPointer(true);
    // A point far from the window is tested, since a rectangle without extent must not appear to
    // contain everything. Below, a zero in z alone does no harm to a flat rectangle.
    window.GetObject().SetLocalScale({0, 0, 0});
    EXPECT_TRUE(Pointer::HitsAt({900, 400}).empty()) << "what is scaled to nothing lies nowhere";
    window.GetObject().SetLocalScale({1, 1, 0});
    EXPECT_TRUE(isHit({50, 50}));
    window.GetObject().SetActive(false);
    EXPECT_FALSE(isHit({50, 50}));
}

TEST_F(PointerTest, FollowsSeveralFingersAtOnce) {
    Listener& left = AddWidget<Listener>({0, 0, 100, 100});
    Listener& right = AddWidget<Listener>({200, 0, 100, 100});
    devices.TouchDown(1, {50, 50});
    devices.TouchDown(2, {250, 50});
    Frames();
    devices.TouchUp(1, {50, 50});
    Frames();
    EXPECT_EQ(left.received, "enter down up click leave ");
    EXPECT_EQ(right.received, "enter down ");
    // Ends the second touch without a regular lift, so "up" and "leave" arrive but no "click".
    devices.ReleaseAll();
    Frames();
    EXPECT_EQ(right.received, "enter down up leave ") << "a cancelled touch clicks nothing";
}

TEST_F(PointerTest, NoticesAFingerThatWasLiftedWhileThereWasNoInterface) {
    Listener& panel = AddWidget<Listener>({0, 0, 100, 100});
    devices.TouchDown(1, {50, 50});
    Frames();
    root.Get<Canvas>()->SetEnabled(false);
    // The lift happens while the canvas is off. The old press must still end, without a click, or
    // the next touch with the same number could not begin with a fresh "enter down".
    devices.TouchUp(1, {50, 50});
    Frames(2);
    root.Get<Canvas>()->SetEnabled(true);
    devices.TouchDown(1, {50, 50});
    Frames();
    devices.TouchUp(1, {50, 50});
    Frames();
    EXPECT_EQ(panel.received, "enter down up leave enter down up click leave ");
}

TEST_F(PointerTest, ADragOfTheListTakesThePressFromItsButton) {
    UIImage& back = Add<UIImage>({0, 0, 100, 200});
    ScrollView& view = back.GetObject().Add<ScrollView>();
    // The content reaches from -400 to 200, so its top meets the top of the view and 400 pixels
    // are hidden below.
    UIRect& content = AddRect({0, -400, 100, 600}, UIRect::Of(back.GetObject()));
    view.SetContent(&content);
    Listener& row = AddWidget<Listener>({0, 0, 100, 600}, &content);
    Frames();
    // Dragging up by 100 pixels must move the content by more than 50. The row loses its press to
    // the scrolling and gets no "click".
    Drag({50, 50}, {50, 150});
    EXPECT_EQ(row.received, "enter down up leave ");
    EXPECT_GT(content.AnchoredPosition().y, -350);
}

}  // namespace
}  // namespace engine
