#pragma once

#include "engine/base/Enum.h"

/// The player's response to an offer for another title.
ENGINE_ENUM(VequorOffersStates, Clicked = 0, Installed = 1)
