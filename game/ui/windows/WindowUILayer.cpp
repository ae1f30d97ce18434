/*
 * Keeps one window current and routes every opening through DoShow, whether it comes straight from
 * ShowScreen, from the queue or from the history. HideScreen closes the current window and picks
 * its successor. Callbacks run in the middle of both: currentWindow is already empty when a
 * window's own Hide runs, so code that opens windows from there is either queued or noticed
 * afterwards. Transitions are tracked by object id beside this, blocking input from the first
 * start to the last reported finish.
 */
#include "game/ui/windows/WindowUILayer.h"

ENGINE_MEMBERS(WindowUILayer, engine::Component) {
    members.Field("priorityLayer", &WindowUILayer::priorityLayer);
}

void WindowUILayer::ProcessScreenRegister(const std::string& id, WindowController& screen) {
    UILayer::ProcessScreenRegister(id, screen);
    screen.InTransitionFinished.Add(this, &WindowUILayer::OnTransitionFinished);
    screen.OutTransitionFinished.Add(this, &WindowUILayer::OnTransitionFinished);
    screen.CloseRequest.Add(this, &WindowUILayer::OnCloseRequest);
}

// Mirrors the registration, so each handler added there has to be removed here.
void WindowUILayer::ProcessScreenUnregister(const std::string& id, WindowController& screen) {
    UILayer::ProcessScreenUnregister(id, screen);
    screen.InTransitionFinished.Remove(this, &WindowUILayer::OnTransitionFinished);
    screen.OutTransitionFinished.Remove(this, &WindowUILayer::OnTransitionFinished);
    screen.CloseRequest.Remove(this, &WindowUILayer::OnCloseRequest);
    // A window destroyed during its transition would otherwise block input forever.
    if (currentWindow == &screen) currentWindow = nullptr;
    EndTransition(screen.Id());
}

void WindowUILayer::ReparentScreen(WindowController& screen) {
    // Without a priority layer, popups share this layer's own object with the other windows.
    engine::SceneObject& parent = screen.IsPopup() && priorityLayer ? *priorityLayer : GetObject();
    screen.GetObject().SetParent(&parent, engine::KeepTransform::Local);
}

void WindowUILayer::ShowScreenById(const std::string& id, const Properties& properties) {
    if (WindowController* screen = GetScreenById(id))
        ShowScreen(*screen, properties);
    else
        engine::LogError("[UILayer] Screen ID {0} is not registered!", id);
}

void WindowUILayer::HideScreenById(const std::string& id) {
    if (WindowController* screen = GetScreenById(id)) HideScreen(*screen);
}

void WindowUILayer::ShowScreen(WindowController& screen, const Properties& properties) {
    if (currentWindow == &screen) return;
    // During a replacement currentWindow is empty, so ShouldEnqueue alone would let a nested
    // request open at once, and the outer DoShow would then overwrite it as current.
    if (isReplacingWindow || ShouldEnqueue(screen, properties))
        windowQueue.push_back({screen, properties});
    else
        DoShow({screen, properties});
}

bool WindowUILayer::ShouldEnqueue(const WindowController& screen, const Properties& properties) const {
    // The default window gives way at once while nothing waits. With requests already queued, even
    // it makes an Enqueue window wait, which keeps their order.
    if (!currentWindow || (currentWindow == defaultWindow && windowQueue.empty())) return false;
    // The caller's priority counts only if it suppresses the template's; otherwise the window's
    // own decides, even when properties were passed.
    const bool hasOwnSay = properties && properties->suppressTemplateProperties;
    return (hasOwnSay ? properties->windowQueuePriority : screen.WindowPriority()) == WindowPriority::Enqueue;
}

void WindowUILayer::DoShow(const HistoryEntry& entry) {
    WindowController& screen = *entry.screen;
    if (currentWindow == &screen)
        engine::LogWarning("[WindowUILayer] Window {0} is already open; it will be shown again.",
                           screen.ScreenId());
    else if (currentWindow && currentWindow->HideOnForegroundLost()) {
        // Hide can run code that opens windows; the flag sends those to the queue until this
        // window has taken over. A current window that doesn't hide on losing the foreground stays
        // visible beneath.
        isReplacingWindow = true;
        Hide(*currentWindow);
        isReplacingWindow = false;
    }

    if (!screen.IsPopup() && screen.WriteToHistory()) {
        // Reopening moves a window to the end instead of listing it twice: A, B becomes B, A when
        // A is shown again.
        std::erase_if(windowHistory, [&](const HistoryEntry& known) { return known.screen == &screen; });
        windowHistory.push_back(entry);
        screen.SetIsInHistory(true);
    }
    currentWindow = screen;
    // Registered before Show, so that a transition finishing within that call still finds its id
    // to remove.
    StartTransition(screen);
    screen.Show(entry.properties ? &*entry.properties : nullptr);
}

void WindowUILayer::HideScreen(WindowController& screen) {
    if (currentWindow != &screen) return;
    // The closing window must leave the history first, or it would be picked as its own successor.
    std::erase_if(windowHistory, [&](const HistoryEntry& entry) { return entry.screen == &screen; });
    StartTransition(screen);
    Hide(screen);
    if (currentWindow) return;  // closing it has opened another window

    ForgetUnregistered();
    if (!windowQueue.empty()) {
        ShowNextInQueue();
    } else if (!windowHistory.empty()) {
        // Copied because pop_back destroys the original. DoShow adds the window again if it
        // belongs in the history: with A in it and a popup closing, A is taken out, shown and put
        // back.
        const HistoryEntry last = windowHistory.back();
        windowHistory.pop_back();
        DoShow(last);
    } else if (defaultWindow) {
        DoShow({defaultWindow, {}});
    }
}

void WindowUILayer::Hide(WindowController& screen) {
    const auto leadsBack = [&](const HistoryEntry& entry) { return entry.screen == &screen; };
    // Set before the window hides, so it can already tell whether a queued or earlier entry leads
    // back to it.
    screen.SetIsInHistory(std::any_of(windowHistory.begin(), windowHistory.end(), leadsBack) ||
                          std::any_of(windowQueue.begin(), windowQueue.end(), leadsBack));
    currentWindow = nullptr;
    screen.Hide(true);
}

void WindowUILayer::HideAll() {
    for (const HistoryEntry& entry : windowHistory) {
        if (entry.screen && entry.screen != defaultWindow) entry.screen->SetIsInHistory(false);
    }
    windowHistory.clear();
    // As the sole entry, the default window becomes the successor unless the queue holds one. If
    // it is itself current, HideScreen removes this entry and reopens it through its last branch.
    if (defaultWindow) windowHistory.push_back({defaultWindow, {}});
    if (currentWindow) HideScreen(*currentWindow);
}

void WindowUILayer::EraseFromScreenQueues(const std::string& id) {
    // Destroyed windows are dropped too; testing the handle first keeps ScreenId from being called
    // on them. The history is left alone.
    std::erase_if(windowQueue,
                  [&](const HistoryEntry& entry) { return !entry.screen || entry.screen->ScreenId() == id; });
}

void WindowUILayer::ShowNextInQueue() {
    ForgetUnregistered();
    if (windowQueue.empty()) return;
    const HistoryEntry next = windowQueue.front();
    windowQueue.pop_front();
    DoShow(next);
}

void WindowUILayer::ForgetUnregistered() {
    const auto isUnregistered = [this](const HistoryEntry& entry) {
        // Comparing the objects also drops a window whose id has since been registered for another
        // one.
        return !entry.screen || GetScreenById(entry.screen->ScreenId()) != entry.screen.Get();
    };
    std::erase_if(windowQueue, isUnregistered);
    std::erase_if(windowHistory, isUnregistered);
}

// Ids are stored rather than handles, so an entry can be removed after its window is gone. A
// window is listed once, however often it starts.
void WindowUILayer::StartTransition(WindowController& screen) {
    if (std::find(screensTransitioning.begin(), screensTransitioning.end(), screen.Id()) ==
        screensTransitioning.end())
        screensTransitioning.push_back(screen.Id());
    RequestScreenBlock();
}

void WindowUILayer::EndTransition(engine::ObjectId screen) {
    std::erase(screensTransitioning, screen);
    // With A closing while B opens, the first finish leaves one id and input stays blocked; the
    // second unblocks it.
    if (screensTransitioning.empty()) RequestScreenUnblock();
}
