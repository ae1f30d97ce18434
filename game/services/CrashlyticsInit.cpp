/*
 * Registers the component with the engine and declares no members for it.
 */
#include "game/services/CrashlyticsInit.h"

ENGINE_MEMBERS(CrashlyticsInit, engine::Component) {}
