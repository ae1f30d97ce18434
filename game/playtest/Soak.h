// The soak test: one game is played for a long time, at times against a hostile player, while its server programs are killed and
// restarted.
#pragma once

#include "game/playtest/Playtest.h"

namespace playtest {

struct SoakOptions {
    int battles = 50;        // by autopilot; maps, modes and tanks take turns
    int battleSeconds = 90;  // the duration of each battle
    int minutes = 60;        // of random input afterwards, in the hangar and in battles
    int framesPerDraw = 90;  // the software renderer is too slow for every frame; 0 draws nothing
};

/// Prints a line after each battle and each two minutes, and the totals. Raises an engine::Error when the game logs an
/// exception, its interface stays blocked, the main menu can't be reached, the client's money differs from the server's,
/// or the heap grows. A frame that never ends aborts the process.
void Soak(Playtest& test, const SoakOptions& options);

}  // namespace playtest
