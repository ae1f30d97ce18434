/*
 * Registers the component with the engine and declares no members for it.
 */
#include "game/services/AppsFlyerDispatcher.h"

ENGINE_MEMBERS(AppsFlyerDispatcher, engine::Component) {}
