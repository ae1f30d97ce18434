#pragma once

#include "engine/base/ActionList.h"
#include "game/ui/windows/UIFrame.h"

class IHangarController;

/// A window without code of its own: its template lists the calls made on opening and closing, and binds its buttons to
/// the operations below.
class GenericWindowController : public WindowController {
    ENGINE_CLASS(GenericWindowController)
public:
    void OpenWindow(UIFrame::Screen window);
    void ForceOpenWindow(UIFrame::Screen window);
    void ForceCloseWindow(UIFrame::Screen window);
    void GoToPreviousWindow();
    void GoToDefaultScreen();
    void HideAllPanels(bool animate);
    void HidePanel(UIFrame::Screen panel);
    /// Without confirmation.
    void QuitGame(bool showAds);

    bool HandleBack() override;

    engine::ActionList<> OnOpenEvents, OnCloseEvents;
    /// Called after the out transition when the window is not in the history, and when it is destroyed.
    engine::Event<> OnClosedAndRemovedFromHistory;

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void OnPropertiesSet() override;
    void WhileHiding() override;

private:
    void HideAnimationFinished(UIScreenController&);

    engine::ActionList<> onBackEvents;  // instead of closing
    std::vector<UIFrame::Screen> showPanelsOnOpen, hidePanelsOnClose;
    UIFrame* uiFrame = nullptr;
    IHangarController* hangarController = nullptr;
};
