// The services of the social networks. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- For the whole run
void BindSocialSettings(engine::Container& container);
