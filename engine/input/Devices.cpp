/*
 * Turns a stream of input reports into a state that holds still for a whole frame. Press, Type,
 * MoveMouse and their like only append to a queue. NextFrame raises Collecting, clears what
 * belonged to the last frame and applies the queue in order; a report that would hide an earlier
 * change, such as a release in the frame of its press, waits at the front of the queue for the
 * next frame. Layout, clipboard and TakeComposition bypass the queue and act at once.
 */
#include "engine/input/Devices.h"

#include <algorithm>

namespace engine {
namespace {

/// Sticks jitter at rest, and some stay a little off the middle.
bool IsPushed(float axis) {
    // Only decides whether a pad is in use; the stored axis value keeps its jitter.
    return std::abs(axis) > 0.3f;
}

/// Whether a text field alone hears this key while the player writes.
bool IsForWriting(int code) {
    // The ranges follow the order of the Key enum, so moving an enumerator changes what counts as
    // writing. Tab, Return and the keypad stay outside.
    const auto isFrom = [&](Key first, Key last) { return code >= int(first) && code <= int(last); };
    return isFrom(Key::A, Key::Digit9) || isFrom(Key::Left, Key::Right) || isFrom(Key::Delete, Key::Space) ||
           isFrom(Key::BackQuote, Key::IntlBackslash);
}

}  // namespace

Devices& Devices::Get() {
    // Never destroyed, so that destructors of other static objects may still use it at exit.
    static Devices& devices = *new Devices;
    return devices;
}

KeyModifiers Devices::Modifiers() const {
    const auto held = [&](Key left, Key right, KeyModifiers modifier) {
        return keys.IsHeld(left) || keys.IsHeld(right) ? modifier : KeyModifiers::None;
    };
    return held(Key::LeftControl, Key::RightControl, KeyModifiers::Control) |
           held(Key::LeftAlt, Key::RightAlt, KeyModifiers::Alt) |
           held(Key::LeftShift, Key::RightShift, KeyModifiers::Shift) |
           held(Key::LeftSystem, Key::RightSystem, KeyModifiers::System);
}

bool Devices::IsInUse() const {
    const auto isHeld = [](const GamePad& pad) {
        return pad.held.any() || std::ranges::any_of(pad.axes, IsPushed);
    };
    // A touch that ended in this frame still counts, since it stays listed until the next one.
    return keys.held.any() || mouse.held.any() || mouse.delta != Vector2() || mouse.wheel != Vector2() ||
           !touches.empty() || std::ranges::any_of(pads, isHeld);
}

std::string Devices::TakeComposition() {
    if (composition.empty()) return "";
    // The higher count asks the window to begin text entry anew. The text is remembered as well,
    // so that Apply can drop it should the input method type it after all.
    ++windowRequests.textStarts;
    takenComposition = std::exchange(composition, "");
    return takenComposition;
}

void Devices::Copy(std::string text) {
    clipboard = std::move(text);
    isClipboardNew = true;
}
const std::string& Devices::ReadClipboard() {
    // Listeners update the clipboard during this call, so it has to come before the return.
    ReadingClipboard();
    return clipboard;
}

void Devices::Press(Key key) {
    reports.push_back({.kind = Kind::Key, .code = int(key), .on = true});
}
void Devices::Release(Key key) {
    // Leaves `on` at false, which makes the report a release.
    reports.push_back({.kind = Kind::Key, .code = int(key)});
}
void Devices::Repeat(Key key) {
    reports.push_back({.kind = Kind::Repeat, .code = int(key)});
}
void Devices::Type(std::string_view text) {
    reports.push_back({.kind = Kind::Text, .text = std::string(text)});
}
void Devices::Compose(std::string_view text) {
    reports.push_back({.kind = Kind::Composition, .text = std::string(text)});
}
void Devices::Press(MouseButton button) {
    // A click carries the position that the mouse will have once the moves queued before it are
    // applied.
    reports.push_back(
        {.kind = Kind::Mouse, .code = int(button), .on = true, .position = ReportedMousePosition()});
}
void Devices::Release(MouseButton button) {
    reports.push_back({.kind = Kind::Mouse, .code = int(button), .position = ReportedMousePosition()});
}
void Devices::MoveMouse(Vector2 position) {
    // Measured from the last queued position: with the mouse at 10 and a move to 15 in the queue,
    // a move to 18 adds 3, and the frame's delta becomes 8.
    MoveMouse(position, position - ReportedMousePosition());
}
void Devices::MoveMouse(Vector2 position, Vector2 delta) {
    reports.push_back({.kind = Kind::MouseMove, .position = position, .delta = delta});
}
void Devices::TurnWheel(Vector2 notches) {
    reports.push_back({.kind = Kind::Wheel, .delta = notches});
}
void Devices::TouchDown(std::int64_t id, Vector2 position) {
    reports.push_back({.kind = Kind::Touch, .on = true, .id = id, .position = position});
}
void Devices::TouchMove(std::int64_t id, Vector2 position) {
    reports.push_back({.kind = Kind::TouchMove, .id = id, .position = position});
}
void Devices::TouchUp(std::int64_t id, Vector2 position) {
    reports.push_back({.kind = Kind::Touch, .id = id, .position = position});
}
void Devices::AddPad(int id, std::string_view name) {
    reports.push_back({.kind = Kind::PadAdded, .id = id, .text = std::string(name)});
}
void Devices::RemovePad(int id) {
    reports.push_back({.kind = Kind::PadRemoved, .id = id});
}
void Devices::Press(int pad, PadButton button) {
    reports.push_back({.kind = Kind::PadButton, .code = int(button), .on = true, .id = pad});
}
void Devices::Release(int pad, PadButton button) {
    reports.push_back({.kind = Kind::PadButton, .code = int(button), .id = pad});
}
void Devices::MoveAxis(int pad, PadAxis axis, float value) {
    // The value travels in position.x, where Apply reads it.
    reports.push_back({.kind = Kind::PadAxis, .code = int(axis), .id = pad, .position = {value, 0}});
}
void Devices::ReleaseAll() {
    reports.push_back({.kind = Kind::ReleaseAll});
}

Vector2 Devices::ReportedMousePosition() const {
    Vector2 position = mouse.position;
    for (const OneReport& report : reports) {
        if (report.kind == Kind::MouseMove) position = report.position;
    }
    return position;
}

void Devices::NextFrame() {
    // Comes first, so that what listeners report now still counts in this frame.
    Collecting();
    keys.changed.reset();
    mouse.changed.reset();
    mouse.delta = mouse.wheel = {};
    for (GamePad& pad : pads)
        pad.changed.reset();
    typed.clear();
    // These were shown for their one frame. They go before the queue is applied, so that the same
    // finger can land again.
    std::erase_if(touches, [](const Touch& touch) {
        return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
    });
    for (Touch& touch : touches) {
        // Ends Began after one frame, which lets the moves and releases that waited for it
        // through.
        touch.phase = TouchPhase::Still;
        touch.delta = {};
    }

    // What has to wait gathers at the front.
    waiting = 0;
    // For a press of A, a release of A and a press of B, the release is refused and swapped into
    // slot 0, while B is applied at once. The slot swapped with is never behind i, so no unread
    // report is displaced. Apply has to leave a refused report fit for another try.
    for (std::size_t i = 0; i < reports.size(); ++i) {
        if ((MustFollowWaiting(reports[i]) || !Apply(reports[i])) && !DropIfTooFast(reports[i]))
            std::swap(reports[waiting++], reports[i]);
    }
    reports.resize(waiting);
}

bool Devices::MustFollowWaiting(const OneReport& report) const {
    const auto isOfKeyboard = [](Kind kind) {
        return kind == Kind::Key || kind == Kind::Repeat || kind == Kind::Text || kind == Kind::Composition;
    };
    // A click elsewhere ends the entry, or sends what is written; so does Tab. They come before a frame's text.
    const auto endsEntry = [](const OneReport& one) {
        return one.on && (one.kind == Kind::Mouse || one.kind == Kind::Touch ||
                          (one.kind == Kind::Key && one.code == int(Key::Tab)));
    };
    const auto isOfEntry = [&](const OneReport& one) { return isOfKeyboard(one.kind) || endsEntry(one); };
    // Applies even when nothing waits: the field first gets a frame with the text typed so far,
    // then the click or Tab.
    if (windowRequests.textEntry && endsEntry(report) && !typed.empty()) return true;
    // Relies on the modifiers standing together in the Key enum, from LeftShift to RightSystem.
    const bool releasesModifier = report.kind == Kind::Key && !report.on &&
                                  report.code >= int(Key::LeftShift) && report.code <= int(Key::RightSystem);
    return std::any_of(reports.begin(), WaitingEnd(), [&](const OneReport& earlier) {
        // What is written keeps its order, and Alt stays down for the Return that was pressed with it.
        if (windowRequests.textEntry ? isOfEntry(report) && isOfEntry(earlier)
                                     : releasesModifier && isOfKeyboard(earlier.kind))
            return true;
        // Order matters only within one button or one finger: a waiting release on one pad holds
        // back that button of that pad and no other.
        const bool isOfSameDevice = report.kind == earlier.kind ||
                                    (report.kind == Kind::Repeat && earlier.kind == Kind::Key) ||
                                    (report.kind == Kind::TouchMove && earlier.kind == Kind::Touch);
        return isOfSameDevice && report.code == earlier.code && report.id == earlier.id;
    });
}

/// Clicks at more than the frame rate would queue up and go on long after the last one. What exceeds the queue is dropped in
/// pairs of press and release, so that the button ends in the right state.
bool Devices::DropIfTooFast(const OneReport& report) {
    constexpr auto kMaxWaiting = 4;
    // While the player writes, keys are exempt, since a dropped one would be a lost letter.
    const bool isButton = report.kind == Kind::Mouse || report.kind == Kind::PadButton ||
                          (report.kind == Kind::Key && !windowRequests.textEntry);
    const auto isOfSameButton = [&](const OneReport& earlier) {
        return earlier.kind == report.kind && earlier.code == report.code && earlier.id == report.id;
    };
    if (!isButton || std::count_if(reports.begin(), WaitingEnd(), isOfSameButton) < kMaxWaiting) return false;
    // Searches backwards for the newest report of this button; the count above guarantees that
    // there is one.
    const auto last = std::find_if(std::make_reverse_iterator(WaitingEnd()), reports.rend(), isOfSameButton);
    // With release, press, release, press waiting, a further release takes the last press with it.
    // Three remain, ending in a release as the player did. If both say the same, dropping the new
    // one is enough.
    if (last->on != report.on) {
        // Closes the gap and keeps the order of the others.
        std::shift_left(std::prev(last.base()), WaitingEnd(), 1);
        --waiting;
    }
    return true;
}

void Devices::Reset() {
    // The clipboard, the layout, lastUsed and the listeners of the events stay as they are.
    reports.clear();
    waiting = 0;
    keys = {};
    mouse = {};
    touches.clear();
    pads.clear();
    typed.clear();
    composition.clear();
    takenComposition.clear();
    windowRequests = {};
}

bool Devices::Apply(OneReport& report) {
    switch (report.kind) {
        case Kind::Key:
            // At a letter a frame a slow machine would lag behind the player.
            if (windowRequests.textEntry && IsForWriting(report.code))
                keys.changed.reset(std::size_t(report.code));
            // Refused when the key has already changed in this frame. For writing keys the mark
            // was just cleared, so press, release, press of E within one frame types two of them.
            if (!Change(keys, report.code, report.on)) return false;
            // Read after the change, so the press of a Shift key already carries Shift.
            if (report.on) typed.push_back({static_cast<Key>(report.code), {}, Modifiers()});
            // After a new key press, text is the player's own, even if it equals what was taken.
            if (report.on) takenComposition.clear();
            lastUsed = InputDevice::Keyboard;
            return true;
        case Kind::Repeat:
            typed.push_back({static_cast<Key>(report.code), {}, Modifiers()});
            return true;
        case Kind::Text:
            composition.clear();
            // The exchange forgets the taken text either way, so only the first text after
            // TakeComposition can be dropped as its echo.
            if (report.text != std::exchange(takenComposition, ""))
                typed.push_back({Key::None, std::move(report.text), Modifiers()});
            return true;
        case Kind::Composition:
            composition = std::move(report.text);
            if (!composition.empty()) takenComposition.clear();
            return true;
        case Kind::Mouse:
            if (!Change(mouse, report.code, report.on)) return false;
            // A locked cursor starts no touch, but a release still passes, to end a touch that
            // began before the lock. The result can be ignored: the button changes once a frame,
            // so the touch is past Began by now.
            if (report.code == static_cast<int>(MouseButton::Left) &&
                (!windowRequests.cursorLocked || !report.on))
                ApplyTouch(kMouseTouch, report.on, report.position);
            lastUsed = InputDevice::Mouse;
            return true;
        case Kind::MouseMove:
            mouse.position = report.position;
            // Adds up over the frame, while the position keeps only the last value: moves by 3 and
            // 4 give 7.
            mouse.delta += report.delta;
            lastUsed = InputDevice::Mouse;
            // The touch ends where the button was released.
            if (MustFollowWaiting({.kind = Kind::Mouse, .code = int(MouseButton::Left)})) return true;
            // Without the new kind, a second try would add the delta again.
            report.kind = Kind::TouchMove;  // the mouse itself has moved, should the touch have to wait
            report.id = kMouseTouch;
            [[fallthrough]];
        case Kind::TouchMove:
            // Moves of an unknown finger are used up without effect, as after its touch has gone.
            if (Touch* touch = FindTouch(report.id)) {
                // It shows where it landed for a frame: sticks and drags begin there.
                if (touch->phase == TouchPhase::Began) return false;
                touch->delta += report.position - touch->position;
                touch->position = report.position;
                if (touch->phase == TouchPhase::Still) touch->phase = TouchPhase::Moved;
            }
            return true;
        case Kind::Wheel:
            mouse.wheel += report.delta;
            lastUsed = InputDevice::Mouse;
            return true;
        case Kind::Touch:
            lastUsed = InputDevice::Touch;
            return ApplyTouch(report.id, report.on, report.position);
        case Kind::PadAdded:
            // A pad that is reported twice keeps its state and its first name.
            if (!FindPad(report.id)) {
                GamePad& pad = pads.emplace_back();
                pad.id = static_cast<int>(report.id);
                pad.name = std::move(report.text);
            }
            return true;
        case Kind::PadRemoved:
            std::erase_if(pads, [&](const GamePad& pad) { return pad.id == report.id; });
            return true;
        case Kind::PadButton:
            // Reports of an unknown pad count as done; if they were refused, they would wait
            // forever.
            if (GamePad* pad = FindPad(report.id)) {
                if (!Change(*pad, report.code, report.on)) return false;
                lastUsed = InputDevice::Pad;
            }
            return true;
        case Kind::PadAxis:
            if (GamePad* pad = FindPad(report.id)) {
                float& axis = pad->axes[report.code];
                // A stick at rest must not take lastUsed from the device that the player really
                // uses.
                if (IsPushed(report.position.x)) lastUsed = InputDevice::Pad;
                axis = Clamp(report.position.x, -1, 1);
            }
            return true;
        case Kind::ReleaseAll:
            // Discards what waited, or an old press would go down after everything was let go.
            // Reports behind this one still count.
            waiting = 0;
            ApplyReleaseAll();
            return true;
    }
    return true;
}

template <NamedEnum Button>
bool Devices::Change(Buttons<Button>& buttons, int code, bool on) {
    const auto index = Buttons<Button>::Index(static_cast<Button>(code));
    // Nothing to change, so the report is done and need not wait.
    if (buttons.held[index] == on) return true;
    // A press and its release in one frame: the press has set the mark, so the release waits until
    // NextFrame clears it.
    if (buttons.changed[index]) return false;
    buttons.changed[index] = true;
    buttons.held[index] = on;
    return true;
}

bool Devices::ApplyTouch(std::int64_t id, bool on, Vector2 position) {
    Touch* touch = FindTouch(id);
    if (on) {
        // A finger that is already down needs no second touch. If its old touch has just ended,
        // the new one waits until that has left the list.
        if (touch) return touch->phase != TouchPhase::Ended && touch->phase != TouchPhase::Cancelled;
        // The mouse goes to the front, ahead of fingers that came earlier.
        touches.insert(id == kMouseTouch ? touches.begin() : touches.end(),
                       {id, position, {}, TouchPhase::Began});
    } else if (touch && touch->phase != TouchPhase::Cancelled) {
        // For a quick tap, the lifting waits a frame, so that the touch is seen as Began once.
        if (touch->phase == TouchPhase::Began) return false;
        touch->delta += position - touch->position;
        touch->position = position;
        touch->phase = TouchPhase::Ended;
    }
    return true;
}

void Devices::ApplyReleaseAll() {
    const auto release = [](auto& buttons) {
        // Marks what was held as changed, so that WentUp reports it in this frame.
        buttons.changed |= buttons.held;
        buttons.held.reset();
    };
    release(keys);
    release(mouse);
    for (GamePad& pad : pads) {
        release(pad);
        std::ranges::fill(pad.axes, 0.0f);
    }
    for (Touch& touch : touches) {
        // A finger lifted earlier in this frame ended properly and keeps its phase.
        if (touch.phase != TouchPhase::Ended) touch.phase = TouchPhase::Cancelled;
    }
    composition.clear();
}

std::vector<std::string> Devices::AmericanLayout() {
    // One entry for each Key; those not set below stay empty, as for KeypadEnter.
    std::vector<std::string> layout(NamesOf(Key()).Entries().size());
    // Gives the characters to consecutive keys, so each string must match the order of the enum:
    // the twelve after BackQuote's start run to IntlBackslash. It goes byte by byte, which is why
    // the arrows, longer in UTF-8, are set on their own.
    const auto set = [&](Key first, std::string_view characters) {
        for (std::size_t i = 0; i < characters.size(); ++i)
            layout[static_cast<std::size_t>(first) + i] = characters[i];
    };
    set(Key::A, "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789");
    set(Key::BackQuote, "`-=[]\\;',./<");
    set(Key::Keypad0, "0123456789./*-+");
    set(Key::KeypadEquals, "=");
    layout[static_cast<std::size_t>(Key::Up)] = "↑";
    layout[static_cast<std::size_t>(Key::Down)] = "↓";
    layout[static_cast<std::size_t>(Key::Left)] = "←";
    layout[static_cast<std::size_t>(Key::Right)] = "→";
    return layout;
}

void Devices::UseLayout(std::vector<std::string> newCharacters) {
    // An unchanged layout raises no event, so it may be reported repeatedly. The list needs an
    // entry for every Key, as Character does not check the index.
    if (newCharacters == characters) return;
    characters = std::move(newCharacters);
    LayoutChanged();
}

// The pointer goes into the vector and is valid only until touches are added or removed.
Touch* Devices::FindTouch(std::int64_t id) {
    const auto found = std::ranges::find(touches, id, &Touch::id);
    return found == touches.end() ? nullptr : &*found;
}

// Null for an unknown id; adding or removing pads invalidates the pointer.
GamePad* Devices::FindPad(std::int64_t id) {
    const auto found = std::ranges::find_if(pads, [&](const GamePad& pad) { return pad.id == id; });
    return found == pads.end() ? nullptr : &*found;
}

}  // namespace engine
