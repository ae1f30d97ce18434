// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/battle/IMatchMaker.h"

/// Takes the room of the player's platoon.
class PlatoonMatchMaker : public IMatchMaker {};
