// The services of scene loading. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- For the whole run
void BindSceneLauncher(engine::Container& container);
void BindAdvices(engine::Container& container);
