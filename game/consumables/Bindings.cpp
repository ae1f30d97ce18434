/*
 * Binds the factory of battle consumables into the container it is handed.
 */
#include "game/consumables/Bindings.h"

#include "engine/services/Container.h"
#include "game/consumables/BattleConsumable.h"

void BindBattleConsumables(engine::Container& c) {
    c.Bind<BattleConsumable::Factory>();
}
