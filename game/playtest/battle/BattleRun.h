#pragma once

#include <string>

#include "game/playtest/Playtest.h"

namespace playtest {

struct BattleOptions {
    std::string map = "scnb_vl2_1";
    bool team = false;
    int vehicle = 1;    // the players' tank, by its id in the catalogue
    int clients = 1;    // real players; bots fill the room
    int delay = 0;      // milliseconds to the room server and back
    int loss = 0;       // percent of the datagrams
    int jitter = 0;     // milliseconds that a datagram may take longer
    int seconds = 300;  // the battle's duration
};

/// Takes new players from the hangar through a whole battle and back, with autopilots that hit with half of their shots.
/// Returns the line of what was measured. Raises an engine::Error where they get no further, or where the result window,
/// the hangar and the server's database disagree about the pay.
std::string PlayBattle(Playtest& test, const BattleOptions& options);

}  // namespace playtest
