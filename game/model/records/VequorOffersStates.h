#pragma once

#include "engine/base/Enum.h"

/// What the player did with an offer of another title.
ENGINE_ENUM(VequorOffersStates, Clicked = 0, Installed = 1)
