// The player's stock of consumables, for the features that give or use them.
#pragma once

#include "servers/game/Requests.h"

/// Adds so many units; for a super weapon, so many hours of rental. Refuses the request for an unknown id.
void GrantConsumable(Call& call, std::int64_t consumableId, double amount);

/// Takes one from the stock, and says whether there was one. Super weapons are not used up.
bool UseConsumable(const Catalogue& catalogue, Player& player, std::int64_t consumableId);
