// The services of the weapons. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- In a battle
void BindShells(engine::Container& container);
