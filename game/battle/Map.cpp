/*
 * Registers Map with the engine; its member list is empty.
 */
#include "game/battle/Map.h"

ENGINE_MEMBERS(Map, engine::Component) {}
