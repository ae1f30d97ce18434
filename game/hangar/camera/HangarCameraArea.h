#pragma once

#include "engine/interface/Pointer.h"

class UIFrame;

/// The part of a screen that passes pointer input to the hangar's camera: a drag orbits, the wheel zooms.
class HangarCameraArea : public engine::Component,
                         public engine::PointerDownHandler,
                         public engine::PointerUpHandler,
                         public engine::ScrollHandler {
    ENGINE_CLASS(HangarCameraArea)
public:
    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnScroll(engine::PointerEvent& event) override;

private:
    UIFrame* uiFrame = nullptr;
};
