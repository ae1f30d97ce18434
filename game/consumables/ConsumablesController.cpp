/*
 * Holds the chosen map and the battle's extra bindings until EnterBattle passes both on to the
 * hangar.
 */
#include "game/consumables/ConsumablesController.h"

#include "game/hangar/HangarController.h"

void ConsumablesController::SetMapParams(MapId mapId, ISceneLauncher::ExtraBindings extraBindings) {
    map = mapId;
    battleBindings = std::move(extraBindings);
    // Raised last, so that subscribers find both values already stored.
    MapParamsLoaded();
}

void ConsumablesController::EnterBattle() {
    HangarController::Instance->EnterBattle(map, battleBindings);
}
