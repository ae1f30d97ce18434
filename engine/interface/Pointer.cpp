/*
 * Turns each frame's mouse, touch and key input into events for interface objects. Update first
 * records key presses, then cancels presses whose touch is gone, then handles the hovering mouse
 * and finally each touch, which runs through Hover, Press, Move and Release. The shared State
 * holds the open presses, the hovering mouse, the focus and the last press, from which series of
 * quick presses are recognised. Handlers can change nearly all of this while they run, so objects
 * are kept as handles and presses are worked on as copies.
 */
#include "engine/interface/Pointer.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/Canvas.h"
#include "engine/interface/CanvasDrawing.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/Selectable.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

// Fractions of the screen's short side: a phone may be held upright.
constexpr float kFingerSize = 0.112f, kDragThreshold = 0.014f;

constexpr double kQuickSeconds = 0.6;  // between two presses of a player in a hurry

float ShortSide() {
    const Vector2 screen = InterfaceLoop::ScreenSize();
    return std::min(screen.x, screen.y);
}

/// The control that would take a press on that object; null for mere areas, such as that of a joystick.
const Selectable* ControlOf(SceneObject* hit) {
    const SceneObject* pressed = Pointer::FindHandler<PointerDownHandler>(hit);
    const Selectable* control = pressed ? pressed->Get<Selectable>() : nullptr;
    return control && control->look != SelectableLook::None ? control : nullptr;
}

/// The innermost object that takes a drag in that direction, or else the innermost of all.
SceneObject* DraggedBy(const PointerEvent& event) {
    SceneObject* const innermost = event.dragged.Get();
    // Climbs from one drag handler to the next. An object qualifies only if all its drag handlers
    // accept, and when no object does, the innermost gets the drag after all.
    for (SceneObject* at = innermost; at; at = Pointer::FindHandler<DragHandler>(at->Parent())) {
        if (std::ranges::all_of(at->GetAll<DragHandler>(),
                                [&](const DragHandler* handler) { return handler->TakesDrag(event); }))
            return at;
    }
    return innermost;
}

/// Whether a finger there covers the control, which is smaller than the finger.
bool IsCovered(const Selectable& control, Vector2 finger) {
    const Rect rect = UIRect::Of(control).ScreenRect();
    // With a finger of 100 pixels, a control of 40 by 200 gets a margin of 30 on each side and so
    // takes presses within 100 by 260. A control at least as wide as the finger on both sides has
    // no margin and gives false, even for a finger right on it.
    const float margin = (Pointer::FingerSize() - std::min(rect.width, rect.height)) / 2;
    return margin > 0 &&
           Rect{rect.x - margin, rect.y - margin, rect.width + 2 * margin, rect.height + 2 * margin}.Contains(
               finger);
}

}  // namespace

struct Pointer::State {
    struct Press {
        PointerEvent event;
        std::vector<Handle<SceneObject>> entered;  // innermost first
    };
    auto Find(std::int64_t id) {
        return std::ranges::find(presses, id, [](const Press& press) { return press.event.id; });
    }

    /// The last press of a key or, with Key::None, of a place.
    struct LastPress {
        Key key = Key::None;
        Vector2 position;
        double time = 0, began = 0;
    };

    std::vector<Press> presses;
    // Its `entered` list moves into the press when a button goes down and comes back on release.
    Press mouse;  // hovering
    LastPress last;
    Handle<SceneObject> focused;
};

Pointer::State& Pointer::GetState() {
    // Allocated once and never destroyed, so it is still there while other statics are torn down.
    static State& state = *new State;
    return state;
}

std::vector<SceneObject*> Pointer::HitsAt(Vector2 position) {
    std::vector<SceneObject*> hits;
    const auto canvases = InterfaceLoop::Canvases();
    // Backwards, because later canvases lie on top and the topmost hit must come first.
    for (std::size_t i = canvases.size(); i-- > 0;) {
        if (canvases[i]->IsOnScreen()) canvases[i]->Drawing().FindHits(position, hits);
    }
    return hits;
}

SceneObject* Pointer::TopAt(Vector2 position) {
    static std::vector<SceneObject*> hits;  // reused, so that a frame allocates nothing
    hits.clear();
    const auto canvases = InterfaceLoop::Canvases();
    // Stops at the first canvas with a hit, as anything on the canvases below is covered.
    for (std::size_t i = canvases.size(); i-- > 0 && hits.empty();) {
        if (canvases[i]->IsOnScreen()) canvases[i]->Drawing().FindHits(position, hits);
    }
    return hits.empty() ? nullptr : hits.front();
}

float Pointer::FingerSize() {
    return kFingerSize * ShortSide();
}

SceneObject* Pointer::TopUnderFinger(Vector2 position) {
    constexpr int kRings = 3, kDirections = 8;
    SceneObject* const top = TopAt(position);
    if (ControlOf(top)) return top;
    // Probes circles around the finger, the smallest first, so that a nearer control wins. For a
    // finger of 90 pixels the radii are 15, 30 and 45. A control that is found must also pass
    // IsCovered, which keeps large ones from catching presses beside them.
    for (int ring = 1; ring <= kRings; ++ring) {
        const float radius = FingerSize() / 2 * float(ring) / kRings;
        for (int i = 0; i < kDirections; ++i) {
            const float angle = 2 * kPi * float(i) / kDirections;
            SceneObject* const hit = TopAt(position + Vector2{std::cos(angle), std::sin(angle)} * radius);
            const Selectable* const control = ControlOf(hit);
            if (control && IsCovered(*control, position)) return hit;
        }
    }
    return top;
}

bool Pointer::Reaches(const SceneObject& object) {
    const UIRect* rect = UIRect::Of(object);
    const SceneObject* top = rect ? TopAt(rect->ScreenRect().Center()) : nullptr;
    return top && top->IsDescendantOf(object);
}

SceneObject* Pointer::Focused() {
    return GetState().focused.Get();
}

void Pointer::SetFocus(SceneObject* object) {
    State& state = GetState();
    if (state.focused == object) return;
    const Handle<SceneObject> old = state.focused;
    // The new focus is stored before any handler runs, so OnFocusLost already sees it. If that
    // handler moves the focus on, the check below skips OnFocusGained for the outdated object.
    state.focused = object;
    if (old) {
        for (FocusHandler* handler : old->GetAll<FocusHandler>())
            handler->OnFocusLost();
    }
    if (object && state.focused == object) {
        for (FocusHandler* handler : object->GetAll<FocusHandler>())
            handler->OnFocusGained();
    }
}

double Pointer::PressBegan(Vector2 position) {
    const State::LastPress& last = GetState().last;
    const double now = World::Current().Time();
    // Each press is compared with the one before it, not with the first, so a series can outlast
    // the limit. Presses at 10.0, 10.5 and 11.0 all give 10.0; one at 11.7 comes 0.7 seconds later
    // and starts anew. A key press in between ends the series as well.
    const bool isRepeated = last.key == Key::None && now - last.time < kQuickSeconds &&
                            Distance(position, last.position) < FingerSize();
    return isRepeated ? last.began : now;
}

double Pointer::KeyPressBegan() {
    const State::LastPress& last = GetState().last;
    const double now = World::Current().Time();
    // Exact equality works because FollowKeys stored this same time if a key went down in this
    // frame.
    return last.key != Key::None && last.time == now ? last.began : now;
}

void Pointer::FollowKeys() {
    State::LastPress& last = GetState().last;
    const Devices& devices = Devices::Get();
    const double now = World::Current().Time();
    for (const Typed& typed : devices.TypedInput()) {
        // Skips text without a key and keys that did not go down in this frame, so holding a key
        // does not prolong its series.
        if (typed.key == Key::None || !devices.Keys().WentDown(typed.key)) continue;
        const bool isRepeated = last.key == typed.key && now - last.time < kQuickSeconds;
        last = {typed.key, {}, now, isRepeated ? last.began : now};
    }
    // A player who is still firing when the cursor returns.
    const Mouse& mouse = devices.GetMouse();
    if (devices.windowRequests.cursorLocked && mouse.WentDown(MouseButton::Left))
        last = {Key::None, mouse.position, now, PressBegan(mouse.position)};
}

void Pointer::Update() {
    // The order matters: lost presses must be gone before a touch with the same id begins again,
    // and hovering must be up to date before a new mouse press takes over its entered objects.
    FollowKeys();
    CancelLostPresses();
    UpdateMouseHover();
    for (const Touch& touch : Devices::Get().Touches())
        UpdateTouch(touch);
}

/// Hover and wheel, while no button is held. A held button arrives as a touch.
void Pointer::UpdateMouseHover() {
    State& state = GetState();
    const Devices& devices = Devices::Get();
    const Mouse& mouse = devices.GetMouse();
    if (state.Find(Devices::kMouseTouch) != state.presses.end()) return;
    // While something is entered the test goes on even for a resting mouse, because objects can
    // move or vanish beneath it.
    if (mouse.delta == Vector2() && mouse.wheel == Vector2() && state.mouse.entered.empty()) return;

    PointerEvent& event = state.mouse.event;
    event.id = Devices::kMouseTouch;
    event.position = mouse.position;
    event.delta = mouse.delta;
    event.scroll = mouse.wheel;
    SceneObject* hit = devices.windowRequests.cursorLocked ? nullptr : TopAt(event.position);
    event.hit = hit;
    // Only a mouse that is in use hovers: after a touch nothing stays highlighted.
    Hover(event, devices.LastUsed() == InputDevice::Mouse ? hit : nullptr, state.mouse.entered);
    if (event.scroll == Vector2()) return;
    // Read through the handle again, since a hover handler may have destroyed the object.
    if (SceneObject* target = FindHandler<ScrollHandler>(event.hit.Get()))
        Run(*target, &ScrollHandler::OnScroll, event);
}

void Pointer::UpdateTouch(const Touch& touch) {
    State& state = GetState();
    const bool isNew = state.Find(touch.id) == state.presses.end(),
               isMouse = touch.id == Devices::kMouseTouch;
    // A touch without a stored press is ignored until it begins anew, for example after its press
    // was cancelled.
    if (isNew && touch.phase != TouchPhase::Began) return;
    // A copy, because handlers may press and release other touches.
    State::Press press = isNew ? State::Press() : *state.Find(touch.id);
    PointerEvent& event = press.event;
    if (isNew) {
        event.id = touch.id;
        event.pressPosition = touch.position;
        event.mayClick = true;
        // What the mouse hovered over already counts as entered, so pressing sends no second enter
        // event.
        if (isMouse) std::swap(press.entered, state.mouse.entered);
    }
    event.position = touch.position;
    event.delta = touch.delta;
    // A finger that slips slightly off a small control still counts as on it and can click. The
    // mouse is exact and gets no such allowance.
    const Selectable* const held = isMouse || isNew ? nullptr : ControlOf(event.pressed.Get());
    if (held && IsCovered(*held, touch.position))
        event.hit = event.pressed;
    else
        event.hit = isNew && !isMouse ? TopUnderFinger(touch.position) : TopAt(touch.position);
    Hover(event, event.hit.Get(), press.entered);

    if (isNew) Press(event);
    // An ending touch moves first, so that its last stretch can still become a drag and rule out
    // the click.
    if (touch.phase == TouchPhase::Moved || touch.phase == TouchPhase::Ended) Move(event);
    const bool hasEnded = touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
    if (hasEnded) {
        Release(event, touch.phase == TouchPhase::Cancelled);
        // The mouse goes on hovering where it was released, while a lifted finger leaves
        // everything it had entered.
        if (isMouse)
            state.mouse.entered = press.entered;
        else
            Hover(event, nullptr, press.entered);
    }

    // Searched again, because handlers may have changed the list and made earlier iterators
    // invalid.
    const auto stored = state.Find(touch.id);
    if (stored == state.presses.end()) {
        if (!hasEnded) state.presses.push_back(press);
    } else if (hasEnded) {
        state.presses.erase(stored);
    } else {
        *stored = press;
    }
}

/// Fingers that were lifted while there was no interface.
void Pointer::CancelLostPresses() {
    std::vector<State::Press>& presses = GetState().presses;
    const std::span<const Touch> touches = Devices::Get().Touches();
    for (std::size_t i = presses.size(); i-- > 0;) {
        const auto touch = std::ranges::find(touches, presses[i].event.id, &Touch::id);
        // A touch that begins under a known id is a new one, so the old press is cancelled as
        // well.
        if (touch != touches.end() && touch->phase != TouchPhase::Began) continue;
        State::Press lost = std::move(presses[i]);
        // Removed before its handlers run, so that they no longer find it among the open presses.
        presses.erase(presses.begin() + std::ptrdiff_t(i));
        Release(lost.event, true);
        Hover(lost.event, nullptr, lost.entered);
    }
}

void Pointer::Hover(PointerEvent& event, SceneObject* hit, std::vector<Handle<SceneObject>>& entered) {
    // Nothing changes while the innermost object stays the same, or while there is neither an old
    // nor a new one.
    if (entered.empty() ? !hit : hit && entered.front() == hit) return;
    // An object counts as entered while the pointer is over it or anything below it.
    std::vector<Handle<SceneObject>> before;
    before.swap(entered);
    for (SceneObject* object = hit; object; object = object->Parent())
        entered.emplace_back(object);
    const std::vector<Handle<SceneObject>> now = entered;
    const auto isIn = [](const auto& list, const Handle<SceneObject>& object) {
        return std::ranges::find(list, object) != list.end();
    };
    // Only the differences are sent, and leaving comes before entering. From an icon to the button
    // around it, just the icon is left, as the button is in both lists. Handles are tested each
    // time, because an earlier handler may have destroyed the object.
    for (const Handle<SceneObject>& object : before) {
        if (object && !isIn(now, object)) Run(*object, &PointerLeaveHandler::OnPointerLeave, event);
    }
    for (const Handle<SceneObject>& object : now) {
        if (object && !isIn(before, object)) Run(*object, &PointerEnterHandler::OnPointerEnter, event);
    }
}

void Pointer::Press(PointerEvent& event) {
    // Must be read before the next line overwrites the last press that it compares with.
    event.began = PressBegan(event.position);
    GetState().last = {Key::None, event.position, World::Current().Time(), event.began};
    SceneObject* hit = event.hit.Get();
    // A press elsewhere clears the focus.
    if (Focused() && !(hit && hit->IsDescendantOf(*Focused()))) SetFocus(nullptr);
    SceneObject* pressed = FindHandler<PointerDownHandler>(hit);
    event.pressed = pressed;
    // Remembered for Release, which clicks only if the same object is found again.
    event.clickable = FindHandler<PointerClickHandler>(hit);
    event.dragged = FindHandler<DragHandler>(hit);
    if (pressed) Run(*pressed, &PointerDownHandler::OnPointerDown, event);
}

void Pointer::Move(PointerEvent& event) {
    if (!event.dragged) return;
    if (!event.isDragging) {
        // On a screen whose short side is 1080 pixels, a drag needs about 15 pixels.
        if (Distance(event.position, event.pressPosition) < kDragThreshold * ShortSide()) return;
        event.isDragging = true;
        // Decided once, when the direction from the press is known; the object then keeps the drag
        // until release.
        event.dragged = DraggedBy(event);
        // A drag of something else than what was pressed (a list by one of its buttons) cancels the press.
        if (event.clickable != event.dragged) event.mayClick = false;
        if (event.pressed && event.pressed != event.dragged) {
            Run(*event.pressed, &PointerUpHandler::OnPointerUp, event);
            // It has had its OnPointerUp now, so Release must not send another.
            event.pressed = nullptr;
        }
        if (event.dragged) Run(*event.dragged, &DragHandler::OnBeginDrag, event);
    }
    // Also runs in the frame in which the drag begins, so OnBeginDrag is followed at once by the
    // first OnDrag if the pointer moved.
    if (event.dragged && event.delta != Vector2()) Run(*event.dragged, &DragHandler::OnDrag, event);
}

void Pointer::Release(PointerEvent& event, bool isCancelled) {
    if (isCancelled) event.mayClick = false;
    const Handle<SceneObject> pressed = event.pressed;
    if (pressed) Run(*pressed, &PointerUpHandler::OnPointerUp, event);
    // The release may hit another child than the press did, as long as both lead up to the same
    // click handler.
    SceneObject* clicked = event.mayClick ? FindHandler<PointerClickHandler>(event.hit.Get()) : nullptr;
    if (clicked && clicked == event.clickable.Get())
        Run(*clicked, &PointerClickHandler::OnPointerClick, event);
    if (event.isDragging && event.dragged) Run(*event.dragged, &DragHandler::OnEndDrag, event);
    event.isDragging = false;
    // Cleared last, since the handlers above may still read these.
    event.pressed = event.clickable = event.dragged = nullptr;
}

}  // namespace engine
