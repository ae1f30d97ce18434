// A scrollable view.
#pragma once

#include "engine/interface/Slider.h"

namespace engine {

ENGINE_ENUM(ScrollEnds,
            Free,     // the content goes anywhere
            Elastic,  // it can be pulled over its end and springs back
            Hard)

/// Moves `content` inside of `viewport` by dragging, wheel and scroll bars.
class ScrollView : public Component, public DragHandler, public PointerDownHandler, public ScrollHandler {
    ENGINE_CLASS(ScrollView)
public:
    ActionList<Vector2> onValueChanged;

    bool horizontal = false, vertical = true;
    ScrollEnds ends = ScrollEnds::Elastic;
    bool inertia = true;
    float decelerationRate = 0.135f;  // the fraction of its speed that is left after a second
    float elasticity = 0.1f;          // seconds to spring back, about
    float wheelStep = 60;             // units for one notch

    UIRect* Content() const { return content.Get(); }
    void SetContent(UIRect* rect) { content = rect; }
    /// The rectangle of its own object when none is set.
    UIRect* Viewport() const;
    Scrollbar* VerticalBar() const { return verticalBar.Get(); }
    void SetBars(Scrollbar* horizontalScrollbar, Scrollbar* verticalScrollbar);

    /// Units in a second.
    Vector2 Velocity() const { return velocity; }
    void SetVelocity(Vector2 value) { velocity = value; }
    void StopMovement() { velocity = {}; }

    /// 0 shows the left or the bottom end, 1 the right or the top one. Beyond them while it is pulled over.
    float HorizontalPosition() const { return PositionAlong(0); }
    float VerticalPosition() const { return PositionAlong(1); }
    void SetHorizontalPosition(float value) { SetPositionAlong(0, value); }
    void SetVerticalPosition(float value) { SetPositionAlong(1, value); }

    void OnPointerDown(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnLateFrame() override;

private:
    /// The content's rectangle in the viewport's space.
    Rect ContentRect() const;
    /// How far the content has to move to leave no gap at an end.
    Vector2 OvershootCorrection(Vector2 moved) const;
    float PositionAlong(int axis) const;
    void SetPositionAlong(int axis, float value);
    void MoveContent(Vector2 by);
    void OnHorizontalBar(float value) { SetPositionAlong(0, value); }
    void OnVerticalBar(float value) { SetPositionAlong(1, value); }
    void UpdateScrollbars();

    Handle<UIRect> content, viewport;
    Handle<Scrollbar> horizontalBar, verticalBar;
    Vector2 velocity;
    bool isDragging = false;
    std::int64_t dragId = 0;  // the last one that began to drag it
    Vector2 dragStart, contentStart, lastContent;
    Vector2 reportedPosition = {-1, -1};  // the positions last reported to the listeners
};

}  // namespace engine
