/*
 * Finds a player by a linear search that doesn't depend on the order of the list, and formats a
 * room's state as one line of text.
 */
#include "engine/rooms/Room.h"

#include <algorithm>

#include "engine/base/Format.h"

namespace engine {

RoomPlayerRef Room::Player(int number) const {
    const auto player = std::ranges::find(players, number, [](const auto& known) { return known->number; });
    return player == players.end() ? nullptr : *player;
}

std::string Room::Summary() const {
    return Format("Room {0}: {1}/{2} players, {3}, {4}, master {5}", name, players.size(), maxPlayers,
                  IsVisible() ? "visible" : "hidden", IsOpen() ? "open" : "closed", master);
}

}  // namespace engine
