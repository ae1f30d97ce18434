/*
 * Registers the component with the engine and declares no members for it.
 */
#include "game/services/VequorAppsFlyerImpl.h"

ENGINE_MEMBERS(VequorAppsFlyerImpl, engine::Component) {}
