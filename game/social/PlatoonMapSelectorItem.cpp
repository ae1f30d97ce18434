/*
 * Registers PlatoonMapSelectorItem as an engine component that binds no members.
 */
#include "game/social/PlatoonMapSelectorItem.h"

ENGINE_MEMBERS(PlatoonMapSelectorItem, engine::Component) {}
