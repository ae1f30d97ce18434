/*
 * Registers RandomMapSelectorItem with the engine; its member list is empty.
 */
#include "game/battle/RandomMapSelectorItem.h"

ENGINE_MEMBERS(RandomMapSelectorItem, engine::Component) {}
