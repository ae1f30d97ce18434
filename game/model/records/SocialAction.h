#pragma once

#include "engine/base/Enum.h"

/// Social actions that are rewarded once. The names are sent to the server.
ENGINE_ENUM(SocialAction, bookmarked = 0, joined = 1, shared = 2, invited = 3, activated = 4)
