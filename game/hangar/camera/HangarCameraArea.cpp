/*
 * Passes pointer events on as UIFrame's camera control flag: a press or a wheel step sets it, and
 * a release clears it.
 */
#include "game/hangar/camera/HangarCameraArea.h"

#include "game/ui/windows/UIFrame.h"

ENGINE_MEMBERS(HangarCameraArea, engine::Component) {
    members.Service(&HangarCameraArea::uiFrame);
}

void HangarCameraArea::OnPointerDown(engine::PointerEvent&) {
    uiFrame->SetCamControl(true);
}
void HangarCameraArea::OnPointerUp(engine::PointerEvent&) {
    uiFrame->SetCamControl(false);
}
void HangarCameraArea::OnScroll(engine::PointerEvent&) {
    uiFrame->SetCamControl(true);  // until the camera has read it
}
