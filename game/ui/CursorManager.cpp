/*
 * Registers CursorManager with the engine as a component without listed members.
 */
#include "game/ui/CursorManager.h"

ENGINE_MEMBERS(CursorManager, engine::Component) {}
