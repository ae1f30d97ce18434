#pragma once

#include "engine/base/Value.h"

namespace engine {
class Container;
}
class VehicleController;

/// Fills the service scope of one vehicle: its aiming and its turret, and for a player's vehicle the aim assists
/// and the cruise control.
struct VehicleBattleInstaller {
    /// Also gives the vehicle's network view its id and payload. An engine::Error when it has no view.
    void InstallBindings(engine::Container& container) const;

    VehicleController& vehicle;
    bool isBot;
    int playerRealtimeId;  // the id of its network view
    engine::Value data;    // the spawn payload
};
