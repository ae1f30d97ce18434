#include "game/social/platoons/PlatoonCreationMapSelectorItem.h"

ENGINE_MEMBERS(PlatoonCreationMapSelectorItem, engine::Component) {}
