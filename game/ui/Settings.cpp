/*
 * Registers VQ::Settings with the engine as a component without listed members.
 */
#include "game/ui/Settings.h"

ENGINE_MEMBERS(VQ::Settings, engine::Component) {}
