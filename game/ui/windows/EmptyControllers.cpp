/*
 * Registers two controllers that add no members to their base classes.
 */
#include "game/ui/windows/EmptyControllers.h"

ENGINE_MEMBERS(EmptyWindowController, WindowController) {}
ENGINE_MEMBERS(EmptyPanelController, PanelController) {}
