// The services of the consumables in a battle.
#pragma once

namespace engine {
class Container;
}

void BindBattleConsumables(engine::Container& container);
