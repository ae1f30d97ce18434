#pragma once

#include "engine/base/Enum.h"

/// What a player is rewarded for once; the server knows them by these names.
ENGINE_ENUM(SocialAction, bookmarked = 0, joined = 1, shared = 2, invited = 3, activated = 4)
