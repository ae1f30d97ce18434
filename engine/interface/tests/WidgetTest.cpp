/*
 * Operates the widgets as a player would, with mouse, fingers, keys and input method, and checks
 * their values, their events and where their parts stand on the screen. Coordinates grow to the
 * right and upwards. Most tests build their widgets, attach a Count to the events, feed devices
 * and let Frames() pass before they look. Two fixtures prepare what is shared: ScrollTest a view
 * with content three times its height, InputTest a text field with its label and placeholder.
 */
#include <algorithm>

#include "engine/interface/CanvasDrawing.h"
#include "engine/interface/Dropdown.h"
#include "engine/interface/InputField.h"
#include "engine/interface/Layout.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/tests/Screen.h"

namespace engine {
namespace {

// Listens to an event: counts the calls and keeps a copy of the last values. With an empty T it
// serves events that carry none.
template <class... T>
struct Count {
    int calls = 0;
    std::tuple<T...> last;
    void Receive(T... values) {
        ++calls;
        last = {values...};
    }
};

using WidgetTest = ScreenTest;

TEST_F(WidgetTest, AButtonShowsItsStateAndClicksOnlyWhenItMay) {
    UIRect& window = AddRect({0, 0, 500, 500});
    UIGroup& group = window.GetObject().Add<UIGroup>();
    Button& button = AddWidget<Button>({0, 0, 100, 50}, &window);
    Count<> clicks;
    button.onClick.Add(&clicks, &Count<>::Receive);
    button.colors.pressed = {0.5f, 0.5f, 0.5f, 1};
    button.colors.fadeSeconds = 0.1f;

    devices.MoveMouse({50, 20});
    Frames();
    EXPECT_EQ(button.State(), SelectableState::Highlighted);
    devices.Press(MouseButton::Left);
    // Part of the fade of 0.1 seconds, so the tint lies between 1 and the pressed 0.5; the ten
    // frames after it finish the fade.
    Frames(3);
    EXPECT_EQ(button.State(), SelectableState::Pressed);
    const float fading = button.Target()->Tint().r;
    EXPECT_TRUE(fading < 1 && fading > 0.5f) << fading;
    Frames(10);
    EXPECT_EQ(button.Target()->Tint().r, 0.5f);
    devices.Release(MouseButton::Left);
    Frames();
    EXPECT_EQ(clicks.calls, 1);

    group.SetInteractable(false);
    // No frame passes in between: a change of the group reaches the button's state at once.
    EXPECT_EQ(button.State(), SelectableState::Disabled);
    Click({50, 20});
    // A group that is switched off no longer blocks what is in it, even though it is still set to
    // not interactable.
    group.SetEnabled(false);
    EXPECT_NE(button.State(), SelectableState::Disabled);
    group.SetEnabled(true);
    EXPECT_EQ(button.State(), SelectableState::Disabled);
    group.SetInteractable(true);
    // The other way round: the group allows clicks and the button itself refuses them.
    button.SetInteractable(false);
    Click({50, 20});
    EXPECT_EQ(clicks.calls, 1);
}

TEST_F(WidgetTest, OneToggleOfAGroupIsOn) {
    ToggleGroup& group = AddRect({0, 0, 500, 500}).GetObject().Add<ToggleGroup>();
    Toggle* toggles[3];
    Count<bool> changes[3];
    for (int i = 0; i < 3; ++i) {
        toggles[i] = &AddWidget<Toggle>({float(i) * 100, 0, 90, 50}, UIRect::Of(group.GetObject()));
        toggles[i]->SetGroup(&group);
        toggles[i]->onValueChanged.Add(&changes[i], &Count<bool>::Receive);
    }
    Click({50, 20});
    Click({150, 20});
    EXPECT_EQ(group.ActiveToggle(), toggles[1]);
    EXPECT_FALSE(toggles[0]->IsOn());
    // Once for going on, and once for going off when its neighbour was chosen.
    EXPECT_EQ(changes[0].calls, 2);
    Click({150, 20});
    EXPECT_TRUE(toggles[1]->IsOn()) << "the last one stays on";
    toggles[2]->SetOnSilently(true);
    EXPECT_EQ(group.ActiveToggle(), toggles[2]);
    // Still the one call from its own click: being turned off by a silent change is silent as
    // well.
    EXPECT_EQ(changes[1].calls, 1);
    EXPECT_EQ(changes[2].calls, 0);
    // Code may turn off the last one, which a click could not.
    group.SetAllOff();
    EXPECT_EQ(group.ActiveToggle(), nullptr);

    // A page that is filled before it is shown
    toggles[1]->SetOn(true);
    group.GetObject().SetActive(false);
    // The rule of the group has to hold while its page is inactive, or two toggles would be on
    // when it is shown.
    toggles[0]->SetOn(true);
    EXPECT_FALSE(toggles[1]->IsOn());
    group.GetObject().SetActive(true);
    EXPECT_EQ(group.ActiveToggle(), toggles[0]);
    toggles[0]->SetGroup(nullptr);
    toggles[2]->SetOn(true);
    EXPECT_TRUE(toggles[0]->IsOn()) << "it has left the group";
}

TEST_F(WidgetTest, ASliderStaysInItsRangeAndFollowsTheFinger) {
    Slider& slider = AddWidget<Slider>({100, 100, 200, 20});
    UIRect& handle = UIRect::Create("Handle", *UIRect::Of(slider.GetObject()));
    slider.SetParts(nullptr, &handle);
    Count<float> changes;
    slider.onValueChanged.Add(&changes, &Count<float>::Receive);
    slider.SetRange(0, 10);
    slider.SetValue(25);
    EXPECT_EQ(slider.Value(), 10);
    Drag({120, 110}, {200, 300});
    // The slider reaches from x = 100 to 300, so 200 is its middle: (200 - 100) / 200 * 10 = 5.
    // The finger's height, far above the slider, does not matter.
    EXPECT_NEAR(slider.Value(), 5, 0.01);
    EXPECT_NEAR(handle.GetObject().Position().x, 200, 0.5);
    slider.SetWholeNumbers(true);
    // Taken after the switch to whole numbers, which may itself have changed the value a little.
    const int calls = changes.calls;
    // Rounds to 5, the value it already has, so nobody is told.
    slider.SetValue(5.4f);
    EXPECT_EQ(slider.Value(), 5);
    EXPECT_EQ(changes.calls, calls);
}

struct ScrollTest : ScreenTest {
    // Members are initialised in the order they are declared: view and content are built on back,
    // which must stay first.
    UIRect& back = AddRect({0, 0, 100, 200});
    ScrollView& view = back.GetObject().Add<UIImage>().GetObject().Add<ScrollView>();
    UIRect& content = UIRect::Create("Content", back);
    ScrollTest() {
        // Hung from the top edge, as wide as the view and 600 high. AnchoredPosition().y is thus
        // the distance scrolled: 0 at the top, and 600 - 200 = 400 at the bottom.
        content.SetAnchors({0, 1}, {1, 1});
        content.SetPivot({0, 1});
        content.SetSizeDelta({0, 600});
        content.SetAnchoredPosition({});
        view.SetContent(&content);
        Frames();
    }
};

TEST_F(ScrollTest, ASwipeAcrossASliderIsTheLists) {
    // Content at rest begins at y = -400, so the slider appears at -400 + 500 = 100 on the screen,
    // within reach of the drags below.
    const Slider& slider = AddWidget<Slider>({0, 500, 100, 20}, &content);
    Frames();
    // 60 upwards against 10 sideways: the list takes the finger, and the slider must not jump to
    // where it was touched.
    Drag({50, 110}, {60, 170});
    EXPECT_EQ(slider.Value(), 0);
    EXPECT_GT(content.ScreenRect().y, -360);
    view.SetVerticalPosition(1);
    // Now 25 sideways against 10 upwards: the slider takes it and ends at 75 / 100, while the list
    // stays where it is.
    Drag({50, 110}, {75, 120});
    EXPECT_NEAR(slider.Value(), 0.75f, 0.01);
    EXPECT_EQ(content.ScreenRect().y, -400);
    Drag({20, 110}, {20, 110});
    EXPECT_NEAR(slider.Value(), 0.2f, 0.01) << "a tap";
    devices.MoveMouse({80, 110});
    devices.Press(MouseButton::Left);
    Frames();
    // A pressed mouse button sets the value at once; there is no waiting to see which way it goes.
    EXPECT_NEAR(slider.Value(), 0.8f, 0.01) << "a mouse scrolls by its wheel";
}

TEST_F(ScrollTest, CountsFromTheBottom) {
    EXPECT_FLOAT_EQ(view.VerticalPosition(), 1);
    view.SetVerticalPosition(0);
    EXPECT_EQ(content.ScreenRect().y, 0);
    view.SetVerticalPosition(0.5f);
    // Half of the 400 that can be scrolled is 200 below the view's lower edge.
    EXPECT_EQ(content.ScreenRect().y, -200);
    // Now the content is lower than the view: its top belongs at 200, which puts its lower edge at
    // 200 - 100 = 100.
    content.SetSizeDelta({0, 100});
    Frames(60);
    EXPECT_NEAR(content.ScreenRect().y, 100, 0.5) << "short content stands at the top";
}

TEST_F(ScrollTest, HasInertiaAndSpringsBackFromItsEnd) {
    Count<Vector2> changes;
    view.onValueChanged.Add(&changes, &Count<Vector2>::Receive);
    Drag({50, 50}, {50, 150}, 5);
    const float released = content.AnchoredPosition().y;
    EXPECT_NEAR(released, 100, 25);
    Frames(10);
    // The finger is gone, but its speed carries the content on.
    EXPECT_GT(content.AnchoredPosition().y, released + 20);
    // Long enough to come to rest, so that the count taken next is final.
    Frames(600);
    const int calls = changes.calls;
    EXPECT_GT(calls, 5);
    Frames(10);
    EXPECT_EQ(changes.calls, calls) << "at rest nothing is told";

    view.SetVerticalPosition(1);
    devices.TouchDown(1, {50, 150});
    Frames();
    // Pulls down by 100 while the list is already at its top. The content gives way, but by less
    // than the finger moves.
    devices.TouchMove(1, {50, 50});
    Frames(2);
    EXPECT_LT(content.AnchoredPosition().y, -10) << "pulled over its end";
    EXPECT_GT(content.AnchoredPosition().y, -100);
    devices.TouchUp(1, {50, 50});
    Frames(120);
    EXPECT_NEAR(content.AnchoredPosition().y, 0, 0.2);
}

TEST_F(ScrollTest, StaysInPlaceInAWindowThatOpensFromNothing) {
    // At a scale of zero the view covers no pixels, and the position must not be worked out from
    // such a size.
    root.SetLocalScale({0, 0, 0});
    view.SetVerticalPosition(0.5f);
    root.Get<Canvas>()->SetEnabled(false);  // it would take its size back
    Frames(20);
    EXPECT_FLOAT_EQ(view.VerticalPosition(), 0.5f);
}

TEST_F(ScrollTest, FollowsTheLastOfTwoFingers) {
    devices.TouchDown(1, {50, 150});
    devices.TouchDown(2, {80, 20});
    Frames();
    // The fingers move 50 in opposite directions. Finger 2 came last, so the content goes up with
    // it instead of standing still.
    devices.TouchMove(1, {50, 100});
    devices.TouchMove(2, {80, 70});
    Frames();
    const float pulled = content.AnchoredPosition().y;
    EXPECT_GT(pulled, 20);
    devices.TouchMove(1, {50, 90});
    Frames();
    EXPECT_EQ(content.AnchoredPosition().y, pulled);
    // Lifting the finger that is ignored must not end the drag: the next 10 pixels of finger 2
    // count in full.
    devices.TouchUp(1, {50, 90});
    devices.TouchMove(2, {80, 80});
    Frames();
    EXPECT_EQ(content.AnchoredPosition().y, pulled + 10);
}

TEST_F(ScrollTest, FollowsWheelAndBar) {
    Scrollbar& bar = AddWidget<Scrollbar>({110, 0, 10, 200});
    UIRect& handle = UIRect::Create("Handle", *UIRect::Of(bar.GetObject()));
    bar.SetHandle(&handle);
    view.SetBars(nullptr, &bar);
    Frames();
    // The handle shows which part is visible: 200 of 600.
    EXPECT_NEAR(bar.HandleSize(), 1.0f / 3, 0.01);
    EXPECT_FLOAT_EQ(bar.Value(), 1);
    devices.MoveMouse({50, 100});
    devices.TurnWheel({0, -2});
    Frames();
    EXPECT_EQ(content.AnchoredPosition().y, 2 * view.wheelStep);
    bar.SetValue(0.25f);
    // A value of 0.25 leaves three quarters of the 400 above the view, which is 300, and it
    // applies without waiting for a frame.
    EXPECT_EQ(content.AnchoredPosition().y, 300);
}

struct InputTest : ScreenTest {
    InputField& field = AddWidget<InputField>({0, 0, 300, 40});
    Label& label = Add<Label>({10, 0, 280, 40}, UIRect::Of(field.GetObject()));
    UIImage& placeholder = Add<UIImage>({10, 0, 280, 40}, UIRect::Of(field.GetObject()));
    InputTest() {
        // Label and placeholder lie on top of the field and would otherwise catch the clicks meant
        // for it.
        label.SetAcceptsPointer(false);
        placeholder.SetAcceptsPointer(false);
        field.SetParts(&label, &placeholder);
        Frames();
    }
    // The modifier goes down before the key and comes up after it. A frame runs between press and
    // release, so the field sees the key held with its modifier.
    void Press(Key key, Key with = Key::None) {
        if (with != Key::None) devices.Press(with);
        devices.Press(key);
        Frames();
        devices.Release(key);
        if (with != Key::None) devices.Release(with);
        Frames();
    }
};

TEST_F(InputTest, WritesWhatIsTypedWhileItHasTheFocus) {
    Count<std::string> changes, submits, ends;
    field.onValueChanged.Add(&changes, &Count<std::string>::Receive);
    field.onSubmit.Add(&submits, &Count<std::string>::Receive);
    field.onEndEdit.Add(&ends, &Count<std::string>::Receive);
    // Nothing has the focus yet, so this letter must be lost.
    devices.Type("x");
    Frames();
    EXPECT_EQ(field.GetText(), "");
    Click({150, 20});
    EXPECT_TRUE(devices.windowRequests.textEntry);
    devices.Type("Привет");
    Frames();
    EXPECT_EQ(label.GetText(), "Привет");
    EXPECT_FALSE(placeholder.IsRunning());
    // Removes a whole letter, though each of these takes two bytes in UTF-8.
    Press(Key::Backspace);
    Press(Key::Home);
    devices.Type("!");
    Frames();
    EXPECT_EQ(std::get<0>(changes.last), "!Приве");
    Press(Key::Return);
    EXPECT_EQ(submits.calls, 1);
    EXPECT_EQ(ends.calls, 1);
    EXPECT_EQ(field.Keyboard(), KeyboardState::Done);
    EXPECT_FALSE(devices.windowRequests.textEntry);
    Click({150, 20});
    EXPECT_EQ(field.Keyboard(), KeyboardState::Visible);
    // The player may have closed the on-screen keyboard, which nobody tells: a touch requests it again.
    const WindowRequests before = devices.windowRequests;
    devices.TouchDown(1, {150, 20});
    Frames();
    devices.TouchUp(1, {150, 20});
    Frames();
    EXPECT_NE(devices.windowRequests, before);
    devices.Type("nonsense");
    Frames();
    // Brings back the text from the moment the field got the focus.
    Press(Key::Escape);
    EXPECT_EQ(field.GetText(), "!Приве");
    EXPECT_EQ(field.Keyboard(), KeyboardState::Cancelled);
    Click({150, 20});
    // Takes away the focus and the text entry with it, so what is typed next goes nowhere.
    field.SetInteractable(false);
    devices.Type("too late");
    Frames();
    EXPECT_EQ(field.GetText(), "!Приве");
    EXPECT_FALSE(devices.windowRequests.textEntry);
}

TEST_F(InputTest, ReplacesTheSelectionAndKeepsToItsLimit) {
    field.SetText("tank one");
    Click({295, 20});
    EXPECT_EQ(field.Caret(), 8);
    // Jumps to the start of the word: "tank " is 5 long.
    Press(Key::Left, Key::LeftControl);
    EXPECT_EQ(field.Caret(), 5);
    Press(Key::End, Key::LeftShift);
    Press(Key::X, Key::LeftControl);
    EXPECT_EQ(field.GetText(), "tank ");
    EXPECT_EQ(devices.clipboard, "one");
    field.SetCharacterLimit(9);
    Press(Key::V, Key::LeftControl);
    // The first paste made "tank one", which is 8 long; under the limit of 9 the second adds one
    // letter.
    devices.Press(Key::LeftControl);
    Frames();
    devices.Press(Key::V);
    // Press and release arrive in the same frame. The paste counts if Control was down when V was
    // pressed, not when the frame looks.
    devices.Release(Key::LeftControl);  // a quick hand
    devices.Release(Key::V);
    Frames(2);
    EXPECT_EQ(field.GetText(), "tank oneo");
    Press(Key::A, Key::LeftControl);
    devices.clipboard = "two\r\nlines\n";
    Press(Key::V, Key::LeftControl);
    // The line break of two characters becomes one space, and the result fills the limit of 9
    // exactly.
    EXPECT_EQ(field.GetText(), "two lines");

    field.SetCharacterLimit(3);  // in 16-bit units: a tank emoji takes two, and is not cut in half
    field.SetText("ab\U0001F699");
    EXPECT_EQ(field.GetText(), "ab");
    // Zero means no limit; the longer numbers below rely on it.
    field.SetCharacterLimit(0);

    std::vector<std::string> american;
    for (std::size_t key = 0; key < NamesOf(Key()).Entries().size(); ++key)
        american.push_back(devices.Character(Key(key)));
    std::vector<std::string> french = american;  // the letter counts, not its place
    std::swap(french[std::size_t(Key::A)], french[std::size_t(Key::Q)]);
    devices.UseLayout(french);
    // With the swapped layout this key types a q, so it must not select everything; the key in the
    // place of Q does.
    Press(Key::A, Key::LeftControl);
    EXPECT_EQ(field.SelectionStart(), field.SelectionEnd());
    Press(Key::Q, Key::LeftControl);
    EXPECT_EQ(field.SelectionStart(), 0);
    EXPECT_EQ(field.SelectionEnd(), 2);
    devices.UseLayout(american);

    field.SetKind(InputKind::Integer);
    field.SetText("");
    devices.Type("--12a.3");
    Frames();
    // One minus at the front is allowed; the second one, the letter and the point are dropped.
    EXPECT_EQ(field.GetText(), "-123");
    Press(Key::A, Key::LeftControl);
    field.SetKind(InputKind::Decimal);
    // Replaces the selected number. A decimal keeps its first point and loses the second.
    devices.Type("-1.2.3");
    Frames();
    EXPECT_EQ(field.GetText(), "-1.23");
}

TEST_F(InputTest, ShowsWhatTheInputMethodComposesUntilThatIsOver) {
    field.SetText("ab");
    field.SetCharacterLimit(2);
    Click({150, 20});
    const auto compose = [&](std::string_view text) {
        devices.Compose(text);
        Frames();
        return label.GetText();
    };
    // The field is full, but a word in the making is shown beyond the limit; it is checked when it
    // is typed for good.
    EXPECT_EQ(compose("ni"), "abni");
    EXPECT_EQ(compose(""), "ab") << "given up";
    compose("ni");
    devices.Type("你");
    Frames();
    EXPECT_EQ(label.GetText(), "ab") << "there is no room for it";
}

TEST_F(InputTest, KeepsAWordThatIsStillComposedWhenThePlayerLeavesOrSends) {
    Count<std::string> submits;
    field.onSubmit.Add(&submits, &Count<std::string>::Receive);
    field.SetText("see you ");
    Click({150, 20});
    devices.Compose("tomorrow");
    Frames();
    // A click beside the field ends the editing, and the unfinished word becomes part of the text.
    Click({150, 400});
    EXPECT_EQ(field.GetText(), "see you tomorrow");
    devices.Type("tomorrow");  // the interrupted input method types it too
    Click({295, 20});
    EXPECT_EQ(field.GetText(), "see you tomorrow");

    devices.Compose("!");
    Frames();
    Press(Key::Return);
    EXPECT_EQ(std::get<0>(submits.last), "see you tomorrow!");
    EXPECT_EQ(field.GetText(), "see you tomorrow!");
    Click({295, 20});
    devices.Compose("?");
    Frames();
    // Unlike Return, Escape drops the unfinished "?" along with the rest of the edit.
    Press(Key::Escape);
    EXPECT_EQ(field.GetText(), "see you tomorrow!");
}

TEST_F(InputTest, KeysThatEndAWordFollowIt) {
    Count<std::string> submits;
    field.onSubmit.Add(&submits, &Count<std::string>::Receive);
    field.SetText("안녕");
    Click({295, 20});
    field.Select(1, 2);  // the word takes the place of what is selected
    devices.Compose("녕");
    Frames();
    // All that a slow frame brings.
    for (const auto& [word, key, typed] :
         {std::tuple("녕", Key::Space, " "), std::tuple("하", Key::Period, "."),
          std::tuple("요", Key::Return, "")}) {
        // The order of one finished word: composed, cleared, typed, and then the key that ended
        // it. If the field handled keys before text, Return would submit without the last
        // syllable.
        devices.Compose(word);
        devices.Compose("");
        devices.Type(word);
        devices.Compose("");
        devices.Press(key);
        if (*typed) devices.Type(typed);
        devices.Release(key);
    }
    Frames(5);
    EXPECT_EQ(std::get<0>(submits.last), "안녕 하.요");
    EXPECT_EQ(submits.calls, 1);
}

TEST_F(InputTest, WritingGoesOnBehindWhatTheGamePutsIn) {
    Click({150, 20});
    devices.Type("old");
    Frames();
    // Replaces the text in the middle of an edit. The caret has to move behind it, and it becomes
    // what Escape goes back to.
    field.SetText("Fox, ");
    devices.Type("yes");
    Frames();
    EXPECT_EQ(field.GetText(), "Fox, yes");
    Press(Key::Escape);
    EXPECT_EQ(field.GetText(), "Fox, ") << "not what stood there before";

    field.keepsTextOnEscape = true;
    Click({295, 20});
    devices.Type("later");
    Frames();
    Press(Key::Escape);
    EXPECT_EQ(field.GetText(), "Fox, later");
}

TEST_F(InputTest, ShowsTheCaretInALongText) {
    Click({150, 20});
    const float home = label.GetObject().Position().x;
    devices.Type("short");
    Frames();
    EXPECT_EQ(label.GetObject().Position().x, home);
    devices.Type(" and then a text that is much longer than the field is wide");
    Frames();
    const auto caretPlace = [&] {
        return label.GetObject().Position().x + label.GetLayout().CaretRect(field.Caret()).x;
    };
    // The field ends at 300; the label slides to the left until the caret stands just inside that
    // edge.
    EXPECT_NEAR(caretPlace(), 297, 1);
    Press(Key::Home);
    EXPECT_EQ(label.GetObject().Position().x, home);
    Press(Key::End);
    Click({150, 400});
    EXPECT_EQ(label.GetObject().Position().x, home) << "afterwards its start is seen";

    field.GetObject().Add<Mask>();
    field.SetText(std::string(200, 'm'));
    Click({150, 20});
    Press(Key::End);
    CanvasDrawing& drawing = root.Get<Canvas>()->Drawing();
    drawing.Update();
    // Looks for letters near the right edge of the field. They would be missing if only the
    // beginning of the 200 letters were drawn.
    EXPECT_TRUE(std::ranges::any_of(drawing.Vertices(), [](const ShapeVertex& vertex) {
        return vertex.text != 0 && vertex.position.x > 200 && vertex.position.x < 290;
    })) << "the end of a very long one is drawn";
}

TEST_F(InputTest, HidesPasswordsAndSelectsByDragging) {
    field.SetKind(InputKind::Password);
    field.SetText("secret");
    EXPECT_EQ(label.GetText(), "••••••");
    Drag({290, 20}, {2, 20});
    // Dragging from right to left still gives a start that lies before the end.
    EXPECT_EQ(field.SelectionStart(), 0);
    EXPECT_EQ(field.SelectionEnd(), 6);
    Press(Key::C, Key::LeftControl);
    EXPECT_EQ(devices.clipboard.find("secret"), std::string::npos);
}

TEST_F(WidgetTest, ADropDownOpensOverEverythingAndClosesWithTheChoice) {
    Dropdown& dropdown = AddWidget<Dropdown>({100, 300, 200, 40});
    UIRect& self = *UIRect::Of(dropdown.GetObject());
    Label& caption = Add<Label>({0, 0, 200, 40}, &self);
    // Hangs below the dropdown, from y = 300 down to 180, exactly over the button that is added
    // further down.
    UIRect& list = AddRect({0, -120, 200, 120}, &self, "List");
    VerticalLayout& layout = list.GetObject().Add<VerticalLayout>();
    // The rows keep their own height of 40, so the second one covers y = 220 to 260.
    layout.controlsHeight = false;
    Toggle& row = AddWidget<Toggle>({0, 0, 200, 40}, &list);
    Add<Label>({0, 0, 200, 40}, UIRect::Of(row.GetObject()));
    dropdown.SetParts(&caption, &list, &row);
    list.GetObject().SetActive(false);
    // Added after the dropdown, so it would lie above the list if the order of the objects
    // decided.
    Button& beneath = AddWidget<Button>({100, 180, 200, 120});
    Count<> clicks;
    beneath.onClick.Add(&clicks, &Count<>::Receive);
    dropdown.SetOptions({"Easy", "Normal", "Hard"});
    EXPECT_EQ(caption.GetText(), "Easy");

    Click({200, 320});
    ASSERT_TRUE(dropdown.IsOpen());
    Frames();
    Click({200, 240});  // the second row
    EXPECT_EQ(dropdown.Value(), 1);
    EXPECT_EQ(caption.GetText(), "Normal");
    EXPECT_FALSE(dropdown.IsOpen());
    EXPECT_EQ(clicks.calls, 0);
    Click({200, 320});
    Click({900, 100});
    EXPECT_FALSE(dropdown.IsOpen()) << "a click beside it closes it";
    EXPECT_EQ(dropdown.Value(), 1);
    // The same place as the second row: with the list closed, the click reaches the button.
    Click({200, 240});
    EXPECT_EQ(clicks.calls, 1);
    dropdown.SetOptions({});
    EXPECT_EQ(dropdown.Value(), -1);
}

}  // namespace
}  // namespace engine
