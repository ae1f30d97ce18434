// The windows and panels of a scene. Each is identified by the name of its template and created when it is first shown.
//
//     frame.OpenWindow(shopWindow);      frame.CloseCurrentWindow();      frame.ShowPanel("ChatPanel");
#pragma once

#include "game/app/EventInfo.h"
#include "game/ui/windows/PanelUILayer.h"
#include "game/ui/windows/WindowUILayer.h"

class IHangarCamera;
class UISettings;
namespace engine {
class Container;
class Signals;
class Template;
class UIGroup;
}  // namespace engine

/// A window was opened, or closed.
struct UIWindowOpenedSignal {};
struct UIWindowClosedSignal {};

/// UIPageChanged: the ids of the window that opens and of the one before; either may be none.
struct PageEvent {
    engine::Value opened, before;

    using Payload = EventInfo_U;
    auto Fields() { return std::tie(opened, before); }
};

class UIFrame : public engine::Component {
    ENGINE_CLASS(UIFrame)
public:
    using Screen = std::shared_ptr<engine::Template>;

    void SetSettings(UISettings* settings);
    /// The service container of its scene.
    engine::Container& Services() const { return *container; }

    // --- Windows. UIPageChanged and the two signals above tell of them.
    WindowController* CurrentWindow() const;
    WindowController* DefaultWindow() const;
    /// Rejected during a transition, unless forced.
    void OpenWindow(const Screen& window, bool forceOpen);
    void ForceOpenWindow(Screen window) { OpenWindow(window, true); }
    /// It waits until the windows before it have closed.
    void EnqueueWindow(Screen window);
    /// Shows an already registered window, without notifications.
    void OpenWindow(const std::string& id, const WindowProperties& properties);
    /// Only the current one closes.
    void CloseWindow(const std::string& id);
    /// Also removes it from the queue.
    void ForceCloseWindow(Screen window);
    /// Does nothing during a transition.
    void CloseCurrentWindow();
    /// What the back key does to the current window. Does nothing during a transition.
    void GoBack();
    void CloseAllWindows();

    // --- Panels
    void ShowPanel(const std::string& id, const PanelProperties* properties = nullptr);
    void ShowPanel(const Screen& panel);
    void HidePanel(const std::string& id);
    void HideAllPanels(bool animate);
    /// True from the end of the panel's in transition to the start of its out transition.
    bool IsPanelOpen(const std::string& id) const;

    // --- Both
    /// The screen's class, WindowController or PanelController; null for an unknown id.
    const engine::ClassInfo* KindOf(const std::string& id) const;
    bool IsScreenRegistered(const std::string& id) const { return KindOf(id); }
    /// For screens that are already in the scene; they are not reparented.
    void RegisterWindow(const std::string& id, WindowController& window);
    void UnregisterWindow(const std::string& id, WindowController& window);
    void RegisterPanel(const std::string& id, PanelController& panel);
    void UnregisterPanel(const std::string& id, PanelController& panel);
    void ShowScreen(const std::string& id);
    void HideAll(bool animate);
    void SetCamControl(bool active);

    /// Null, with a logged error, when the template is no screen.
    UIScreenController* CreateScreen(const Screen& screen);
    static const std::string& IdOf(const Screen& screen);

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override { isDestroyed = true; }

private:
    void OpenWindow(const std::string& id, bool forceOpen, bool shouldEnqueue);
    void NotifyPageChanged(const std::string* opened, const std::string* before) const;
    void OnRequestScreenBlock();
    void OnRequestScreenUnblock();

    engine::Handle<UISettings> uiSettings;
    engine::Handle<PanelUILayer> panelLayer;
    engine::Handle<WindowUILayer> windowLayer;
    engine::Handle<engine::UIGroup> canvasGroup;
    engine::Container* container = nullptr;
    engine::Signals* signals = nullptr;
    IHangarCamera* hangarCamera = nullptr;  // only in the hangar
    bool isDestroyed = false;
};
