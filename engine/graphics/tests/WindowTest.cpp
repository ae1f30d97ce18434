/*
 * Sends SDL events through SDL's own queue to an offscreen window and checks what reaches Devices
 * and World. Each push is followed by a world step, whose Input stage runs Devices::NextFrame, so
 * the expectations after it read the state of that frame. Devices is one object for the whole
 * process, so the fixture resets it at the end; otherwise keys and touches held by one test would
 * still be held in the next.
 */
#include <SDL2/SDL.h>
#include <chrono>
#include <gtest/gtest.h>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/RenderThread.h"
#include "engine/graphics/WindowEvents.h"
#include "engine/input/Devices.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

SDL_Window* CurrentWindow() {
    SDL_Window* window = nullptr;
    // SDL keeps the current GL window per thread, so the question goes through RunAndWait. The
    // lambda writes to a local, which works only because the call waits for it.
    RunAndWait([&] { window = SDL_GL_GetCurrentWindow(); });
    return window;
}

/// The window's events, without a display.
struct WindowTest : testing::Test {
    World world;
    Graphics graphics{{.offscreen = true, .width = 200, .height = 100}};
    // Members are made in the order of declaration: CurrentWindow finds a window only once
    // graphics exists.
    WindowEvents events{graphics, CurrentWindow()};
    Devices& devices = Devices::Get();

    WindowTest() {
        world.Add(FrameStage::Input, {&devices, &Devices::NextFrame});
        world.Step(0.02);
    }
    ~WindowTest() override { devices.Reset(); }

    void Push(SDL_Event event) {
        // SDL returns 1 for a queued event and 0 for a filtered one. A failed assertion leaves
        // only this helper; the test itself goes on.
        ASSERT_EQ(SDL_PushEvent(&event), 1);
        world.Step(0.02);
    }
    void Touches(Uint32 type, float x, float y) {
        SDL_Event event{};
        event.type = type;
        event.tfinger.fingerId = 7;
        event.tfinger.x = x;
        event.tfinger.y = y;
        Push(event);
    }
    void PushWindowEvent(Uint8 what) {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = what;
        Push(event);
    }
};

TEST_F(WindowTest, AFingerIsOneTouchInPixelsFromTheLowerLeft) {
    Touches(SDL_FINGERDOWN, 0.25f, 0.1f);
    ASSERT_EQ(devices.Touches().size(), 1u);
    EXPECT_EQ(devices.Touches()[0].position, Vector2(50, 90));
    Touches(SDL_FINGERMOTION, 0.5f, 0.5f);
    ASSERT_EQ(devices.Touches().size(), 1u);
    EXPECT_EQ(devices.Touches()[0].position, Vector2(100, 50));
    Touches(SDL_FINGERUP, 0.5f, 0.5f);
    // The frame of the lifting still lists the touch as ended; one more frame removes it.
    world.Step(0.02);
    EXPECT_TRUE(devices.Touches().empty());
}

TEST_F(WindowTest, KeysWithoutANameTypeNothing) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym.scancode = SDL_SCANCODE_AUDIOMUTE;
    Push(event);
    EXPECT_TRUE(devices.TypedInput().empty());
}

TEST_F(WindowTest, ACapsLockKeyMayBeOneMoreControlKey) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym.scancode = SDL_SCANCODE_CAPSLOCK;
    // The scan code still says Caps Lock and only the key symbol is remapped, so the symbol has to
    // decide here.
    event.key.keysym.sym = SDLK_LCTRL;
    Push(event);
    EXPECT_EQ(devices.Modifiers(), KeyModifiers::Control);
    event.type = SDL_KEYUP;
    Push(event);
    EXPECT_EQ(devices.Modifiers(), KeyModifiers::None);
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = SDLK_CAPSLOCK;
    Push(event);
    EXPECT_TRUE(devices.Keys().IsHeld(Key::CapsLock));
}

TEST_F(WindowTest, IgnoresFurtherMouseButtons) {
    SDL_Event event{};
    event.type = SDL_MOUSEBUTTONDOWN;
    // One past the last button that SDL names. Left has the value 0, so a fallback to zero would
    // show up as a left click.
    event.button.button = SDL_BUTTON_X2 + 1;
    Push(event);
    EXPECT_FALSE(devices.GetMouse().IsHeld(MouseButton::Left));
    event.button.button = SDL_BUTTON_LEFT;
    Push(event);
    EXPECT_TRUE(devices.GetMouse().IsHeld(MouseButton::Left));
}

TEST_F(WindowTest, SharesTheClipboardWithOtherPrograms) {
    SDL_SetClipboardText("from elsewhere");
    EXPECT_EQ(devices.ReadClipboard(), "from elsewhere");
    devices.Copy("from here");
    EXPECT_EQ(devices.ReadClipboard(), "from here");
    devices.Copy("and later");
    // Copy only stores the text and marks it as new; the step lets the window pass it on before
    // SDL is asked.
    world.Step(0.02);
    char* const shared = SDL_GetClipboardText();
    EXPECT_STREQ(shared, "and later");
    SDL_free(shared);
    // The same text is copied again after another program replaced it, so comparing it with the
    // last copied text would not do.
    SDL_SetClipboardText("from elsewhere");
    devices.Copy("and later");
    EXPECT_EQ(devices.ReadClipboard(), "and later") << "copied once more";
}

TEST_F(WindowTest, AGameInTheBackgroundLetsTheScreenSleep) {
    Graphics::KeepAwake(true);
    world.Step(0.02);
    // The premise of the test: without the focus, the wish to stay awake must not count.
    ASSERT_FALSE(SDL_GetWindowFlags(CurrentWindow()) & SDL_WINDOW_INPUT_FOCUS);
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());
}

TEST_F(WindowTest, TakesTheTextThatWasTypedSinceAFieldOpened) {
    struct Listener {
        // Asks at the moment of the event, since the state after the step would not show whether
        // text entry was on in time.
        void OnFocus(bool) { isTakingText = SDL_IsTextInputActive(); }
        bool isTakingText = false;
    } listener;
    world.Focused.Add(&listener, &Listener::OnFocus);
    devices.windowRequests.textEntry = true;
    PushWindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);
    EXPECT_TRUE(listener.isTakingText) << "while the events come";
}

TEST_F(WindowTest, MinimizeRestoreAndCloseReachTheWorld) {
    struct Listener {
        void OnPause(bool on) { paused = on; }
        bool paused = false;
    } listener;
    world.Paused.Add(&listener, &Listener::OnPause);
    PushWindowEvent(SDL_WINDOWEVENT_MINIMIZED);
    EXPECT_TRUE(listener.paused);
    PushWindowEvent(SDL_WINDOWEVENT_RESTORED);
    EXPECT_FALSE(listener.paused);

    SDL_Event close{};
    close.type = SDL_QUIT;
    Push(close);
    EXPECT_TRUE(world.IsQuitting());
}

TEST_F(WindowTest, FramesFollowTheLimitWhereNoScreenSetsThePace) {
    const auto start = std::chrono::steady_clock::now();
    // At 200 frames a second a frame takes 5 ms, so 22 take about 110 ms; the bound leaves two
    // frames of slack.
    for (int frame = 0; frame < 22; ++frame)
        graphics.WaitForNextFrame(200);
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(100));
}

}  // namespace
}  // namespace engine
