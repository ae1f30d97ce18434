#pragma once

#include "engine/base/Enum.h"

/// The region of a game server. The names are part of localization and preference keys.
ENGINE_ENUM(WorldRegion, Debug = -1, Europe = 0, Asia = 1)
