#pragma once

#include "engine/base/Enum.h"

/// Each channel has a preset (see AudioSourcePreset.h) with its source settings and mixer group.
ENGINE_ENUM(AudioChannel, Default = 0, Music = 1, HangarUI = 2, BattleUI = 3, Shot = 4, Hit = 5, Engine = 6,
            Collision = 7, Crash = 8, Ambience = 9, Explosion = 10, Voice = 11)
