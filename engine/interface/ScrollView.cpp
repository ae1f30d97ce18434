/*
 * Scrolls a content rectangle inside a viewport by drag, wheel, scrollbars or code. All of them
 * shift the content's anchored position through MoveContent, and OvershootCorrection tells how far
 * it lies past its ends. Drag events place the content directly, while OnLateFrame measures the
 * speed, lets the content coast or spring back after release, and then updates the bars and
 * reports a changed position. `velocity` links these stages: dragging builds it up, and a press,
 * the wheel or disabling clears it.
 */
#include "engine/interface/ScrollView.h"

#include <cmath>

#include "engine/interface/InterfaceLoop.h"
#include "engine/scene/World.h"

ENGINE_MEMBERS(engine::ScrollView, engine::Component) {
    members.Field("content", &ScrollView::content);
    members.Field("viewport", &ScrollView::viewport);
    members.Field("horizontalBar", &ScrollView::horizontalBar);
    members.Field("verticalBar", &ScrollView::verticalBar);
    members.Field("horizontal", &ScrollView::horizontal);
    members.Field("vertical", &ScrollView::vertical);
    members.Field("ends", &ScrollView::ends);
    members.Field("inertia", &ScrollView::inertia);
    members.Field("decelerationRate", &ScrollView::decelerationRate);
    members.Field("elasticity", &ScrollView::elasticity);
    members.Field("wheelStep", &ScrollView::wheelStep);
    members.Event("onValueChanged", &ScrollView::onValueChanged);
    members.Property("HorizontalPosition", &ScrollView::HorizontalPosition,
                     &ScrollView::SetHorizontalPosition);
    members.Property("VerticalPosition", &ScrollView::VerticalPosition, &ScrollView::SetVerticalPosition);
}

namespace engine {
namespace {

/// How far the content follows a drag beyond its end: ever less, and never more than the view's size.
float RubberBand(float overshoot, float viewSize) {
    if (viewSize <= 0) return 0;
    // In a view of 100, an overshoot of 100 shows as about 35 and one of 300 as about 62.
    return (1 - 1 / (std::abs(overshoot) * 0.55f / viewSize + 1)) * viewSize * (overshoot < 0 ? -1.0f : 1.0f);
}

}  // namespace

UIRect* ScrollView::Viewport() const {
    return viewport ? viewport.Get() : UIRect::Of(GetObject());
}

// The content's rectangle in the viewport's coordinates. `content` must be set, which callers
// check first.
Rect ScrollView::ContentRect() const {
    // Through the hierarchy, not screen space: a window that scales up from zero has no screen position yet.
    const SceneObject* const view = &Viewport()->GetObject();
    Matrix4 toView;
    // Each parent's matrix is multiplied from the left, so the content's own transform applies
    // first and the viewport's is left out.
    for (const SceneObject* at = &content->GetObject(); at && at != view; at = at->Parent())
        toView = Matrix4::Compose(at->LocalPosition(), at->LocalRotation(), at->LocalScale()) * toView;
    const Rect own = content->LocalRect();
    const Vector3 low = toView.Point({own.x, own.y, 0}),
                  high = toView.Point({own.x + own.width, own.y + own.height, 0});
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// The shift that brings the content back within its ends after a planned move by `moved`; zero if
// it would be within them anyway. For a view from 0 to 100 and content 300 long, a start at 20
// gives -20, and a start at -250 ends at 50 and gives +50.
Vector2 ScrollView::OvershootCorrection(Vector2 moved) const {
    if (ends == ScrollEnds::Free) return {};
    const Rect view = Viewport()->LocalRect(), bounds = ContentRect();
    const auto along = [](float from, float size, float viewFrom, float viewSize, bool fromTop) {
        // Content smaller than the view stays at the left and at the top.
        if (size <= viewSize) return fromTop ? viewFrom + viewSize - (from + size) : viewFrom - from;
        if (from > viewFrom) return viewFrom - from;
        if (from + size < viewFrom + viewSize) return viewFrom + viewSize - (from + size);
        return 0.0f;
    };
    return {horizontal ? along(bounds.x + moved.x, bounds.width, view.x, view.width, false) : 0,
            vertical ? along(bounds.y + moved.y, bounds.height, view.y, view.height, true) : 0};
}

float ScrollView::PositionAlong(int axis) const {
    if (!content) return 0;
    const Rect view = Viewport()->LocalRect(), bounds = ContentRect();
    const float hidden = axis == 0 ? bounds.width - view.width : bounds.height - view.height;
    const float before = axis == 0 ? view.x - bounds.x : view.y - bounds.y;
    // Content that fits has nothing to divide by. It reports 0 or 1, the values for left and top,
    // where it rests.
    if (hidden <= 0.01f) return axis == 0 ? 0 : 1;
    return before / hidden;
}

void ScrollView::SetPositionAlong(int axis, float value) {
    if (!content) return;
    // Sizes may have changed since the last layout, and the hidden length below depends on them.
    InterfaceLoop::UpdateLayout();
    const Rect view = Viewport()->LocalRect(), bounds = ContentRect();
    const float hidden = axis == 0 ? bounds.width - view.width : bounds.height - view.height;
    // With 200 hidden, 50 of it before the view and a value of 0.75, this gives 50 - 150 = -100.
    const float by = (axis == 0 ? view.x - bounds.x : view.y - bounds.y) - value * hidden;
    if (hidden <= 0 || std::abs(by) < 0.01f) return;
    MoveContent(axis == 0 ? Vector2{by, 0} : Vector2{0, by});
    (axis == 0 ? velocity.x : velocity.y) = 0;
}

void ScrollView::MoveContent(Vector2 by) {
    if (by == Vector2()) return;
    content->SetAnchoredPosition(content->AnchoredPosition() + by);
}

void ScrollView::SetBars(Scrollbar* horizontalScrollbar, Scrollbar* verticalScrollbar) {
    const bool wasEnabled = IsRunning();
    // The old bars must be unsubscribed while the fields still point to them. This also ends a
    // drag and stops any coasting.
    if (wasEnabled) OnDisable();
    horizontalBar = horizontalScrollbar;
    verticalBar = verticalScrollbar;
    if (wasEnabled) OnEnable();
}

void ScrollView::OnEnable() {
    if (horizontalBar) horizontalBar->onValueChanged.Add(this, &ScrollView::OnHorizontalBar);
    if (verticalBar) verticalBar->onValueChanged.Add(this, &ScrollView::OnVerticalBar);
}
void ScrollView::OnDisable() {
    if (horizontalBar) horizontalBar->onValueChanged.Remove(this, &ScrollView::OnHorizontalBar);
    if (verticalBar) verticalBar->onValueChanged.Remove(this, &ScrollView::OnVerticalBar);
    isDragging = false;
    velocity = {};
}

void ScrollView::OnPointerDown(PointerEvent&) {
    velocity = {};
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
    if (!content) return;
    isDragging = true;
    dragId = event.id;
    velocity = {};
    // The point before this frame's movement, so the OnDrag that follows applies that movement
    // too.
    dragStart = Viewport()->FromScreen(event.position - event.delta);
    contentStart = content->AnchoredPosition();
    lastContent = contentStart;
}

void ScrollView::OnDrag(PointerEvent& event) {
    if (!isDragging || !content || event.id != dragId) return;
    const Vector2 dragged = Viewport()->FromScreen(event.position) - dragStart;
    // Reckoned from the start of the drag rather than added up, so content held back at an end
    // meets the finger again at the same point when it returns.
    const Vector2 wanted = contentStart + Vector2{horizontal ? dragged.x : 0, vertical ? dragged.y : 0};
    Vector2 by = wanted - content->AnchoredPosition();
    const Vector2 correction = OvershootCorrection(by);
    by += correction;
    // The correction has put the content exactly at its end; this gives back a damped part of it.
    // For a correction of -50 in a view of 100, about 21.6 of overshoot remains.
    if (ends == ScrollEnds::Elastic) {
        const Vector2 view = Viewport()->Size();
        by -= {RubberBand(correction.x, view.x), RubberBand(correction.y, view.y)};
    }
    MoveContent(by);
}

void ScrollView::OnEndDrag(PointerEvent& event) {
    // `velocity` is kept, and OnLateFrame coasts with it.
    if (event.id == dragId) isDragging = false;
}

void ScrollView::OnScroll(PointerEvent& event) {
    if (!content) return;
    Vector2 by = {-event.scroll.x * wheelStep, -event.scroll.y * wheelStep};
    // Lets an ordinary vertical wheel move a view that only scrolls sideways.
    if (horizontal && !vertical && by.x == 0) by.x = -by.y;
    by = {horizontal ? by.x : 0, vertical ? by.y : 0};
    // The full correction applies with elastic ends too, so the wheel never stretches past them.
    MoveContent(by + OvershootCorrection(by));
    velocity = {};
}

void ScrollView::OnLateFrame() {
    if (!content) return;
    const float dt = World::Current().UnscaledDeltaTime();
    const Vector2 now = content->AnchoredPosition();
    if (isDragging) {
        // Blended over several frames so that a single uneven one does not decide the speed: at
        // 0.02 seconds, a fifth of the new value enters.
        if (inertia && dt > 0) velocity = Lerp(velocity, (now - lastContent) / dt, Clamp01(dt * 10));
        lastContent = now;
    } else {
        const Vector2 correction = OvershootCorrection({});
        // Returns this frame's step along one axis and updates its speed. Past an elastic end it
        // springs back, jumping the last half unit so that it comes to rest.
        const auto next = [&](float position, float& speed, float missing) {
            if (missing != 0 && ends == ScrollEnds::Elastic) {
                const float sprung = SmoothDamp(position, position + missing, speed, elasticity, dt);
                if (std::abs(position + missing - sprung) > 0.5f) return sprung - position;
                speed = 0;
                return missing;
            }
            if (!inertia) speed = 0;
            // The power makes slowing independent of the frame rate: a rate of 0.1 leaves a tenth
            // of the speed after one second, however many frames that takes.
            speed *= std::pow(decelerationRate, dt);
            if (std::abs(speed) < 1) speed = 0;
            return missing + speed * dt;
        };
        if (correction != Vector2() || velocity != Vector2()) {
            const Vector2 by = {next(now.x, velocity.x, correction.x), next(now.y, velocity.y, correction.y)};
            // Coasting may carry the content over a hard end within this step, so the step itself
            // is corrected.
            MoveContent(ends == ScrollEnds::Hard ? by + OvershootCorrection(by) : by);
        }
    }
    UpdateScrollbars();
}

void ScrollView::UpdateScrollbars() {
    const Vector2 position = {HorizontalPosition(), VerticalPosition()};
    const Rect view = Viewport()->LocalRect(), bounds = ContentRect();
    if (horizontalBar) {
        horizontalBar->SetHandleSize(bounds.width > 0 ? view.width / bounds.width : 1);
        // Set silently, because this view listens to the bar's onValueChanged and would otherwise
        // answer its own update.
        horizontalBar->SetValueSilently(position.x);
    }
    if (verticalBar) {
        verticalBar->SetHandleSize(bounds.height > 0 ? view.height / bounds.height : 1);
        verticalBar->SetValueSilently(position.y);
    }
    // Drags, wheel, coasting and calls from code all end up here, so a change is reported at most
    // once per late frame.
    if (position == reportedPosition) return;
    reportedPosition = position;
    onValueChanged(position);
}

}  // namespace engine
