#pragma once

#include "engine/base/ActionList.h"
#include "game/ui/windows/UIFrame.h"

class IHangarController;

/// A window that needs no code of its own: content says what happens when it opens and closes, and binds its buttons
/// to the operations below.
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
    /// Without a question.
    void QuitGame(bool showAds);

    engine::ActionList<> OnOpenEvents, OnCloseEvents;
    /// Nothing leads back to it: after its way out, and when it is destroyed.
    engine::Event<> OnClosedAndRemovedFromHistory;

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void OnPropertiesSet() override;
    void WhileHiding() override;

private:
    void HideAnimationFinished(UIScreenController&);

    std::vector<UIFrame::Screen> showPanelsOnOpen, hidePanelsOnClose;
    UIFrame* uiFrame = nullptr;
    IHangarController* hangarController = nullptr;  // only in the hangar
};
