// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/battle/IMatchMaker.h"

/// Takes the room from which a friend called.
class HelpCallMatchMaker : public IMatchMaker {};
