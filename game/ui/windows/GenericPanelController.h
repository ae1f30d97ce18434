#pragma once

#include "game/ui/windows/UIFrame.h"

class IHangarController;

/// A panel of the hangar that needs no code of its own: content binds its buttons to the operations below.
class GenericPanelController : public PanelController {
    ENGINE_CLASS(GenericPanelController)
public:
    void OpenWindow(UIFrame::Screen window);
    /// As the key for going back does.
    void BackButtonClick();

private:
    IHangarController* hangarController = nullptr;
    UIFrame* uiFrame = nullptr;
};
