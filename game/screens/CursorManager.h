#pragma once

#include <set>
#include <string>

#include "game/app/Dispatcher.h"
#include "game/ui/windows/UIFrame.h"

/// In battles that are steered with the mouse: hides and locks the cursor so that the mouse aims, and frees it while a
/// window is open, a part of the interface asks for it, or the player holds "Unlock Cursor".
class CursorManager : public engine::Component {
    ENGINE_CLASS(CursorManager)
public:
    bool AnyPageIsOpen() const { return uiFrame->CurrentWindow() != uiFrame->DefaultWindow(); }
    bool NeedCursorForUI() const { return AnyPageIsOpen() || !uiElementsForCursor.empty(); }

    /// Notifies the battle camera and the input layer, only on a change unless forced.
    void ApplyVisibility(bool isVisible, bool forced = false);
    /// Registers or withdraws a named UI element's request for the cursor.
    void VisibilityByPage(bool isVisible, std::string_view uiElementName);

protected:
    void OnCreate() override;
    void OnFrame() override;
    void OnFocus(bool focused) override;
    void OnDestroy() override;

private:
    void Refresh(bool forced = false);
    void OnWindowOpened(const UIWindowOpenedSignal&) { Refresh(); }
    void OnWindowClosed(const UIWindowClosedSignal&) { Refresh(); }
    void OnMainVehicleAppeared(EventId, EventInfo*) { Refresh(true); }
    void OnElementVisibility(EventId id, EventInfo* info);

    UIFrame* uiFrame = nullptr;
    engine::Signals* signalBus = nullptr;
    std::set<std::string, std::less<>> uiElementsForCursor;
    bool cursorIsVisible = false;
    Dispatcher::Subscriptions subscriptions;
};
