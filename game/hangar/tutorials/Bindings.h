// The services of the tutorials. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- For the whole run
void BindTutorialsModel(engine::Container& container);
void BindTutorialsViewModel(engine::Container& container);
