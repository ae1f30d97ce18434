/*
 * Drives a window by its configured lists and events. Setting the properties shows the listed
 * panels and fires the open events; hiding the window hides its other list and fires the close
 * events. The operations forward to the frame or the hangar controller. The removal event has two
 * sources, the end of the out transition and the destruction, so listeners must accept it more
 * than once from one window.
 */
#include "game/ui/windows/GenericWindowController.h"

#include "engine/content/Template.h"
#include "game/ports/IHangarController.h"

ENGINE_MEMBERS(GenericWindowController, WindowController) {
    members.Field("showPanelsOnOpen", &GenericWindowController::showPanelsOnOpen);
    members.Field("hidePanelsOnClose", &GenericWindowController::hidePanelsOnClose);
    members.Event("onOpenEvents", &GenericWindowController::OnOpenEvents);
    members.Event("onCloseEvents", &GenericWindowController::OnCloseEvents);
    members.Event("onBackEvents", &GenericWindowController::onBackEvents);
    members.Service(&GenericWindowController::uiFrame);
    members.OptionalService(&GenericWindowController::hangarController);
    members.Operation("OpenWindow", &GenericWindowController::OpenWindow);
    members.Operation("ForceOpenWindow", &GenericWindowController::ForceOpenWindow);
    members.Operation("ForceCloseWindow", &GenericWindowController::ForceCloseWindow);
    members.Operation("GoToPreviousWindow", &GenericWindowController::GoToPreviousWindow);
    members.Operation("GoToDefaultScreen", &GenericWindowController::GoToDefaultScreen);
    members.Operation("HideAllPanels", &GenericWindowController::HideAllPanels);
    members.Operation("HidePanel", &GenericWindowController::HidePanel);
    members.Operation("QuitGame", &GenericWindowController::QuitGame);
}

void GenericWindowController::OnCreate() {
    WindowController::OnCreate();
    OutTransitionFinished.Add(this, &GenericWindowController::HideAnimationFinished);
}
// Raises the event whatever the history says, so a window destroyed without an out transition is
// reported too.
void GenericWindowController::OnDestroy() {
    WindowController::OnDestroy();
    OnClosedAndRemovedFromHistory();
}

void GenericWindowController::OnPropertiesSet() {
    for (const UIFrame::Screen& panel : showPanelsOnOpen) {
        // A panel that is already open isn't shown again. The open events come after the loop, so
        // their actions run when the panels have been requested.
        if (!uiFrame->IsPanelOpen(UIFrame::IdOf(panel))) uiFrame->ShowPanel(panel);
    }
    OnOpenEvents();
}
// Hides the listed panels whoever opened them, even those that were open before this window.
void GenericWindowController::WhileHiding() {
    for (const UIFrame::Screen& panel : hidePanelsOnClose)
        HidePanel(panel);
    OnCloseEvents();
}
// Without configured back events it returns false and leaves the step to the caller; true means
// that the bound actions have dealt with it.
bool GenericWindowController::HandleBack() {
    if (onBackEvents.IsEmpty()) return false;
    onBackEvents();
    return true;
}
// A window still in the history may come back, so it isn't reported yet.
void GenericWindowController::HideAnimationFinished(UIScreenController&) {
    if (!IsInHistory()) OnClosedAndRemovedFromHistory();
}

void GenericWindowController::OpenWindow(UIFrame::Screen window) {
    uiFrame->OpenWindow(window, false);
}
void GenericWindowController::ForceOpenWindow(UIFrame::Screen window) {
    uiFrame->ForceOpenWindow(window);
}
void GenericWindowController::ForceCloseWindow(UIFrame::Screen window) {
    uiFrame->ForceCloseWindow(window);
}
void GenericWindowController::GoToPreviousWindow() {
    uiFrame->CloseCurrentWindow();
}
void GenericWindowController::GoToDefaultScreen() {
    uiFrame->CloseAllWindows();
}
void GenericWindowController::HideAllPanels(bool animate) {
    uiFrame->HideAllPanels(animate);
}
void GenericWindowController::HidePanel(UIFrame::Screen panel) {
    uiFrame->HidePanel(UIFrame::IdOf(panel));
}
// The hangar controller is an optional service, and without it the call does nothing. Yes is
// passed as if the player had already confirmed.
void GenericWindowController::QuitGame(bool showAds) {
    if (!hangarController) return;
    if (showAds)
        hangarController->ShowAdsAndQuitGame();
    else
        hangarController->QuitGame(IMessageBox::Answer::Yes);
}
