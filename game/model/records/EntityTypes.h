#pragma once

#include "engine/base/Enum.h"

/// The kinds of rewards and of discounted goods, named as the server names them.
ENGINE_ENUM(EntityTypes, money = 0, consumable = 1, cam = 2, decal = 3, vip = 4, consumableKit = 5)
