/*
 * Reports the start of each touch to InputWrapper and marks the touch as a swipe once it has moved
 * too far.
 */
#include "game/ui/input/KeymapSingleTouchPositionPasser.h"

#include "game/ui/input/InputWrapper.h"

ENGINE_MEMBERS(KeymapSingleTouchPositionPasser, engine::Component) {}

void KeymapSingleTouchPositionPasser::OnPointerDown(engine::PointerEvent& event) {
    InputWrapper::SetTouchPosition(event.position);
}

void KeymapSingleTouchPositionPasser::OnDrag(engine::PointerEvent& event) {
    // With a finger size of 80, a movement of up to 20 still counts as a tap.
    const float maxTapMovement = engine::Pointer::FingerSize() / 4;
    if (Distance(event.position, event.pressPosition) > maxTapMovement) InputWrapper::SetSwiping();
}
