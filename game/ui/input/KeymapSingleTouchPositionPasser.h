#pragma once

#include "engine/interface/Pointer.h"

/// Records where the player last touched its area, and whether he swiped; see InputWrapper::GetTouchPosition.
class KeymapSingleTouchPositionPasser : public engine::Component,
                                        public engine::PointerDownHandler,
                                        public engine::DragHandler {
    ENGINE_CLASS(KeymapSingleTouchPositionPasser)
public:
    void OnPointerDown(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;
};
