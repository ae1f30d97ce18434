#pragma once

#include "game/ui/windows/UIScreenController.h"

/// Makes a template a plain window.
class EmptyWindowController : public WindowController {
    ENGINE_CLASS(EmptyWindowController)
};

/// Makes a template a plain panel.
class EmptyPanelController : public PanelController {
    ENGINE_CLASS(EmptyPanelController)
};
