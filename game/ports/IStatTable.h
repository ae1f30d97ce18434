#pragma once

#include "engine/base/Object.h"

/// How the last battle ended for the player.
class IStatTable {
public:
    virtual ~IStatTable() = default;
    /// The player's rank, from 1; 99 after a team defeat or desertion, 100 after an error, 101 after being kicked.
    virtual int MyVehicleRank() const = 0;
    virtual bool IsEnoughPlayers() const = 0;  // more than one vehicle
};
