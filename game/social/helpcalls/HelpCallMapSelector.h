// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/battle/mapselection/PlayerCountMapSelector.h"

/// The entry that follows a friend's call.
class HelpCallMapSelector : public PlayerCountMapSelector {
    ENGINE_CLASS(HelpCallMapSelector)
};
