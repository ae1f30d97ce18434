#pragma once

#include "game/battle/IMatchMaker.h"

/// Takes a room by the player's level, or makes one.
class MatchMaker : public IMatchMaker {};
