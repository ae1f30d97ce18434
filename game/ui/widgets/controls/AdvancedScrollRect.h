#pragma once

#include "engine/interface/ScrollView.h"

/// A scroll view that glides to an item. The item's pivot comes to rest on the content's anchor, or as near as the
/// content's ends allow: anchor the content to the middle of the viewport to have it there.
class AdvancedScrollRect : public engine::ScrollView {
    ENGINE_CLASS(AdvancedScrollRect)
public:
    /// Raised when a smooth move has ended.
    engine::Event<> OnItemFocused;

    /// Takes a child of the content. Before the first layout the last request waits.
    void FocusOn(engine::UIRect& item);
    /// The item that it was last sent to; null once the player has dragged or a position was set.
    engine::UIRect* CurrentFocus() const { return currentFocus.Get(); }
    void SetCurrentFocus(engine::UIRect* item) { currentFocus = item; }
    void StopMoveRoutine() { moveRoutine.Stop(); }

    /// To the left and bottom end.
    void ResetPosition();
    void SetHorizontalNormalizedPos(float value);
    void SetVerticalNormalizedPos(float value);
    /// Adds to the value of the vertical scroll bar.
    void MoveVertical(float delta);
    void ClearContent();

    void OnBeginDrag(engine::PointerEvent& event) override;

protected:
    void OnEnable() override;
    virtual engine::Routine SmoothMoveContent(engine::Vector2 target);

private:
    engine::Routine WaitForLayout();
    /// Moves the content back inside its ends; true when it was outside along the scrolling axis.
    bool ClampPosition();

    float focusSpeed = 0.1f;  // share of the remaining way per frame, at 60 frames a second
    engine::Handle<engine::UIRect> currentFocus, deferredFocus;
    engine::RoutineHandle moveRoutine;
    bool isLayoutReady = false;
};
