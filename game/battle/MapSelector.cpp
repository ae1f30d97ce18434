/*
 * Registers MapSelector with the engine; its member list is empty.
 */
#include "game/battle/MapSelector.h"

ENGINE_MEMBERS(MapSelector, engine::Component) {}
