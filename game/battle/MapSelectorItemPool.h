// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/services/Pool.h"

/// The entries of the map selection, used again and again.
class MapSelectorItemPool {
public:
    explicit MapSelectorItemPool(const engine::PoolSettings& settings) : settings(settings) {}

    const engine::PoolSettings settings;
};
