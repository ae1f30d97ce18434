// Daily quests, for the features whose requests count towards them.
#pragma once

#include <string_view>

class Player;

/// The player has done that once, such as "BuyModule".
void CountQuestAction(Player& player, std::string_view action);
