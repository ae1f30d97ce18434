#pragma once

#include "engine/base/Enum.h"

/// What a pick-up gives. The server knows them by these names.
ENGINE_ENUM(BonusType, None = 0, Silver = 2, Gold = 3, Experience = 4, Fuel = 5, Reload = 6, Boost = 7,
            Attack = 8, Landmine = 9, Health = 10, MissileShell = 100, ShellEffect = 101, Consumable = 200)
