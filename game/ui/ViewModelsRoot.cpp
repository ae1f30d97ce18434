/*
 * Offers opening a window and going back as named operations, and passes both on to the frame
 * service.
 */
#include "game/ui/ViewModelsRoot.h"

#include "game/ui/UIFrame.h"

ENGINE_MEMBERS(ViewModelsRoot, engine::Component) {
    members.Service(&ViewModelsRoot::uiFrame);
    members.Operation("OpenWindow", &ViewModelsRoot::OpenWindow);
    members.Operation("GoToPreviousWindow", &ViewModelsRoot::GoToPreviousWindow);
}

void ViewModelsRoot::OpenWindow(std::shared_ptr<engine::Template> window) {
    uiFrame->OpenWindow(window, false);
}
// Going back is closing the current window.
void ViewModelsRoot::GoToPreviousWindow() {
    uiFrame->CloseCurrentWindow();
}
