/*
 * Registers a component that has no fields to load.
 */
#include "game/ui/input/CursorManager.h"

ENGINE_MEMBERS(CursorManager, engine::Component) {}
