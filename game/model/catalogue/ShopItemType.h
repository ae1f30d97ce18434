#pragma once

#include "engine/base/Enum.h"

/// The kinds of catalogue items, as flags so that shops can ask for several.
ENGINE_ENUM(ShopItemType, None = 0, Vehicle = 1, Module = 2, Pattern = 4, Decal = 8, ConsumableKit = 16)
