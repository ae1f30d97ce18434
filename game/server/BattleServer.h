#pragma once

#include "engine/scene/Component.h"

/// Tells the game server what happens in battles.
class BattleServer : public engine::Component {
    ENGINE_CLASS(BattleServer)
public:
    /// The answer to the end of the last battle is still on its way.
    bool IsWaitingForBattleEnd() const { return false; }
};
