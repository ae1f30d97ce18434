#pragma once

#include "game/ui/windows/UIFrame.h"

class IHangarController;

/// A panel of the hangar that needs no code of its own: content binds its buttons to the operations below.
class GenericPanelController : public PanelController {
    ENGINE_CLASS(GenericPanelController)
public:
    void OpenWindow(UIFrame::Screen window);
    /// The same as the back key.
    void BackButtonClick();

private:
    IHangarController* hangarController = nullptr;
    UIFrame* uiFrame = nullptr;
};
