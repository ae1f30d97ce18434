// The services of the hangar. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- In the hangar
void BindHangar(engine::Container& container);
