// The services of the settings. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- For the whole run
void BindSettings(engine::Container& container);
void BindInputSettingsViewModel(engine::Container& container);
