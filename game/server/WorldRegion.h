#pragma once

#include "engine/base/Enum.h"

/// Where a game server stands. The names are part of texts and of preference keys.
ENGINE_ENUM(WorldRegion, Debug = -1, Europe = 0, Asia = 1)
