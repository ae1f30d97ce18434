#pragma once

namespace engine {
class Container;
}

/// Binds the scene's BattleCamera with its settings, its rig and its behaviours. With the mouse camera those are a
/// free orbit and a freely pitched zoom; otherwise the camera follows the turret.
void InstallBattleCamera(engine::Container& container);
