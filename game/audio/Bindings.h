// The services of audio. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- For the whole run
void BindAudio(engine::Container& container);

// --- In a battle
void BindBattleSounds(engine::Container& container);
