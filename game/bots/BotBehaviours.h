#pragma once

#include "engine/base/Enum.h"

/// The kinds of bots; the numbers cross the network.
ENGINE_ENUM(BotBehaviours, Target = 0, Fighter = 1, Agressor = 2, Tutorial = 3)
