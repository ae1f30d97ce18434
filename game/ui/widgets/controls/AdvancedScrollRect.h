#pragma once

#include "engine/interface/ScrollView.h"

/// A scroll view that can scroll smoothly to an item. The item's pivot ends in the middle of the viewport, or as close as the
/// content's bounds allow.
class AdvancedScrollRect : public engine::ScrollView {
    ENGINE_CLASS(AdvancedScrollRect)
public:
    /// Raised when a smooth move has ended.
    engine::Event<> OnItemFocused;

    /// Takes a child of the content. Before the first layout the last request waits.
    void FocusOn(engine::UIRect& item);
    /// The last focused item; null once the player has dragged or a position was set.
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
    /// Moves the content back inside its bounds; true when it was outside along the scrolling axis.
    bool ClampPosition();

    float focusSpeed = 0.1f;  // fraction of the remaining distance per frame, at 60 fps
    engine::Handle<engine::UIRect> currentFocus, deferredFocus;
    engine::RoutineHandle moveRoutine;
    bool isLayoutReady = false;
};
