#pragma once

#include <optional>

#include "game/model/records/BotNames.h"

/// Takes the name at the front and moves it to the back. With `uniqueForBattle` it passes over the names that a vehicle
/// in the battle has; none when that leaves no name.
std::optional<BotName> GetName(BotNames& names, bool uniqueForBattle);
/// "Bot 1", "Bot 2", ...: for the battle tutorial, and for a battle whose start brought no names.
BotNames GetDummyNames(bool isBattleTutorial);
