/*
 * Registers the component with the engine, with no members to bind.
 */
#include "game/economy/VIPManager.h"

ENGINE_MEMBERS(VIPManager, engine::Component) {}
