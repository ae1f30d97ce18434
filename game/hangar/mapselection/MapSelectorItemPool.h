/*
 * Gives the entries' template pool its own type, which entries request as a service.
 */
#pragma once

#include "game/hangar/mapselection/MapSelectorItem.h"

class MapSelectorItemPool : public MultiTemplatePool<MapSelectorItem> {
public:
    MapSelectorItemPool(const engine::PoolSettings& settings, engine::Container& scope)
        : MultiTemplatePool(settings, scope) {}
};
