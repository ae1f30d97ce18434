#pragma once

#include "engine/base/Delegate.h"

/// Sells more battle time for gold.
class IProlongBattleController {
public:
    virtual ~IProlongBattleController() = default;
    /// Whether the player can pay the next prolongation.
    virtual bool CanBuyProlong() const = 0;
    /// Buys one. Nothing happens outside of a running battle, or without enough gold.
    virtual void ProlongGame() = 0;

    /// After each purchase.
    engine::Event<> OnProlongGame;
};
