// The state of keyboard, mouse, touches and game pads in this frame. The window feeds it, and tests do so
// manually. Positions are screen pixels from the lower left corner.
#pragma once

#include <bitset>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/base/Enum.h"
#include "engine/base/Math.h"

namespace engine {

/// Physical keys (scan codes), named after the US layout.
ENGINE_ENUM(Key, None = 0, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
            Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, F1, F2, F3, F4,
            F5, F6, F7, F8, F9, F10, F11, F12, Up, Down, Left, Right, Home, End, PageUp, PageDown, Insert,
            Delete, Backspace, Space, Tab, Return, Escape, Back, Menu, CapsLock, PrintScreen, ScrollLock,
            Pause, LeftShift, RightShift, LeftControl, RightControl, LeftAlt, RightAlt, LeftSystem,
            RightSystem, BackQuote, Minus, Equals, LeftBracket, RightBracket, Backslash, Semicolon, Quote,
            Comma, Period, Slash, IntlBackslash, NumLock, Keypad0, Keypad1, Keypad2, Keypad3, Keypad4,
            Keypad5, Keypad6, Keypad7, Keypad8, Keypad9, KeypadPeriod, KeypadDivide, KeypadMultiply,
            KeypadMinus, KeypadPlus, KeypadEnter, KeypadEquals)

ENGINE_ENUM(KeyModifiers, None = 0, Control = 1, Alt = 2, Shift = 4, System = 8)

ENGINE_ENUM(MouseButton, Left = 0, Right, Middle, Back, Forward)

/// As on a pad with the common layout; A is the lowest of the four.
ENGINE_ENUM(PadButton, A = 0, B, X, Y, Back, Guide, Start, LeftStick, RightStick, LeftShoulder, RightShoulder,
            Up, Down, Left, Right)

/// Sticks reach from -1 to 1, right and up being positive, triggers from 0 to 1.
ENGINE_ENUM(PadAxis, LeftX = 0, LeftY, RightX, RightY, LeftTrigger, RightTrigger)

/// Buttons of one device. A button changes at most once a frame, so even the shortest press is held for a frame. Only the keys
/// of a text that is being written may change more often.
template <NamedEnum Button>
class Buttons {
public:
    static constexpr std::size_t kMax = 128;

    bool IsHeld(Button button) const { return held[Index(button)]; }
    /// In this frame.
    bool WentDown(Button button) const { return changed[Index(button)] && held[Index(button)]; }
    bool WentUp(Button button) const { return changed[Index(button)] && !held[Index(button)]; }

private:
    friend class Devices;
    static std::size_t Index(Button button) { return static_cast<std::size_t>(button) % kMax; }
    std::bitset<kMax> held, changed;
};

struct Mouse : Buttons<MouseButton> {
    Vector2 position;
    Vector2 delta;  // moved in this frame, also while the cursor is locked
    Vector2 wheel;  // turned in this frame, in notches: up and right are positive
};

ENGINE_ENUM(TouchPhase, Began, Moved, Still, Ended, Cancelled)

struct Touch {
    std::int64_t id = 0;  // of the finger, the same until it is lifted
    Vector2 position, delta;
    TouchPhase phase = TouchPhase::Began;  // a touch is last reported in the frame in which it ended
};

struct GamePad : Buttons<PadButton> {
    int id = 0;
    std::string name;
    float Axis(PadAxis axis) const { return axes[static_cast<int>(axis)]; }

private:
    friend class Devices;
    float axes[6] = {};
};

/// A key press, its repeats while it is held, or text from the keyboard or the input method, in their order.
struct Typed {
    Key key = Key::None;
    std::string text;                             // UTF-8; empty for a key
    KeyModifiers modifiers = KeyModifiers::None;  // at the time of the event; they may be released by now
};

ENGINE_ENUM(InputDevice, Keyboard, Mouse, Touch, Pad)

/// What the game requests of its window.
struct WindowRequests {
    bool cursorVisible = true;
    bool cursorLocked = false;  // to the centre; only the mouse's delta counts then
    bool screenAwake = true;    // without the screen saver, while the window has the keyboard's focus
    bool textEntry = false;     // the input method, and the on-screen keyboard where there is one
    Rect textRect;              // the text being edited, to be kept visible
    /// Counts the times that text entry has to begin anew: after a touch on a text field, which brings back the on-screen
    /// keyboard that the player may have closed, and after TakeComposition.
    int textStarts = 0;
    friend bool operator==(const WindowRequests&, const WindowRequests&) = default;
};

/// The input devices. Reports are queued until NextFrame, which the frame's Input stage calls first.
class Devices {
public:
    static Devices& Get();

    // --- This frame
    const Buttons<Key>& Keys() const { return keys; }
    /// Held on either side of the board.
    KeyModifiers Modifiers() const;
    const engine::Mouse& GetMouse() const { return mouse; }
    /// Fingers in the order in which they came. The mouse's left button is the first touch while the cursor
    /// is free.
    std::span<const Touch> Touches() const { return touches; }
    static constexpr std::int64_t kMouseTouch = -1;
    std::span<const GamePad> Pads() const { return pads; }
    std::span<const Typed> TypedInput() const { return typed; }
    /// Text that the input method is still composing; it is shown, but not typed yet.
    const std::string& Composition() const { return composition; }
    /// Ends the composition and returns it, for a field that the player leaves in the middle of a word.
    std::string TakeComposition();
    InputDevice LastUsed() const { return lastUsed; }
    /// Whether the player holds, moves or touches anything in this frame.
    bool IsInUse() const;

    /// The character that stands on a key of the player's keyboard: "Z" for Key::Y on a German one. Empty for keys that
    /// have a name instead. Without a window the keyboard is American.
    const std::string& Character(Key key) const { return characters[static_cast<std::size_t>(key)]; }
    Event<> LayoutChanged;

    WindowRequests windowRequests;
    std::string clipboard;
    /// The window passes the text on to the system clipboard.
    void Copy(std::string text);
    bool isClipboardNew = false;  // the window has yet to pass it on
    /// Fetches the system clipboard first, which may block on the program that owns it.
    const std::string& ReadClipboard();

    // --- Reports
    void Press(Key key);
    void Release(Key key);
    /// An auto-repeat of a held key.
    void Repeat(Key key);
    void Type(std::string_view text);
    void Compose(std::string_view text);
    void Press(MouseButton button);
    void Release(MouseButton button);
    void MoveMouse(Vector2 position);
    void MoveMouse(Vector2 position, Vector2 delta);
    void TurnWheel(Vector2 notches);
    void TouchDown(std::int64_t id, Vector2 position);
    void TouchMove(std::int64_t id, Vector2 position);
    void TouchUp(std::int64_t id, Vector2 position);
    void AddPad(int id, std::string_view name);
    void RemovePad(int id);
    void Press(int pad, PadButton button);
    void Release(int pad, PadButton button);
    void MoveAxis(int pad, PadAxis axis, float value);
    /// The characters of all keys, by Key. They count at once.
    void UseLayout(std::vector<std::string> characters);
    static std::vector<std::string> AmericanLayout();
    /// Everything that is held goes up, touches are cancelled: the window has lost the focus.
    void ReleaseAll();

    /// Raised at the start of NextFrame: whoever feeds the devices reports what has happened until now.
    Event<> Collecting;
    /// Raised by ReadClipboard, for the window to update `clipboard`.
    Event<> ReadingClipboard;
    /// Takes over what was reported since the last frame.
    void NextFrame();
    /// Back to the start: nothing held, no pads, no reports.
    void Reset();

private:
    enum class Kind {
        Key,
        Repeat,
        Text,
        Composition,
        Mouse,
        MouseMove,
        Wheel,
        Touch,
        TouchMove,
        PadAdded,
        PadRemoved,
        PadButton,
        PadAxis,
        ReleaseAll
    };
    struct OneReport {
        Kind kind;
        int code = 0;
        bool on = false;
        std::int64_t id = 0;
        Vector2 position = {}, delta = {};
        std::string text = {};
    };
    /// False when the report has to wait for the next frame: its button has changed in this one.
    bool Apply(OneReport& report);
    /// Whether it must stay behind one that waits. All others may overtake: fast clicking must not delay the brake.
    bool MustFollowWaiting(const OneReport& report) const;
    /// Drops a report for which its button's queue is full, and returns whether it did.
    bool DropIfTooFast(const OneReport& report);
    auto WaitingEnd() { return reports.begin() + static_cast<std::ptrdiff_t>(waiting); }
    auto WaitingEnd() const { return reports.begin() + static_cast<std::ptrdiff_t>(waiting); }
    Vector2 ReportedMousePosition() const;
    template <NamedEnum Button>
    static bool Change(Buttons<Button>& buttons, int code, bool on);
    bool ApplyTouch(std::int64_t id, bool on, Vector2 position);
    void ApplyReleaseAll();
    Touch* FindTouch(std::int64_t id);
    GamePad* FindPad(std::int64_t id);

    Buttons<Key> keys;
    engine::Mouse mouse;
    std::vector<Touch> touches;
    std::vector<GamePad> pads;
    std::vector<Typed> typed;
    std::string composition;
    std::string takenComposition;  // some input methods type it as well when they are interrupted
    InputDevice lastUsed = InputDevice::Touch;
    std::vector<std::string> characters = AmericanLayout();
    std::vector<OneReport> reports;
    std::size_t waiting = 0;  // how many of the first ones wait for the next frame
};

}  // namespace engine
