#pragma once

#include "engine/interface/Pointer.h"

class UIFrame;

/// The part of a screen through which the player holds the scene: a drag turns the hangar's camera, the wheel moves it.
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
