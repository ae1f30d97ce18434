/*
 * Checks how raw input events become the per-frame state that a game reads. Events such as Press,
 * Type or TouchMove go in first, NextFrame makes them visible, and Keys, GetMouse, Touches, Pads
 * and TypedInput are read after it. Many cases put several events before a single NextFrame, to
 * see which are reported at once and which wait for a later frame. Each test has a Devices object
 * of its own, so nothing held or queued in one reaches the next.
 */
#include <functional>
#include <gtest/gtest.h>

#include "engine/input/Devices.h"

namespace engine {
namespace {

struct DevicesTest : testing::Test {
    Devices devices;
};

TEST_F(DevicesTest, ReportsTheFrameInWhichAKeyChanges) {
    devices.Press(Key::W);
    EXPECT_FALSE(devices.Keys().IsHeld(Key::W)) << "reports wait for the frame";
    devices.NextFrame();
    EXPECT_TRUE(devices.Keys().WentDown(Key::W) && devices.Keys().IsHeld(Key::W));
    // A frame without events separates the two questions: the key stays held, but the change
    // belongs to the frame before.
    devices.NextFrame();
    EXPECT_TRUE(devices.Keys().IsHeld(Key::W));
    EXPECT_FALSE(devices.Keys().WentDown(Key::W));
    devices.Release(Key::W);
    devices.NextFrame();
    EXPECT_TRUE(devices.Keys().WentUp(Key::W));
    EXPECT_FALSE(devices.Keys().IsHeld(Key::W));
}

// Press and release arrive before the same NextFrame. The first frame shows only the press, the
// second the release. A touch is still listed in the frame that ends it, so the list is empty only
// in the third.
TEST_F(DevicesTest, HoldsEvenTheShortestPressForAFrame) {
    devices.Press(Key::Space);
    devices.Release(Key::Space);
    devices.TouchDown(7, {10, 20});
    devices.TouchUp(7, {10, 20});
    devices.NextFrame();
    EXPECT_TRUE(devices.Keys().WentDown(Key::Space));
    ASSERT_EQ(devices.Touches().size(), 1u);
    EXPECT_EQ(devices.Touches()[0].phase, TouchPhase::Began);
    devices.NextFrame();
    EXPECT_TRUE(devices.Keys().WentUp(Key::Space));
    EXPECT_EQ(devices.Touches()[0].phase, TouchPhase::Ended);
    devices.NextFrame();
    EXPECT_TRUE(devices.Touches().empty());
}

// Thirty clicks would need sixty frames if every press and release got a frame of its own. Most of
// them have to be dropped, while the later mouse move and the S key still arrive in the very first
// frame.
TEST_F(DevicesTest, FastClicksDelayNothingElse) {
    devices.MoveMouse({10, 10});
    for (int click = 0; click < 30; ++click) {
        devices.Press(MouseButton::Left);
        devices.Release(MouseButton::Left);
    }
    devices.MoveMouse({50, 60});
    devices.Press(Key::S);
    devices.NextFrame();
    EXPECT_TRUE(devices.Keys().WentDown(Key::S));
    EXPECT_EQ(devices.GetMouse().position, (Vector2{50, 60}));
    ASSERT_EQ(devices.Touches().size(), 1u);
    EXPECT_EQ(devices.Touches()[0].position, (Vector2{10, 10})) << "it clicks where it was pressed";
    // Starts at 1 for the click already seen as a touch above. At two frames a click, ten more
    // frames could show five further presses; at most two may follow.
    int presses = 1;
    for (int frame = 0; frame < 10; ++frame) {
        devices.NextFrame();
        presses += devices.GetMouse().WentDown(MouseButton::Left);
    }
    EXPECT_GE(presses, 2);
    EXPECT_LE(presses, 3) << "it fires on after the last click";
    EXPECT_FALSE(devices.GetMouse().IsHeld(MouseButton::Left));
}

TEST_F(DevicesTest, KeepsChordsAndWrittenTextInOrder) {
    // Alt gets a frame of its own, so that it is already held when Return goes down. The three
    // later events share one frame, and Alt's release must not overtake the press of Return.
    devices.Press(Key::LeftAlt);
    devices.NextFrame();
    devices.Press(Key::Return);
    devices.Release(Key::Return);
    devices.Release(Key::LeftAlt);
    devices.NextFrame();
    EXPECT_EQ(devices.Modifiers(), KeyModifiers::Alt) << "Return went down with it";
    // Two frames let the waiting releases pass before the text part begins.
    devices.NextFrame();
    devices.NextFrame();

    devices.windowRequests.textEntry = true;
    std::string text;
    for (const char* letter : {"a", "b", "c"}) {
        devices.Type(letter);
        devices.Press(Key::Backspace);
        devices.Release(Key::Backspace);
    }
    // Sent after all the typing, so it has to be reported after the last Backspace, in whichever
    // of the eight frames that is.
    devices.Press(MouseButton::Left);
    devices.Release(MouseButton::Left);
    for (int frame = 0; frame < 8; ++frame) {
        devices.NextFrame();
        for (const Typed& typed : devices.TypedInput())
            text += typed.text.empty() ? "<" : typed.text;
        if (devices.GetMouse().WentDown(MouseButton::Left)) text += "click";
    }
    EXPECT_EQ(text, "a<b<c<click");

    // All that a slow frame brings: the word is there at once, and what leaves the field comes behind it.
    text.clear();
    for (const auto& [key, letter] :
         {std::pair(Key::N, "n"), std::pair(Key::O, "o"), std::pair(Key::O, "o"),
          std::pair(Key::Backspace, ""), std::pair(Key::Tab, ""), std::pair(Key::W, "w")}) {
        devices.Press(key);
        if (*letter) devices.Type(letter);
        devices.Release(key);
    }
    devices.Press(MouseButton::Left);
    devices.Type("x");
    // Each frame ends with a bar, so the string shows what came together: the letters n, o, o and
    // the Backspace, then Tab, then w, then the click with x, then nothing. Within a frame the
    // loop writes click and Tab before the text, whatever their order was.
    for (int frame = 0; frame < 5; ++frame) {
        devices.NextFrame();
        if (devices.GetMouse().WentDown(MouseButton::Left)) text += "click ";
        if (devices.Keys().WentDown(Key::Tab)) text += "Tab ";
        for (const Typed& typed : devices.TypedInput())
            text += typed.key == Key::Backspace ? "<" : typed.text;
        text += '|';
    }
    EXPECT_EQ(text, "noo<|Tab |w|click x||");
    EXPECT_FALSE(devices.Keys().IsHeld(Key::O));
}

// The finger lands first, yet the mouse's touch is expected at index 0, so whoever reads only the
// first touch gets the mouse.
TEST_F(DevicesTest, TakesTheMouseAsTheFirstTouchWhileTheCursorIsFree) {
    devices.TouchDown(1, {5, 5});
    devices.MoveMouse({100, 50});
    devices.Press(MouseButton::Left);
    devices.NextFrame();
    ASSERT_EQ(devices.Touches().size(), 2u);
    EXPECT_EQ(devices.Touches()[0].id, Devices::kMouseTouch);
    EXPECT_EQ(devices.Touches()[0].position, (Vector2{100, 50}));
    devices.MoveMouse({90, 50});
    devices.MoveMouse({80, 55});
    devices.NextFrame();
    // Both moves of the frame add up: from (100, 50) over (90, 50) to (80, 55) makes (-20, 5).
    EXPECT_EQ(devices.Touches()[0].delta, (Vector2{-20, 5}));
    EXPECT_EQ(devices.GetMouse().delta, (Vector2{-20, 5}));
    devices.Release(MouseButton::Left);
    // This frame ends the mouse's touch and the next one drops it. The single touch counted at the
    // end is the finger, which is still down.
    devices.NextFrame();
    devices.windowRequests.cursorLocked = true;
    devices.Press(MouseButton::Left);
    devices.NextFrame();
    EXPECT_TRUE(devices.GetMouse().IsHeld(MouseButton::Left));
    EXPECT_EQ(devices.Touches().size(), 1u);
}

TEST_F(DevicesTest, ATouchBeginsWhereItLandedHoweverFastItMoves) {
    devices.TouchDown(1, {10, 10});
    devices.TouchMove(1, {40, 10});
    devices.TouchMove(1, {70, 10});
    devices.Press(MouseButton::Left);
    // The mouse was pressed at (0, 0) and moved afterwards, so its touch begins there, although
    // the mouse itself reports the move at once.
    devices.MoveMouse({0, 30});
    devices.NextFrame();
    ASSERT_EQ(devices.Touches().size(), 2u);
    EXPECT_EQ(devices.Touches()[0].position, (Vector2{0, 0}));
    EXPECT_EQ(devices.Touches()[1].position, (Vector2{10, 10}));
    EXPECT_EQ(devices.GetMouse().delta, (Vector2{0, 30}));
    devices.TouchMove(1, {90, 10});
    devices.TouchUp(1, {90, 10});
    devices.NextFrame();
    EXPECT_EQ(devices.Touches()[0].delta, (Vector2{0, 30}));
    // The first frame held back the moves to 40 and 70; this one catches up from 10 to 90 in one
    // step.
    EXPECT_EQ(devices.Touches()[1].delta, (Vector2{80, 0}));
    EXPECT_EQ(devices.Touches()[1].phase, TouchPhase::Ended);
    EXPECT_EQ(devices.GetMouse().delta, Vector2()) << "it counted already";
}

TEST_F(DevicesTest, ReleasesEverythingWhenTheWindowLosesTheFocus) {
    devices.AddPad(3, "Pad");
    devices.Press(3, PadButton::A);
    devices.MoveAxis(3, PadAxis::LeftY, 1);
    devices.Press(Key::W);
    devices.TouchDown(1, {});
    devices.NextFrame();
    ASSERT_TRUE(devices.Pads()[0].IsHeld(PadButton::A));
    // Reported by the next frame like any other event. The pad stays listed, with its button
    // released and its axis back at 0.
    devices.ReleaseAll();
    devices.TouchUp(1, {});  // too late to be a click
    devices.NextFrame();
    EXPECT_EQ(devices.Pads()[0].Axis(PadAxis::LeftY), 0);
    EXPECT_TRUE(devices.Pads()[0].WentUp(PadButton::A));
    EXPECT_TRUE(devices.Keys().WentUp(Key::W));
    EXPECT_EQ(devices.Touches()[0].phase, TouchPhase::Cancelled);
}

TEST_F(DevicesTest, IsInUseWhileThePlayerDoesAnything) {
    devices.AddPad(3, "Worn pad");
    const std::pair<const char*, std::function<void()>> inputs[] = {
        {"aiming",
         [&] {
             devices.MoveMouse({10, 10}, {1, 0});
         }},
        {"the wheel",
         [&] {
             devices.TurnWheel({0, -1});
         }},
        {"a click", [&] { devices.Press(MouseButton::Right); }},
        {"a key", [&] { devices.Press(Key::Tab); }},
        {"a finger", [&] { devices.TouchDown(1, {}); }},
        {"a stick", [&] { devices.MoveAxis(3, PadAxis::RightX, -0.5f); }},
        {"a pad's button", [&] { devices.Press(3, PadButton::Y); }},
    };
    for (const auto& [name, use] : inputs) {
        // Ends what the case before left held. The first frame reports those releases and the
        // second has none, so only the new input can make the difference.
        devices.ReleaseAll();
        devices.NextFrame();
        // A stick may rest a little off its centre: 0.15 must not count as use, while the -0.5 of
        // the stick's own case must.
        devices.MoveAxis(3, PadAxis::RightX, 0.15f);
        devices.NextFrame();
        EXPECT_FALSE(devices.IsInUse()) << "before " << name;
        use();
        devices.NextFrame();
        EXPECT_TRUE(devices.IsInUse()) << name;
    }
}

TEST_F(DevicesTest, KeepsKeysAndTextInTheOrderInWhichTheyWereTyped) {
    devices.Press(Key::A);
    devices.Type("a");
    devices.Press(Key::Backspace);
    devices.Repeat(Key::Backspace);
    devices.Type("я");
    devices.NextFrame();
    const auto typed = devices.TypedInput();
    // One frame holds A, its text, Backspace, the repeat of Backspace and the last letter, so
    // index 3 is the repeat and not the first press.
    ASSERT_EQ(typed.size(), 5u);
    EXPECT_EQ(typed[1].text, "a");
    EXPECT_EQ(typed[3].key, Key::Backspace);
    EXPECT_EQ(typed[4].text, "я");
    devices.NextFrame();
    EXPECT_TRUE(devices.TypedInput().empty());
}

}  // namespace
}  // namespace engine
