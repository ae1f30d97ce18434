/*
 * Registers UIFrame with the engine as a component without listed members.
 */
#include "game/ui/UIFrame.h"

ENGINE_MEMBERS(UIFrame, engine::Component) {}
