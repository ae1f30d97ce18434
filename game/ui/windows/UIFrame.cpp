/*
 * Creates, opens and closes the windows and panels of a scene by delegating to two layers, and
 * announces window changes to the rest of the game. OnCreate finds the layers; OnStart then
 * creates the configured screens and opens the default window, so the settings must be set before
 * it runs. A template handed to an opening method goes through CreateScreen first if its id is not
 * registered yet. When the window layer requests a block, the frame stops accepting the pointer
 * until the layer requests the unblock.
 */
#include "game/ui/windows/UIFrame.h"

#include "engine/content/Template.h"
#include "engine/interface/Canvas.h"
#include "engine/services/Container.h"
#include "game/app/Dispatcher.h"
#include "game/ports/IHangarCamera.h"
#include "game/ui/windows/UISettings.h"

using engine::LogError;

ENGINE_MEMBERS(UIFrame, engine::Component) {
    members.Service(&UIFrame::container);
    members.Service(&UIFrame::signals);
    // Stays null where the service is not bound, so each use checks it.
    members.OptionalService(&UIFrame::hangarCamera);
    members.Field("panelLayer", &UIFrame::panelLayer);
    members.Field("windowLayer", &UIFrame::windowLayer);
}

void UIFrame::SetSettings(UISettings* settings) {
    uiSettings = settings;
}

void UIFrame::OnCreate() {
    // A layer assigned in the template wins; the search among the children is only the fallback.
    if (!panelLayer) panelLayer = GetObject().GetInChildren<PanelUILayer>(true);
    if (!windowLayer) windowLayer = GetObject().GetInChildren<WindowUILayer>(true);
    if (!panelLayer) LogError("[UIFrame] UI Frame lacks Panel Layer!");
    if (!windowLayer) LogError("[UIFrame] UI Frame lacks Window Layer!");
    canvasGroup = GetObject().Get<engine::UIGroup>();
    if (!windowLayer) return;
    windowLayer->RequestScreenBlock.Add(this, &UIFrame::OnRequestScreenBlock);
    windowLayer->RequestScreenUnblock.Add(this, &UIFrame::OnRequestScreenUnblock);
}

void UIFrame::OnStart() {
    if (!uiSettings) {
        LogError("uiSettings is null");
        return;
    }
    for (const Screen& screen : uiSettings->screensToRegister)
        CreateScreen(screen);
    if (!uiSettings->defaultWindowTemplate) return;
    const Screen& window = uiSettings->defaultWindowTemplate.Asset();
    // Opening comes first because it also creates and registers the window, which the lookup by id
    // on the next line relies on. If the creation failed, the lookup gives null.
    OpenWindow(window, false);
    windowLayer->SetDefaultWindow(windowLayer->GetScreenById(IdOf(window)));
}

const std::string& UIFrame::IdOf(const Screen& screen) {
    return screen->Original().Name();
}

// Does not look for an earlier instance: the methods that open a template check the registry
// first, since a layer refuses a second screen under the same id.
UIScreenController* UIFrame::CreateScreen(const Screen& screen) {
    const std::string& id = IdOf(screen);
    if (isDestroyed) {
        LogError("Couldn't create screen {0}, because UIFrame already has been destroyed.", id);
        return nullptr;
    }
    // Checked on the template itself, so that a wrong one is rejected before anything is
    // instantiated.
    if (!screen->Get<UIScreenController>()) {
        LogError("[UISettings] Screen doesn't contain a ScreenController! Skipping {0}", id);
        return nullptr;
    }
    engine::SceneObject& object = container->Create(*screen, &GetObject());
    auto* controller = object.Get<UIScreenController>();
    // The controller's class decides which layer owns the id. The object is created under the
    // frame and then moved below that layer.
    if (auto* window = dynamic_cast<WindowController*>(controller)) {
        windowLayer->RegisterScreen(id, *window);
        windowLayer->ReparentScreen(*window);
    } else if (auto* panel = dynamic_cast<PanelController*>(controller)) {
        panelLayer->RegisterScreen(id, *panel);
        panelLayer->ReparentScreen(*panel);
    }
    // Stays hidden until the controller's Show activates it.
    object.SetActive(false);
    return controller;
}

WindowController* UIFrame::CurrentWindow() const {
    return windowLayer->CurrentWindow();
}
WindowController* UIFrame::DefaultWindow() const {
    return windowLayer->DefaultWindow();
}

void UIFrame::OpenWindow(const Screen& window, bool forceOpen) {
    const std::string& id = IdOf(window);
    // When CreateScreen fails it has already logged the reason, and nothing is opened.
    if (windowLayer->IsScreenRegistered(id) || CreateScreen(window)) OpenWindow(id, forceOpen, false);
}

void UIFrame::EnqueueWindow(Screen window) {
    const std::string& id = IdOf(window);
    // Forced, because a window that is to wait in the queue may be requested while another one is
    // still animating.
    if (windowLayer->IsScreenRegistered(id) || CreateScreen(window)) OpenWindow(id, true, true);
}

void UIFrame::OpenWindow(const std::string& id, const WindowProperties& properties) {
    windowLayer->ShowScreenById(id, properties);
}

void UIFrame::OpenWindow(const std::string& id, bool forceOpen, bool shouldEnqueue) {
    // Force skips the transition check, but not the check for a destroyed frame.
    if (isDestroyed || (!forceOpen && windowLayer->IsScreenTransitionInProgress())) {
        LogError("Can't open window {0} because the others window animation is in progress.", id);
        return;
    }
    WindowUILayer::Properties properties;
    const WindowController* screen = windowLayer->GetScreenById(id);
    if (shouldEnqueue && screen) {
        // Starts from the window's own properties, so that only the priority differs. Suppressing
        // the template's values makes SetProperties take this copy whole. Without shouldEnqueue
        // the properties stay empty.
        properties = screen->GetScreenProperties();
        properties->windowQueuePriority = WindowPriority::Enqueue;
        properties->suppressTemplateProperties = true;
    }
    // Read before the layer is called, as showing the new window can change the current one.
    // Listeners of UIPageChanged are therefore told before the window is shown, those of
    // UIWindowOpenedSignal after.
    const WindowController* before = CurrentWindow();
    NotifyPageChanged(&id, before ? &before->ScreenId() : nullptr);
    windowLayer->ShowScreenById(id, properties);
    signals->Fire(UIWindowOpenedSignal());
    // Looks at the window that is current now, which need not be the one requested.
    if (CurrentWindow() && CurrentWindow()->IsPopup()) panelLayer->HideAll(true);
}

// A null id becomes an empty Value. Opening "A" with no window before it sends "A" and an empty
// value; closing "A" and returning to "B" sends "B" and "A".
void UIFrame::NotifyPageChanged(const std::string* opened, const std::string* before) const {
    const auto asValue = [](const std::string* id) { return id ? engine::Value(*id) : engine::Value(); };
    Dispatcher::Send(EventId::UIPageChanged, PageEvent{asValue(opened), asValue(before)});
}

void UIFrame::CloseWindow(const std::string& id) {
    // Copied because the id may be the screen's own ScreenId(), as in CloseCurrentWindow, and
    // hiding can destroy that screen.
    const std::string closed = id;
    windowLayer->HideScreenById(closed);
    signals->Fire(UIWindowClosedSignal());
    // Asked only after hiding, so it is the window that has come forward, or null if none is left.
    const WindowController* now = CurrentWindow();
    NotifyPageChanged(now ? &now->ScreenId() : nullptr, &closed);
}

void UIFrame::ForceCloseWindow(Screen window) {
    // Erased first, so that closing does not bring a waiting entry of the same window forward.
    windowLayer->EraseFromScreenQueues(IdOf(window));
    CloseWindow(IdOf(window));
}

void UIFrame::CloseCurrentWindow() {
    if (!windowLayer || windowLayer->IsScreenTransitionInProgress() || !CurrentWindow()) return;
    CloseWindow(CurrentWindow()->ScreenId());
}

void UIFrame::GoBack() {
    if (!windowLayer || windowLayer->IsScreenTransitionInProgress() || !CurrentWindow()) return;
    // True from HandleBack means the window dealt with the key itself. Otherwise
    // CloseCurrentWindow repeats the checks, so nothing closes if HandleBack has just started a
    // transition.
    if (!CurrentWindow()->HandleBack()) CloseCurrentWindow();
}

// Goes straight to the layer, so the frame sends neither UIPageChanged nor UIWindowClosedSignal
// here.
void UIFrame::CloseAllWindows() {
    windowLayer->HideAll();
}

void UIFrame::ShowPanel(const std::string& id, const PanelProperties* properties) {
    panelLayer->ShowScreenById(id, properties);
}
void UIFrame::ShowPanel(const Screen& panel) {
    const std::string& id = IdOf(panel);
    if (panelLayer->IsScreenRegistered(id) || CreateScreen(panel)) ShowPanel(id);
}
void UIFrame::HidePanel(const std::string& id) {
    panelLayer->HideScreenById(id);
}
void UIFrame::HideAllPanels(bool animate) {
    panelLayer->HideAll(animate);
}
bool UIFrame::IsPanelOpen(const std::string& id) const {
    return panelLayer->IsPanelVisible(id);
}

// Windows are looked up first, so they win if both layers know the id; ShowScreen uses the same
// order.
const engine::ClassInfo* UIFrame::KindOf(const std::string& id) const {
    if (windowLayer->IsScreenRegistered(id)) return &WindowController::Class();
    return panelLayer->IsScreenRegistered(id) ? &PanelController::Class() : nullptr;
}
void UIFrame::RegisterWindow(const std::string& id, WindowController& window) {
    windowLayer->RegisterScreen(id, window);
}
void UIFrame::UnregisterWindow(const std::string& id, WindowController& window) {
    windowLayer->UnregisterScreen(id, window);
}
void UIFrame::RegisterPanel(const std::string& id, PanelController& panel) {
    panelLayer->RegisterScreen(id, panel);
}
void UIFrame::UnregisterPanel(const std::string& id, PanelController& panel) {
    panelLayer->UnregisterScreen(id, panel);
}
void UIFrame::ShowScreen(const std::string& id) {
    // Not forced: a window is rejected during a window transition, while a panel is passed on
    // regardless.
    if (windowLayer->IsScreenRegistered(id))
        OpenWindow(id, false, false);
    else if (panelLayer->IsScreenRegistered(id))
        ShowPanel(id);
    else
        LogError("Tried to open Screen id {0} but it's not registered as Window or Panel!", id);
}
void UIFrame::HideAll(bool animate) {
    CloseAllWindows();
    HideAllPanels(animate);
}
void UIFrame::SetCamControl(bool active) {
    if (hangarCamera) hangarCamera->AllowCamControl(active);
}

void UIFrame::OnRequestScreenBlock() {
    if (canvasGroup) canvasGroup->SetAcceptsPointer(false);
    // The camera follows the rule of the window that is current at this moment. The unblock below
    // leaves it alone, so it holds until the next block.
    if (hangarCamera && CurrentWindow()) hangarCamera->AllowCamOrbiting(CurrentWindow()->AllowCamOrbiting());
}
void UIFrame::OnRequestScreenUnblock() {
    if (canvasGroup) canvasGroup->SetAcceptsPointer(true);
}
