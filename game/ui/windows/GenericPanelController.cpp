/*
 * Forwards two operations that content can bind to: one opens a window through the frame, the
 * other passes a back click to the hangar controller. Both services are used without a null check,
 * so they must be set before either call.
 */
#include "game/ui/windows/GenericPanelController.h"

#include "engine/content/Template.h"
#include "game/ports/IHangarController.h"

ENGINE_MEMBERS(GenericPanelController, PanelController) {
    members.Service(&GenericPanelController::hangarController);
    members.Service(&GenericPanelController::uiFrame);
    members.Operation("OpenWindow", &GenericPanelController::OpenWindow);
    members.Operation("BackButtonClick", &GenericPanelController::BackButtonClick);
}

void GenericPanelController::OpenWindow(UIFrame::Screen window) {
    uiFrame->OpenWindow(window, false);
}
void GenericPanelController::BackButtonClick() {
    hangarController->OnBackButtonClick();
}
