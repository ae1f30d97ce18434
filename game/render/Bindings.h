// What rendering and effects set up. The installers in game/start call these in the order in which services start.
#pragma once

// --- In a battle
/// Keeps debris and the map's invisible border from touching what they must not.
void SetUpSceneryLayers();
