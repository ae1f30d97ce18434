// The services of the HUD. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- In a battle
void BindIndicators(engine::Container& container);
void BindHudModels(engine::Container& container);
