#pragma once

#include <cstdint>

class Call;

namespace playtest {

/// Adds players to the game server who live in that player's country and are his friends. Each has fought a battle, and
/// has written to him and in the country's chat.
void AddCrowd(Call& call, std::int64_t playerId, int count);

}  // namespace playtest
