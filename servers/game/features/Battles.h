// What other features need of battles. To act on a battle's end, use Feature::onBattleEnd.
#pragma once

#include <cstdint>

class Call;

/// Pays for the player's battles whose end was never reported: those that began before that time, except that one.
void SettleBattles(Call& call, double before, std::int64_t except = 0);
