#pragma once

#include "engine/base/Enum.h"

/// What the catalogue holds. Shops ask for several at once.
ENGINE_ENUM(ShopItemType, None = 0, Vehicle = 1, Module = 2, Pattern = 4, Decal = 8, ConsumableKit = 16)
