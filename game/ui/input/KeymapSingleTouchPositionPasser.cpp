#include "game/ui/input/KeymapSingleTouchPositionPasser.h"

#include "game/ui/input/InputWrapper.h"

ENGINE_MEMBERS(KeymapSingleTouchPositionPasser, engine::Component) {}

void KeymapSingleTouchPositionPasser::OnPointerDown(engine::PointerEvent& event) {
    InputWrapper::SetTouchPosition(event.position);
}
