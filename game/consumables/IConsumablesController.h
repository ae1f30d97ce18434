// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Delegate.h"
#include "game/ports/ISceneLauncher.h"

/// Sells consumables, and holds the chosen map while the player picks them for the battle.
class IConsumablesController {
public:
    virtual ~IConsumablesController() = default;
    /// Keeps both for EnterBattle, then raises MapParamsLoaded.
    virtual void SetMapParams(MapId mapId, ISceneLauncher::ExtraBindings extraBindings) = 0;
    virtual void EnterBattle() = 0;

    engine::Event<> MapParamsLoaded;
};
