#pragma once

#include <deque>
#include <optional>

#include "game/ui/windows/UILayer.h"

/// Shows one window at a time. When it closes, the next queued window opens, else the previous one, else the default
/// one.
class WindowUILayer : public UILayer<WindowController> {
    ENGINE_CLASS(WindowUILayer)
public:
    using Properties = std::optional<WindowProperties>;  // empty: the window's own

    WindowController* CurrentWindow() const { return currentWindow.Get(); }
    WindowController* DefaultWindow() const { return defaultWindow.Get(); }
    void SetDefaultWindow(WindowController* window) { defaultWindow = window; }
    bool IsScreenTransitionInProgress() const { return !screensTransitioning.empty(); }

    void ShowScreenById(const std::string& id, const Properties& properties = {});
    /// Only the current window can be hidden.
    void HideScreenById(const std::string& id);
    void ShowScreen(WindowController& screen, const Properties& properties = {});
    void HideScreen(WindowController& screen);
    /// Returns to the default window, or to the next queued one.
    void HideAll();
    void ReparentScreen(WindowController& screen);

    void EraseFromScreenQueues(const std::string& id);
    void ShowNextInQueue();

    /// Input is blocked during transitions. Both events may be raised several times in a row.
    engine::Event<> RequestScreenBlock, RequestScreenUnblock;

protected:
    void ProcessScreenRegister(const std::string& id, WindowController& screen) override;
    void ProcessScreenUnregister(const std::string& id, WindowController& screen) override;

private:
    struct HistoryEntry {
        engine::Handle<WindowController> screen;
        Properties properties;
    };

    bool ShouldEnqueue(const WindowController& screen, const Properties& properties) const;
    void DoShow(const HistoryEntry& entry);
    /// Hides the current window, which may open others.
    void Hide(WindowController& screen);
    void StartTransition(WindowController& screen);
    void OnTransitionFinished(UIScreenController& screen) { EndTransition(screen.Id()); }
    void EndTransition(engine::ObjectId screen);
    void OnCloseRequest(UIScreenController& screen) { HideScreen(static_cast<WindowController&>(screen)); }
    /// Drops unregistered and destroyed windows, whose transitions would never be reported as finished.
    void ForgetUnregistered();

    engine::Handle<engine::SceneObject> priorityLayer;  // parent of the popups
    std::deque<HistoryEntry> windowQueue;
    std::vector<HistoryEntry> windowHistory;  // the newest last
    std::vector<engine::ObjectId> screensTransitioning;
    engine::Handle<WindowController> currentWindow, defaultWindow;
    bool isReplacingWindow = false;  // windows opened while one is being replaced are queued
};
