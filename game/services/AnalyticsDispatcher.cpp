/*
 * Registers the component with the engine and declares no members for it.
 */
#include "game/services/AnalyticsDispatcher.h"

ENGINE_MEMBERS(AnalyticsDispatcher, engine::Component) {}
