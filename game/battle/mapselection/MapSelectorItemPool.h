/*
 * Fixes the item type of the template pool and passes its arguments on.
 */
#pragma once

#include "game/battle/mapselection/MapSelectorItem.h"

class MapSelectorItemPool : public MultiTemplatePool<MapSelectorItem> {
public:
    MapSelectorItemPool(const engine::PoolSettings& settings, engine::Container& scope)
        : MultiTemplatePool(settings, scope) {}
};
