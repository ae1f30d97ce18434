#include "engine/interface/Pointer.h"

#include <algorithm>

#include "engine/interface/Canvas.h"
#include "engine/interface/CanvasDrawing.h"
#include "engine/interface/InterfaceLoop.h"

namespace engine {
namespace {

/// The drag threshold, as a fraction of the screen's height.
constexpr float kDragThreshold = 0.014f;

}  // namespace

struct Pointer::State {
    struct Press {
        PointerEvent event;
        std::vector<Handle<SceneObject>> entered;  // innermost first
    };
    std::vector<Press> presses;
    Press mouse;  // hovering
    Handle<SceneObject> focused;
};

Pointer::State& Pointer::GetState() {
    static State& state = *new State;
    return state;
}

std::vector<SceneObject*> Pointer::HitsAt(Vector2 position) {
    std::vector<SceneObject*> hits;
    const auto canvases = InterfaceLoop::Canvases();
    for (std::size_t i = canvases.size(); i-- > 0;) {
        if (canvases[i]->IsOnScreen()) canvases[i]->Drawing().FindHits(position, hits);
    }
    return hits;
}

SceneObject* Pointer::TopAt(Vector2 position) {
    static std::vector<SceneObject*> hits;  // keeps its memory
    hits.clear();
    const auto canvases = InterfaceLoop::Canvases();
    for (std::size_t i = canvases.size(); i-- > 0 && hits.empty();) {
        if (canvases[i]->IsOnScreen()) canvases[i]->Drawing().FindHits(position, hits);
    }
    return hits.empty() ? nullptr : hits.front();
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

void Pointer::Update() {
    State& state = GetState();
    const Devices& devices = Devices::Get();
    const Mouse& mouse = devices.GetMouse();
    ReleaseLost();

    // Without a press, the mouse shows what it could press.
    const bool isFree = !devices.windowRequests.cursorLocked;
    const bool isMousePressed = std::ranges::any_of(
        state.presses, [](const State::Press& press) { return press.event.id == Devices::kMouseTouch; });
    if (!isMousePressed &&
        (mouse.delta != Vector2() || mouse.wheel != Vector2() || !state.mouse.entered.empty())) {
        PointerEvent& event = state.mouse.event;
        event.id = Devices::kMouseTouch;
        event.position = mouse.position;
        event.delta = mouse.delta;
        event.scroll = mouse.wheel;
        SceneObject* hit = isFree ? TopAt(event.position) : nullptr;
        event.hit = hit;
        // Only a mouse that is in use hovers: after a touch nothing stays lit.
        Hover(event, devices.LastUsed() == InputDevice::Mouse ? hit : nullptr, state.mouse.entered);
        if (event.scroll != Vector2()) {
            if (SceneObject* wants = FindHandler<ScrollHandler>(event.hit.Get()))
                Run(*wants, &ScrollHandler::OnScroll, event);
        }
    }

    for (const Touch& touch : devices.Touches()) {
        const auto known = std::ranges::find_if(
            state.presses, [&](const State::Press& press) { return press.event.id == touch.id; });
        const bool isNew = known == state.presses.end();
        if (isNew && touch.phase != TouchPhase::Began) continue;
        // Handlers may press and release others: work on a copy of our own.
        State::Press press = isNew ? State::Press() : *known;
        PointerEvent& event = press.event;
        if (isNew) {
            event.id = touch.id;
            event.pressPosition = touch.position;
            event.mayClick = true;
            if (touch.id == Devices::kMouseTouch) std::swap(press.entered, state.mouse.entered);
        }
        event.position = touch.position;
        event.delta = touch.delta;
        event.hit = TopAt(touch.position);
        Hover(event, event.hit.Get(), press.entered);

        if (isNew) Press(event);
        if (touch.phase == TouchPhase::Moved || touch.phase == TouchPhase::Ended) Move(event);
        const bool isOver = touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
        if (isOver) {
            Release(event, touch.phase == TouchPhase::Cancelled);
            if (touch.id == Devices::kMouseTouch)
                state.mouse.entered = press.entered;
            else
                Hover(event, nullptr, press.entered);
        }
        const auto place = std::ranges::find_if(
            state.presses, [&](const State::Press& other) { return other.event.id == touch.id; });
        if (isOver) {
            if (place != state.presses.end()) state.presses.erase(place);
        } else if (place != state.presses.end()) {
            *place = press;
        } else {
            state.presses.push_back(press);
        }
    }
}

/// Fingers that were lifted while there was no interface.
void Pointer::ReleaseLost() {
    std::vector<State::Press>& presses = GetState().presses;
    const std::span<const Touch> touches = Devices::Get().Touches();
    for (std::size_t i = presses.size(); i-- > 0;) {
        const auto touch = std::ranges::find(touches, presses[i].event.id, &Touch::id);
        if (touch != touches.end() && touch->phase != TouchPhase::Began) continue;
        State::Press lost = std::move(presses[i]);
        presses.erase(presses.begin() + std::ptrdiff_t(i));
        Release(lost.event, true);
        Hover(lost.event, nullptr, lost.entered);
    }
}

void Pointer::Hover(PointerEvent& event, SceneObject* hit, std::vector<Handle<SceneObject>>& entered) {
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
    for (const Handle<SceneObject>& object : before) {
        if (object && !isIn(now, object)) Run(*object, &PointerLeaveHandler::OnPointerLeave, event);
    }
    for (const Handle<SceneObject>& object : now) {
        if (object && !isIn(before, object)) Run(*object, &PointerEnterHandler::OnPointerEnter, event);
    }
}

void Pointer::Press(PointerEvent& event) {
    SceneObject* hit = event.hit.Get();
    // A press elsewhere takes the keyboard away.
    if (Focused() && !(hit && hit->IsDescendantOf(*Focused()))) SetFocus(nullptr);
    SceneObject* pressed = FindHandler<PointerDownHandler>(hit);
    event.pressed = pressed;
    event.clickable = FindHandler<PointerClickHandler>(hit);
    event.dragged = FindHandler<DragHandler>(hit);
    if (pressed) Run(*pressed, &PointerDownHandler::OnPointerDown, event);
}

void Pointer::Move(PointerEvent& event) {
    if (!event.dragged) return;
    if (!event.isDragging) {
        const float slip = InterfaceLoop::ScreenSize().y * kDragThreshold;
        if (Distance(event.position, event.pressPosition) < slip) return;
        event.isDragging = true;
        // A drag of something else than what was pressed (a list by one of its buttons) takes the press back.
        if (event.clickable != event.dragged) event.mayClick = false;
        if (event.pressed && event.pressed != event.dragged) {
            Run(*event.pressed, &PointerUpHandler::OnPointerUp, event);
            event.pressed = nullptr;
        }
        if (event.dragged) Run(*event.dragged, &DragHandler::OnBeginDrag, event);
    }
    if (event.dragged && event.delta != Vector2()) Run(*event.dragged, &DragHandler::OnDrag, event);
}

void Pointer::Release(PointerEvent& event, bool isCancelled) {
    if (isCancelled) event.mayClick = false;
    const Handle<SceneObject> pressed = event.pressed;
    if (pressed) Run(*pressed, &PointerUpHandler::OnPointerUp, event);
    SceneObject* clicked = event.mayClick ? FindHandler<PointerClickHandler>(event.hit.Get()) : nullptr;
    if (clicked && clicked == event.clickable.Get())
        Run(*clicked, &PointerClickHandler::OnPointerClick, event);
    if (event.isDragging && event.dragged) Run(*event.dragged, &DragHandler::OnEndDrag, event);
    event.isDragging = false;
    event.pressed = event.clickable = event.dragged = nullptr;
}

}  // namespace engine
