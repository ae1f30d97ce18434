// On-screen controls that feed input actions (engine/input) like a game pad.
#pragma once

#include <string>

#include "engine/input/InputPlayer.h"
#include "engine/interface/Selectable.h"

namespace engine {

/// The element of a Custom controller that a control writes. Content names it: {"element": "Fire"}.
class TouchTarget {
public:
    ENGINE_RECORD(TouchTarget)
    /// -1 when it writes nothing.
    int ElementId();
    void SetElementId(int id);
    void Write(float value);

private:
    friend class Members<TouchTarget>;
    CustomController* Controller();

    std::string controller = "touchController", element;
    Handle<CustomController> found;
    int id = -1;
    bool isSet = false;  // by code
};

/// Held for as long as the finger that pressed it stays down: what lies beneath can't take the drag. It can be
/// disabled and tinted like any button.
class TouchButton : public Selectable, public DragHandler {
    ENGINE_CLASS(TouchButton)
public:
    TouchTarget target;

    bool IsHeld() const { return held; }
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDrag(PointerEvent&) override {}

protected:
    void OnDisable() override;
    void ShowState(SelectableState state, bool instant) override;

private:
    void SetHeld(bool on);
    bool held = false;
    std::int64_t finger = 0;
};

/// A stick that follows one finger, and springs back.
class TouchJoystick : public Component,
                      public PointerDownHandler,
                      public PointerUpHandler,
                      public DragHandler {
    ENGINE_CLASS(TouchJoystick)
public:
    TouchTarget horizontal, vertical;
    /// Raised with each new stick position: -1..1, right and up.
    ActionList<Vector2> onValueChanged;

    Vector2 Value() const { return value; }
    /// Changes only what Value returns; the stick stays under the finger and no event is raised.
    void SetValue(Vector2 corrected) { value = corrected; }

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

protected:
    void OnFrame() override;
    void OnDisable() override;

private:
    void Release();
    void Follow(const PointerEvent& event);
    void Deflect();
    void Move(Vector2 position);

    float reach = 100;      // units of the canvas from the centre to full deflection
    bool floating = false;  // its centre is where the finger came down
    float catchUpTime =
        0;  // seconds; above 0 the centre trails the finger, so the value is the swipe's speed
    Handle<UIRect> base, stick;  // what is seen of it; the stick stands in the base
    Vector2 value, center, fingerPosition, restPosition;
    std::int64_t finger = 0;
    bool held = false;
};

}  // namespace engine
