#include "game/social/platoons/PlatoonMapSelectorItem.h"

ENGINE_MEMBERS(PlatoonMapSelectorItem, engine::Component) {}
