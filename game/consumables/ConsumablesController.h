// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/consumables/IConsumablesController.h"

class ConsumablesController : public IConsumablesController {
public:
    void SetMapParams(MapId mapId, ISceneLauncher::ExtraBindings extraBindings) override;
    void EnterBattle() override;

private:
    MapId map = MapId::random_map;
    ISceneLauncher::ExtraBindings battleBindings;
};
