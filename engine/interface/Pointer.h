// Pointer events: how mouse and touches reach the interface.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/input/Devices.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// One finger or mouse button, from its press to its release; or the mouse that moves about.
struct PointerEvent {
    std::int64_t id = 0;  // of the finger, or Devices::kMouseTouch
    MouseButton button = MouseButton::Left;
    Vector2 position, delta;  // pixels from the lower left corner, and moved since the last frame
    Vector2 pressPosition;
    double began = 0;  // see Pointer::PressBegan
    Vector2 scroll;    // of the wheel, in notches
    bool isDragging = false;
    bool mayClick = false;        // false once it became a drag or a handler cancelled the click
    Handle<SceneObject> hit;      // the topmost object under it
    Handle<SceneObject> pressed;  // the one that took the press
    Handle<SceneObject> clickable;
    Handle<SceneObject> dragged;
};

// A component receives pointer events by deriving from these. An event goes to the topmost object under the
// pointer and bubbles up to the nearest ancestor that handles that kind.
struct PointerEnterHandler {
    virtual void OnPointerEnter(PointerEvent& event) = 0;
};
struct PointerLeaveHandler {
    virtual void OnPointerLeave(PointerEvent& event) = 0;
};
struct PointerDownHandler {
    virtual void OnPointerDown(PointerEvent& event) = 0;
};
struct PointerUpHandler {
    virtual void OnPointerUp(PointerEvent& event) = 0;
};
struct PointerClickHandler {
    virtual void OnPointerClick(PointerEvent& event) = 0;
};
/// The events go to the object on which the drag began.
struct DragHandler {
    /// Whether a drag that begins in this direction is for it; otherwise it goes to an ancestor, if there is one.
    virtual bool TakesDrag(const PointerEvent& /*event*/) const { return true; }
    virtual void OnBeginDrag(PointerEvent& /*event*/) {}
    virtual void OnDrag(PointerEvent& event) = 0;
    virtual void OnEndDrag(PointerEvent& /*event*/) {}
};
struct ScrollHandler {
    virtual void OnScroll(PointerEvent& event) = 0;
};
/// Of the one object that has the keyboard.
struct FocusHandler {
    virtual void OnFocusGained() {}
    virtual void OnFocusLost() {}
};

/// Hit testing, event dispatch and the keyboard focus.
class Pointer {
public:
    /// Everything under a screen position that accepts the pointer, topmost first.
    static std::vector<SceneObject*> HitsAt(Vector2 position);
    /// Whether a press on the object's middle would be its own: nothing lies over it. False without a rectangle.
    static bool Reaches(const SceneObject& object);
    /// The width of a fingertip in pixels: 7 mm on a phone. A smaller control also takes presses beside it.
    static float FingerSize();

    /// For a press that comes now: the game time of the first in its series of quick presses at that place. What has appeared
    /// since then can't be what the player means.
    static double PressBegan(Vector2 position);
    /// The same for the key that went down in this frame.
    static double KeyPressBegan();

    /// Sends one event to exactly that object; false when it has no handler for it.
    template <class Handler>
    static bool Run(SceneObject& object, void (Handler::*event)(PointerEvent&), PointerEvent& data);
    /// The object or its nearest ancestor with such a handler; null when there is none.
    template <class Handler>
    static SceneObject* FindHandler(SceneObject* object);

    /// The object that gets the typed text; null for none.
    static SceneObject* Focused();
    static void SetFocus(SceneObject* object);

    /// Dispatches this frame's device input; called by the frame loop.
    static void Update();

private:
    struct State;
    static State& GetState();
    static SceneObject* TopAt(Vector2 position);
    static SceneObject* TopUnderFinger(Vector2 position);
    static void Press(PointerEvent& event);
    static void Move(PointerEvent& event);
    static void Release(PointerEvent& event, bool isCancelled);
    static void CancelLostPresses();
    static void FollowKeys();
    static void UpdateMouseHover();
    static void UpdateTouch(const Touch& touch);
    static void Hover(PointerEvent& event, SceneObject* hit, std::vector<Handle<SceneObject>>& entered);
};

template <class Handler>
bool Pointer::Run(SceneObject& object, void (Handler::*event)(PointerEvent&), PointerEvent& data) {
    bool handled = false;
    const Handle<SceneObject> self = object;
    for (Handler* handler : object.GetAll<Handler>()) {
        if (!self) break;  // an earlier handler destroyed it
        const auto* component = dynamic_cast<Component*>(handler);
        if (!component || !component->IsRunning()) continue;
        handled = true;
        component->Guard("a pointer event", [&] { (handler->*event)(data); });
    }
    return handled;
}

template <class Handler>
SceneObject* Pointer::FindHandler(SceneObject* object) {
    for (; object; object = object->Parent()) {
        for (Handler* handler : object->GetAll<Handler>()) {
            const auto* component = dynamic_cast<Component*>(handler);
            if (component && component->IsRunning()) return object;
        }
    }
    return nullptr;
}

}  // namespace engine
