// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

namespace engine {
class Container;
}

/// The services of the battle camera; none so far.
void InstallBattleCamera(engine::Container& container);
