/*
 * Connects an SDL window with the engine's devices and world. When Devices asks for input, Collect
 * first applies what the game wants of the window, then empties SDL's queue through Report, which
 * translates keys, mouse, touches, pads and window changes. Positions are converted from SDL's
 * top-left origin to pixels counted from the bottom left. The wishes applied last are kept in
 * `shown`, so cursor and text input are touched only when something changes. The clipboard is
 * exchanged separately, with a flag that marks text not yet handed to SDL.
 */
#include "engine/graphics/WindowEvents.h"

#include <SDL2/SDL.h>
#include <unordered_map>

#include "engine/base/Culture.h"
#include "engine/base/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Xlib.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

// Maps a physical key, whatever the layout prints on it. Keys in neither the runs nor the table
// give Key::None.
Key KeyOf(SDL_Scancode code) {
    // Both count these runs in the same order.
    const auto run = [&](SDL_Scancode first, SDL_Scancode last, Key start) {
        // The offset within the run carries over: SDL_SCANCODE_C is 2 after A and so becomes the
        // key 2 after Key::A.
        return code >= first && code <= last ? static_cast<Key>(static_cast<int>(start) + code - first)
                                             : Key::None;
    };
    // SDL puts 0 behind 9, on the main row and on the keypad, so both zeros are in the table
    // instead.
    for (const Key key :
         {run(SDL_SCANCODE_A, SDL_SCANCODE_Z, Key::A), run(SDL_SCANCODE_1, SDL_SCANCODE_9, Key::Digit1),
          run(SDL_SCANCODE_F1, SDL_SCANCODE_F12, Key::F1),
          run(SDL_SCANCODE_KP_1, SDL_SCANCODE_KP_9, Key::Keypad1)}) {
        // The runs don't overlap, so at most one of them gives a key.
        if (key != Key::None) return key;
    }
    // Built at the first call and kept until the process ends, without a destructor at exit.
    static const std::unordered_map<int, Key>& others = *new std::unordered_map<int, Key>{
        {SDL_SCANCODE_0, Key::Digit0},
        {SDL_SCANCODE_UP, Key::Up},
        {SDL_SCANCODE_DOWN, Key::Down},
        {SDL_SCANCODE_LEFT, Key::Left},
        {SDL_SCANCODE_RIGHT, Key::Right},
        {SDL_SCANCODE_HOME, Key::Home},
        {SDL_SCANCODE_END, Key::End},
        {SDL_SCANCODE_PAGEUP, Key::PageUp},
        {SDL_SCANCODE_PAGEDOWN, Key::PageDown},
        {SDL_SCANCODE_INSERT, Key::Insert},
        {SDL_SCANCODE_DELETE, Key::Delete},
        {SDL_SCANCODE_BACKSPACE, Key::Backspace},
        {SDL_SCANCODE_SPACE, Key::Space},
        {SDL_SCANCODE_TAB, Key::Tab},
        {SDL_SCANCODE_RETURN, Key::Return},
        {SDL_SCANCODE_ESCAPE, Key::Escape},
        {SDL_SCANCODE_AC_BACK, Key::Back},
        {SDL_SCANCODE_APPLICATION, Key::Menu},
        {SDL_SCANCODE_CAPSLOCK, Key::CapsLock},
        {SDL_SCANCODE_PRINTSCREEN, Key::PrintScreen},
        {SDL_SCANCODE_SCROLLLOCK, Key::ScrollLock},
        {SDL_SCANCODE_PAUSE, Key::Pause},
        {SDL_SCANCODE_LSHIFT, Key::LeftShift},
        {SDL_SCANCODE_RSHIFT, Key::RightShift},
        {SDL_SCANCODE_LCTRL, Key::LeftControl},
        {SDL_SCANCODE_RCTRL, Key::RightControl},
        {SDL_SCANCODE_LALT, Key::LeftAlt},
        {SDL_SCANCODE_RALT, Key::RightAlt},
        {SDL_SCANCODE_LGUI, Key::LeftSystem},
        {SDL_SCANCODE_RGUI, Key::RightSystem},
        {SDL_SCANCODE_GRAVE, Key::BackQuote},
        {SDL_SCANCODE_MINUS, Key::Minus},
        {SDL_SCANCODE_EQUALS, Key::Equals},
        {SDL_SCANCODE_LEFTBRACKET, Key::LeftBracket},
        {SDL_SCANCODE_RIGHTBRACKET, Key::RightBracket},
        {SDL_SCANCODE_BACKSLASH, Key::Backslash},
        {SDL_SCANCODE_SEMICOLON, Key::Semicolon},
        {SDL_SCANCODE_APOSTROPHE, Key::Quote},
        {SDL_SCANCODE_COMMA, Key::Comma},
        {SDL_SCANCODE_PERIOD, Key::Period},
        {SDL_SCANCODE_SLASH, Key::Slash},
        {SDL_SCANCODE_NONUSBACKSLASH, Key::IntlBackslash},
        {SDL_SCANCODE_NUMLOCKCLEAR, Key::NumLock},
        {SDL_SCANCODE_KP_0, Key::Keypad0},
        {SDL_SCANCODE_KP_PERIOD, Key::KeypadPeriod},
        {SDL_SCANCODE_KP_DIVIDE, Key::KeypadDivide},
        {SDL_SCANCODE_KP_MULTIPLY, Key::KeypadMultiply},
        {SDL_SCANCODE_KP_MINUS, Key::KeypadMinus},
        {SDL_SCANCODE_KP_PLUS, Key::KeypadPlus},
        {SDL_SCANCODE_KP_ENTER, Key::KeypadEnter},
        {SDL_SCANCODE_KP_EQUALS, Key::KeypadEquals},
    };
    const auto known = others.find(code);
    return known == others.end() ? Key::None : known->second;
}

/// Modifiers count by what they do on the player's keyboard: his Caps Lock may be one more Control key.
Key KeyOf(const SDL_Keysym& pressed) {
    // The range test relies on the modifiers standing together in Key, from LeftShift to
    // RightSystem; CapsLock lies outside it.
    const auto isModifier = [](Key key) {
        return key == Key::CapsLock || (key >= Key::LeftShift && key <= Key::RightSystem);
    };
    const Key place = KeyOf(pressed.scancode);
    // A keycode with this bit stands for a key without a character and holds a scancode in its
    // other bits. Letters and the like lack the bit, so their place on the keyboard decides.
    if (!isModifier(place) || !(pressed.sym & SDLK_SCANCODE_MASK)) return place;
    // Where Caps Lock acts as left Control, the scancode is that of Caps Lock but the keycode is
    // SDLK_LCTRL; without the bit, that leads to Key::LeftControl.
    const Key function = KeyOf(static_cast<SDL_Scancode>(pressed.sym & ~SDLK_SCANCODE_MASK));
    // A modifier remapped to something else, such as Home, still counts by its place.
    return isModifier(function) ? function : place;
}

/// The character printed on a key, as a capital; empty where that of the American layout holds: on the digit keys, also where
/// only Shift writes digits, and on keyboards of other scripts, which show Latin letters too.
std::string CharacterOf(Key key, SDL_Scancode code) {
    const SDL_Keycode character = SDL_GetKeyFromScancode(code);
    constexpr SDL_Keycode kEndOfLatin = 0x250;
    // The upper limit also shuts out keycodes that carry the scancode bit, as they are far larger.
    const bool isLatin = character > ' ' && character != SDLK_DELETE && character < kEndOfLatin;
    if (!isLatin || (key >= Key::Digit0 && key <= Key::Digit9)) return "";
    // Below 0x250 a character fits into a single UTF-16 unit, so the cast loses nothing.
    const std::string text = ToUtf8(std::u16string(1, static_cast<char16_t>(character)));
    const std::string capital = Culture::Invariant().Upper(text);
    // A capital of more than one unit is refused, so that the result remains a single character.
    return ToUtf16(capital).size() == 1 ? capital : text;  // a German sharp s has no capital
}

/// Mice may have more buttons than the game knows.
std::optional<MouseButton> ButtonOf(int number) {
    switch (number) {
        case SDL_BUTTON_LEFT:
            return MouseButton::Left;
        case SDL_BUTTON_RIGHT:
            return MouseButton::Right;
        case SDL_BUTTON_MIDDLE:
            return MouseButton::Middle;
        case SDL_BUTTON_X1:
            return MouseButton::Back;
        case SDL_BUTTON_X2:
            return MouseButton::Forward;
        default:
            return std::nullopt;
    }
}

/// Ignores events of other devices.
void ReportPad(const SDL_Event& event) {
    Devices& devices = Devices::Get();
    switch (event.type) {
        case SDL_CONTROLLERDEVICEADDED:
            // In this event `which` is a device index; in the other pad events it is the instance
            // ID. Pads are therefore registered under the ID, which the later events can match.
            // One that fails to open isn't registered.
            if (SDL_GameController* pad = SDL_GameControllerOpen(event.cdevice.which)) {
                const char* name = SDL_GameControllerName(pad);
                devices.AddPad(SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(pad)), name ? name : "");
            }
            break;
        case SDL_CONTROLLERDEVICEREMOVED:
            devices.RemovePad(event.cdevice.which);
            // The pad was opened when it was added, and is closed here to balance that.
            if (SDL_GameController* pad = SDL_GameControllerFromInstanceID(event.cdevice.which))
                SDL_GameControllerClose(pad);
            break;
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            // The cast needs PadButton to count in SDL's order up to the directional pad; buttons
            // beyond it are ignored.
            if (event.cbutton.button <= SDL_CONTROLLER_BUTTON_DPAD_RIGHT) {
                const auto button = static_cast<PadButton>(event.cbutton.button);
                event.type == SDL_CONTROLLERBUTTONDOWN ? devices.Press(event.cbutton.which, button)
                                                       : devices.Release(event.cbutton.which, button);
            }
            break;
        case SDL_CONTROLLERAXISMOTION: {
            // SDL's stick axes grow downwards, the engine's upwards, so the two vertical ones
            // change sign.
            const bool upward = event.caxis.axis == SDL_CONTROLLER_AXIS_LEFTY ||
                                event.caxis.axis == SDL_CONTROLLER_AXIS_RIGHTY;
            // The raw range is -32768..32767, so the lowest value would come out slightly below -1
            // without the limit.
            const float value = std::max(event.caxis.value / 32767.0f, -1.0f);
            devices.MoveAxis(event.caxis.which, static_cast<PadAxis>(event.caxis.axis),
                             upward ? -value : value);
            break;
        }
        default:
            break;
    }
}

}  // namespace

WindowEvents::WindowEvents(Graphics& graphics, SDL_Window* window) : graphics(graphics), window(window) {
    // SDL counts these calls per subsystem; the destructor gives this one back.
    SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
    // SDL may begin with text input switched on; here it waits until a text field asks for it.
    SDL_StopTextInput();
    // SDL leaves out native window-system events by default; enabled, they also reach event
    // watches like the one added next.
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
    SDL_AddEventWatch(HearInputMethodFirst, window);
    // Gives Devices the current layout at once, as SDL_KEYMAPCHANGED reports later changes only.
    ReportLayout();
    Devices::Get().Collecting.Add(this, &WindowEvents::Collect);
    Devices::Get().ReadingClipboard.Add(this, &WindowEvents::ReadClipboard);
}

// Undoes the registrations, which hold pointers to this object and its window. The watch is found
// by the same function and window that it was added with.
WindowEvents::~WindowEvents() {
    Devices::Get().Collecting.Remove(this, &WindowEvents::Collect);
    Devices::Get().ReadingClipboard.Remove(this, &WindowEvents::ReadClipboard);
    SDL_DelEventWatch(HearInputMethodFirst, window);
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

// Converts window units to the pixels of Graphics and flips y. With a window of 800 x 600 and
// graphics of 1600 x 1200, (100, 150) becomes (200, 900). The lower limit of 1 avoids a division
// by zero.
Vector2 WindowEvents::ToScreen(float x, float y) const {
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    return {x * graphics.Width() / std::max(1, width),
            graphics.Height() - y * graphics.Height() / std::max(1, height)};
}

void WindowEvents::Collect() {
    ApplyWindowRequests();  // first: SDL drops what is typed into a field that was clicked in the last frame
    SDL_Event event;
    // Takes everything that is waiting, so that no input is left over for a later frame.
    while (SDL_PollEvent(&event))
        Report(event);
}

void WindowEvents::Report(const SDL_Event& event) {
    Devices& devices = Devices::Get();
    switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP: {
            const Key key = KeyOf(event.key.keysym);
            if (key == Key::None) break;  // volume, sleep ... are not ours
            // A held key arrives as further key-downs marked as repeats; they are passed on
            // separately so as not to count as new presses.
            if (event.type == SDL_KEYUP)
                devices.Release(key);
            else
                event.key.repeat ? devices.Repeat(key) : devices.Press(key);
            break;
        }
        case SDL_KEYMAPCHANGED:
            ReportLayout();
            break;
        // Typed text comes from these events and not from the keys, because layouts, dead keys and
        // input methods decide what a key writes.
        case SDL_TEXTINPUT:
            devices.Type(event.text.text);
            break;
        case SDL_TEXTEDITING:
            devices.Compose(event.edit.text);
            break;
        case SDL_MOUSEBUTTONDOWN:
            if (const auto button = ButtonOf(event.button.button)) devices.Press(*button);
            break;
        case SDL_MOUSEBUTTONUP:
            if (const auto button = ButtonOf(event.button.button)) devices.Release(*button);
            break;
        case SDL_MOUSEMOTION: {
            const Vector2 at = ToScreen(float(event.motion.x), float(event.motion.y));
            // The movement is the difference of two converted positions, which scales it and flips
            // its y alike: moving the mouse down gives a negative y.
            const Vector2 before = ToScreen(float(event.motion.x - event.motion.xrel),
                                            float(event.motion.y - event.motion.yrel));
            devices.MoveMouse(at, at - before);
            break;
        }
        case SDL_MOUSEWHEEL:
            // The precise values keep the fractions that touchpads and smooth wheels send.
            devices.TurnWheel({event.wheel.preciseX, event.wheel.preciseY});
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            // SDL gives touches as fractions of the window, so its size isn't needed; only y has
            // to be flipped.
            const Vector2 at = {event.tfinger.x * graphics.Width(),
                                (1 - event.tfinger.y) * graphics.Height()};
            if (event.type == SDL_FINGERDOWN)
                devices.TouchDown(event.tfinger.fingerId, at);
            else if (event.type == SDL_FINGERMOTION)
                devices.TouchMove(event.tfinger.fingerId, at);
            else
                devices.TouchUp(event.tfinger.fingerId, at);
            break;
        }
        case SDL_WINDOWEVENT:
            ReportWindow(event);
            break;
        case SDL_APP_WILLENTERBACKGROUND:
            World::Current().Pause(true);
            break;
        case SDL_APP_DIDENTERFOREGROUND:
            World::Current().Pause(false);
            break;
        case SDL_QUIT:
            World::Current().Quit();
            break;
        // Pad events end up here along with the unknown ones, which ReportPad skips.
        default:
            ReportPad(event);
    }
}

// Starts from the American layout and replaces the keys for which CharacterOf finds a character,
// so the others keep a usable label. Also runs when the player switches the layout.
void WindowEvents::ReportLayout() {
    std::vector<std::string> layout = Devices::AmericanLayout();
    for (int i = 0; i < SDL_NUM_SCANCODES; ++i) {
        const auto code = static_cast<SDL_Scancode>(i);
        const Key key = KeyOf(code);
        // Many scancodes have no Key; without the second test they would all write to the entry of
        // Key::None.
        if (std::string character = CharacterOf(key, code); !character.empty() && key != Key::None)
            layout[static_cast<std::size_t>(key)] = std::move(character);
    }
    Devices::Get().UseLayout(std::move(layout));
}

void WindowEvents::ReportWindow(const SDL_Event& event) {
    switch (event.window.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED: {
            int width, height;
            // The size in pixels, which can exceed the window's own units on high-resolution
            // displays.
            SDL_GL_GetDrawableSize(window, &width, &height);
            return graphics.FollowWindow(width, height);
        }
        case SDL_WINDOWEVENT_FOCUS_LOST:
            // Keys let go while another window has the focus aren't reported here, and would
            // otherwise seem to be held down still.
            Devices::Get().ReleaseAll();
            return World::Current().Focus(false);
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            return World::Current().Focus(true);
        case SDL_WINDOWEVENT_MINIMIZED:
            return World::Current().Pause(true);
        case SDL_WINDOWEVENT_RESTORED:
            return World::Current().Pause(false);
    }
}

void WindowEvents::CaptureMouse(bool hasFocus) {
    // The lock is given up along with the focus, even while the game goes on asking for it, and
    // taken again when the focus returns.
    const SDL_bool wanted = Devices::Get().windowRequests.cursorLocked && hasFocus ? SDL_TRUE : SDL_FALSE;
    // SDL is called only when the mode differs. CanCaptureMouse is asked only before capturing, as
    // letting go must always be possible; after a refusal the next frame tries again.
    if (wanted != SDL_GetRelativeMouseMode() && (!wanted || CanCaptureMouse(window)))
        SDL_SetRelativeMouseMode(wanted);
}

void WindowEvents::ApplyWindowRequests() {
    Devices& devices = Devices::Get();
    const WindowRequests& wanted = devices.windowRequests;
    const bool hasFocus = (SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS) != 0;
    CaptureMouse(hasFocus);
    // A game in the background must not keep the machine from locking itself.
    const bool staysAwake = wanted.screenAwake && hasFocus;
    // Outside the comparison below, because the focus can change while the requests stay the same.
    staysAwake ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    if (wanted != shown) {
        SDL_ShowCursor(wanted.cursorVisible ? SDL_ENABLE : SDL_DISABLE);
        if (wanted.textEntry) {
            int width = 1, height = 1;
            SDL_GetWindowSize(window, &width, &height);
            // From the engine's pixels back to window units, again with y flipped. For a window
            // 600 high and graphics 1200 high the scale is 0.5; a field at y 100 with height 40
            // has its top at 600 - 140 * 0.5 = 530.
            const float scale = float(height) / graphics.Height();
            const Rect& at = wanted.textRect;
            const SDL_Rect rect = {int(at.x * scale), int(height - (at.y + at.height) * scale),
                                   int(at.width * scale), int(at.height * scale)};
            SDL_SetTextInputRect(&rect);
        }
        // A changed count means that text entry began again, perhaps in another field, even if
        // textEntry was true before and after.
        const bool startsAnew = wanted.textStarts != shown.textStarts;
        // While text input is on, starting it neither brings back an on-screen keyboard that the player has closed nor ends
        // the composition.
        if (startsAnew) SDL_StopTextInput();
        // A new start while input is on thus becomes a stop followed by a start; a mere change of
        // textEntry needs just one of the two.
        if (startsAnew || wanted.textEntry != shown.textEntry)
            wanted.textEntry ? SDL_StartTextInput() : SDL_StopTextInput();
        // Remembered after all the comparisons above, which need the previous state.
        shown = wanted;
    }
    WriteClipboard();
}

void WindowEvents::WriteClipboard() {
    Devices& devices = Devices::Get();
    // Reading the flag also clears it, so a text is handed over once and doesn't later replace
    // what another program has copied.
    if (std::exchange(devices.isClipboardNew, false)) SDL_SetClipboardText(devices.clipboard.c_str());
}

void WindowEvents::ReadClipboard() {
    // Text that the game has just set must go out first, or the older system clipboard would
    // overwrite it below.
    WriteClipboard();
    char* const text = SDL_GetClipboardText();
    // When SDL returns nothing, the text known so far stays.
    if (!text) return;
    Devices::Get().clipboard = text;
    // The string belongs to the caller and came from SDL's allocator, so SDL has to free it, once
    // it has been copied.
    SDL_free(text);
}

}  // namespace engine
