#pragma once

#include <optional>
#include <string>

#include "engine/system/Device.h"

class Application;

/// Watches the start of the game until the hangar shows the player's vehicle. For a new player it accepts the licence
/// agreement and skips the battle tutorial, as it runs where nobody can press a button.
class HangarRoad {
public:
    explicit HangarRoad(Application& game) : game(game) {}

    /// To be asked after each frame. Throws an Error that says at which step the start has stopped, and what the player reads.
    bool HasArrived();

private:
    /// What the start is doing now; none once the hangar is open.
    std::optional<std::string> Step();

    Application& game;
    const double begin = engine::SecondsSinceStart();
    bool hasAccepted = false;
};
