/*
 * Names the quality levels by number, 0 to 4; Length is their count, not a level.
 */
#pragma once

#include "engine/base/Enum.h"

ENGINE_ENUM(GraphicsLevel, LowQuality = 0, MediumQuality = 1, NormalQuality = 2, HighQuality = 3,
            UltraQuality = 4, Length = 5)
