#pragma once

#include "engine/interface/Pointer.h"

/// Records where the player last touched its area; see InputWrapper::GetTouchPosition.
class KeymapSingleTouchPositionPasser : public engine::Component, public engine::PointerDownHandler {
    ENGINE_CLASS(KeymapSingleTouchPositionPasser)
public:
    void OnPointerDown(engine::PointerEvent& event) override;
};
