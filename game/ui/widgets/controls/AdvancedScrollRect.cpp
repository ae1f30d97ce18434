/*
 * Scrolls the content until an item's pivot is in the middle of the viewport. FocusOn works out
 * the target and starts SmoothMoveContent, which approaches it frame by frame and raises
 * OnItemFocused at the end. A request that comes before the layout is ready or while the object is
 * inactive waits in deferredFocus, and WaitForLayout repeats it one frame after enabling.
 */
#include "game/ui/widgets/controls/AdvancedScrollRect.h"

#include "engine/scene/World.h"

using engine::Clamp01;
using engine::Vector2;

ENGINE_MEMBERS(AdvancedScrollRect, engine::ScrollView) {
    members.Field("focusSpeed", &AdvancedScrollRect::focusSpeed);
    members.Operation("ResetPosition", &AdvancedScrollRect::ResetPosition);
    members.Operation("SetHorizontalNormalizedPos", &AdvancedScrollRect::SetHorizontalNormalizedPos);
    members.Operation("SetVerticalNormalizedPos", &AdvancedScrollRect::SetVerticalNormalizedPos);
    members.Operation("MoveVertical", &AdvancedScrollRect::MoveVertical);
    members.Operation("ClearContent", &AdvancedScrollRect::ClearContent);
}

void AdvancedScrollRect::OnEnable() {
    ScrollView::OnEnable();
    if (!isLayoutReady || deferredFocus) StartRoutine(WaitForLayout());
}

engine::Routine AdvancedScrollRect::WaitForLayout() {
    co_await engine::NextFrame();
    isLayoutReady = true;
    // The request is cleared first, because FocusOn may store it again.
    if (engine::UIRect* item = std::exchange(deferredFocus, nullptr).Get()) FocusOn(*item);
}

void AdvancedScrollRect::FocusOn(engine::UIRect& item) {
    if (currentFocus == &item) return;
    if (!isLayoutReady || !GetObject().IsActiveInTree()) {
        deferredFocus = item;
        return;
    }
    Content()->RebuildLayout();  // the item may have been added in this frame
    const Vector2 view = Viewport()->Size(), size = Content()->Size(), anchor = Content()->AnchorMin();
    // Targets are the negated position of the content. Starting from the current one leaves an
    // axis alone that doesn't scroll or whose content fits.
    Vector2 target = -Content()->AnchoredPosition();
    // With a viewport 400 wide and content anchored at the left, an item at 500 gives 500 - 200 =
    // 300, which puts it at 200, the middle.
    if (horizontal && size.x > view.x) target.x = item.AnchoredPosition().x + (anchor.x - 0.5f) * view.x;
    if (vertical && size.y > view.y) target.y = item.AnchoredPosition().y + (anchor.y - 0.5f) * view.y;
    currentFocus = item;
    // An earlier move would pull the content towards its old target.
    StopMoveRoutine();
    StopMovement();
    moveRoutine = StartRoutine(SmoothMoveContent(target));
}

engine::Routine AdvancedScrollRect::SmoothMoveContent(Vector2 target) {
    co_await engine::EndOfFrame();
    ClampPosition();
    Vector2 position = -Content()->AnchoredPosition();
    while (true) {
        const Vector2 remaining = target - position;
        // A speed of 0.1 covers a tenth per frame at 60 fps and a fifth at 30 fps. The clamp keeps
        // a long frame from overshooting.
        position += remaining * Clamp01(focusSpeed * 60 * engine::World::Current().DeltaTime());
        Content()->SetAnchoredPosition(-position);
        // At a bound the target can't be reached, so the move ends here.
        if (ClampPosition()) break;
        co_await engine::EndOfFrame();
        // The distance is from before the last step; within one unit the content jumps to the
        // exact target.
        if (engine::Dot(remaining, remaining) > 1) continue;
        Content()->SetAnchoredPosition(-target);
        break;
    }
    OnItemFocused();
}

bool AdvancedScrollRect::ClampPosition() {
    const float x = HorizontalPosition(), y = VerticalPosition();
    const Vector2 room = Content()->Size() - Viewport()->Size();
    // Content that fits can't scroll.
    const bool isOutX = horizontal && (x != Clamp01(x) || room.x <= 0);
    const bool isOutY = vertical && (y != Clamp01(y) || room.y <= 0);
    if (isOutX) SetHorizontalPosition(Clamp01(x));
    if (isOutY) SetVerticalPosition(Clamp01(y));
    // With vertical scrolling on, only that axis counts, even if the view scrolls both ways.
    return vertical ? isOutY : isOutX;
}

void AdvancedScrollRect::ResetPosition() {
    SetHorizontalNormalizedPos(0);
    SetVerticalNormalizedPos(0);
}

void AdvancedScrollRect::SetHorizontalNormalizedPos(float value) {
    // Otherwise FocusOn would ignore a request for the same item, although the content has moved
    // away from it.
    currentFocus = nullptr;
    SetHorizontalPosition(Clamp01(value));
}

void AdvancedScrollRect::SetVerticalNormalizedPos(float value) {
    currentFocus = nullptr;
    SetVerticalPosition(Clamp01(value));
}

void AdvancedScrollRect::MoveVertical(float delta) {
    // Does nothing without a vertical bar.
    if (engine::Scrollbar* bar = VerticalBar()) bar->SetValue(Clamp01(bar->Value() + delta));
}

void AdvancedScrollRect::ClearContent() {
    Content()->GetObject().DestroyChildren();
}

void AdvancedScrollRect::OnBeginDrag(engine::PointerEvent& event) {
    ScrollView::OnBeginDrag(event);
    currentFocus = nullptr;
    // A move still running would work against the player's drag.
    StopMoveRoutine();
}
