/*
 * Runs the life cycle of a screen: Show applies properties, activates the object and plays the in
 * transition; Hide plays the out transition, then deactivates the object and may destroy it. Both
 * go through RunTransition, whose counter makes sure that only the latest transition reaches its
 * end method. The layers follow along through the events raised there.
 */
#include "game/ui/windows/UIScreenController.h"

ENGINE_MEMBERS(WindowProperties) {
    members.Field("hideOnForegroundLost", &WindowProperties::hideOnForegroundLost);
    members.Field("windowQueuePriority", &WindowProperties::windowQueuePriority);
    members.Field("isPopup", &WindowProperties::isPopup);
    members.Field("writeToHistory", &WindowProperties::writeToHistory);
    members.Field("allowCamOrbiting", &WindowProperties::allowCamOrbiting);
    members.Field("disableBackButton", &WindowProperties::disableBackButton);
}

ENGINE_MEMBERS(PanelProperties) {
    members.Field("priority", &PanelProperties::priority);
}

ENGINE_MEMBERS(UIScreenController, engine::Component) {
    members.Field("animIn", &UIScreenController::animIn);
    members.Field("animOut", &UIScreenController::animOut);
    members.Field("destroy", &UIScreenController::destroy);
}

ENGINE_MEMBERS(WindowController, UIScreenController) {
    members.Field("properties", &WindowController::properties);
    members.Operation("UI_Close", &WindowController::UI_Close);
}

ENGINE_MEMBERS(PanelController, UIScreenController) {
    members.Field("properties", &PanelController::properties);
}

void UIScreenController::Show() {
    HierarchyFixOnShow();
    Guard("OnPropertiesSet", [&] { OnPropertiesSet(); });
    // Clears what a fade-out left behind, including its pending callback. For transitions that do
    // not override Reset, the counter in RunTransition discards the late callback.
    if (animOut) animOut->Reset();
    isLeaving = false;
    GetObject().SetActive(true);
    RunTransition(animIn.Get(), &UIScreenController::OnTransitionInFinished);
}

void UIScreenController::Hide(bool animate) {
    if (animIn) animIn->Reset();
    isLeaving = true;
    RunTransition(animate ? animOut.Get() : nullptr, &UIScreenController::OnTransitionOutFinished);
    // Without an animation the out transition has already ended here, so WhileHiding may find the
    // object inactive.
    Guard("WhileHiding", [&] { WhileHiding(); });
}

void UIScreenController::RunTransition(TransitionComponent* animation, void (UIScreenController::*end)()) {
    // Counted before Animate, which may run the interrupted fade's callback at once. If Show got 1
    // and Hide then gets 2, the callback holding 1 no longer matches and is ignored.
    const int transition = ++transitionCount;
    if (!animation) return (this->*end)();
    animation->Animate(GetObject(), [this, transition, end] {
        if (transition == transitionCount) (this->*end)();  // else it was interrupted
    });
}

void UIScreenController::OnTransitionInFinished() {
    isVisible = true;
    InTransitionFinished(*this);
}

void UIScreenController::OnTransitionOutFinished() {
    isVisible = false;
    GetObject().SetActive(false);
    OutTransitionFinished(*this);
    // Tested after OutTransitionFinished, so a listener can still change the history flag.
    if (!destroy || isInHistory) return;
    // Raised now, so that reopening the screen in this frame creates a new instance.
    ScreenDestroyed(*this);
    // Otherwise OnDestroy would raise the event a second time for the same listeners.
    ScreenDestroyed.Clear();
    GetObject().Destroy();
}

void UIScreenController::OnDestroy() {
    ScreenDestroyed(*this);
    InTransitionFinished.Clear();
    OutTransitionFinished.Clear();
    CloseRequest.Clear();
    ScreenDestroyed.Clear();
    RemoveListeners();
}

WindowProperties WindowController::GetScreenProperties() const {
    WindowProperties copy = properties;
    // SetProperties stores this flag with the rest, so it may still be set from an earlier Show.
    copy.suppressTemplateProperties = false;
    return copy;
}

void WindowController::Show(const WindowProperties* given) {
    if (given) SetProperties(*given);
    UIScreenController::Show();
}

// Takes over the given values, except two that stay with the window unless suppressed. A popup
// shown with default properties remains a popup, but takes writeToHistory from them.
void WindowController::SetProperties(const WindowProperties& given) {
    const WindowProperties before = properties;
    properties = given;
    if (given.suppressTemplateProperties) return;
    properties.hideOnForegroundLost = before.hideOnForegroundLost;
    properties.isPopup = before.isPopup;
}

void PanelController::Show(const PanelProperties* given) {
    if (given) SetProperties(*given);
    UIScreenController::Show();
}
