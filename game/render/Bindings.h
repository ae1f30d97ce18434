// What rendering and effects set up. The installers in game/start call these in the order in which services start.
#pragma once

namespace engine {
class Container;
}

// --- In a battle
void BindScenery(engine::Container& container);
/// Keeps debris and the map's invisible border from touching what they must not.
void SetUpSceneryLayers();
