// What other features need of battles. To act on a battle's end, use Feature::onBattleEnd.
#pragma once

#include <cstdint>

class Call;

/// Pays for the player's battles whose end was never reported, and returns the fuel for those that he never got into. Leaves
/// out those that began at that revision or later.
void SettleBattles(Call& call, std::int64_t before);
