#pragma once

#include "engine/base/Object.h"

/// How the last battle ended for the player.
class IStatTable {
public:
    /// None before the first battle's interface.
    inline static engine::Handle<IStatTable> Instance;

    virtual ~IStatTable() = default;
    /// His place from 1; 99 when his team lost or he fled, 100 after a failure, 101 when he was thrown out.
    virtual int MyVehicleRank() const = 0;
    virtual bool IsEnoughPlayers() const = 0;  // more than one vehicle
};
