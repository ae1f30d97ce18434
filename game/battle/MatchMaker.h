// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/battle/IMatchMaker.h"

/// Takes a room by the player's level, or makes one.
class MatchMaker : public IMatchMaker {};
