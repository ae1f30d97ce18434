// The services of the bots. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- In a battle
void BindBots(engine::Container& container);
