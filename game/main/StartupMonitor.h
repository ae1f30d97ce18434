#pragma once

#include <optional>
#include <string>

#include "engine/system/Device.h"

class Application;

/// Follows an unattended startup until the hangar shows the player's vehicle. For a new player it accepts the licence
/// agreement and skips the battle tutorial.
class StartupMonitor {
public:
    explicit StartupMonitor(Application& game) : game(game) {}

    /// Call it after each frame. Throws an Error that names the step at which startup failed, with the message on screen.
    bool IsHangarOpen();

private:
    /// Empty once the hangar is open.
    std::optional<std::string> PendingStep();

    Application& game;
    const double begin = engine::SecondsSinceStart();
    bool hasAccepted = false;
};
