/*
 * Registers PlatoonCreationMapSelectorItem as an engine component that binds no members.
 */
#include "game/social/PlatoonCreationMapSelectorItem.h"

ENGINE_MEMBERS(PlatoonCreationMapSelectorItem, engine::Component) {}
