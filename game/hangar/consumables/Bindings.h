// The services of the consumables. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- For the whole run
void BindConsumableModels(engine::Container& container);
void BindConsumableControllers(engine::Container& container);
void BindInventoryViewModel(engine::Container& container);

// --- In the hangar
void BindConsumableShopViewModels(engine::Container& container);
