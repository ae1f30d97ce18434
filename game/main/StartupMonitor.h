#pragma once

#include <optional>
#include <string>

#include "engine/system/Device.h"

class Application;

/// Follows an unattended startup until the hangar shows the player's vehicle, or on into a battle. For a new player it
/// accepts the licence agreement and skips the battle tutorial.
class StartupMonitor {
public:
    /// Battle is for a player of level 1, who has no map to choose.
    enum class Goal { Hangar, Battle };

    StartupMonitor(Application& game, Goal goal) : game(game), goal(goal) {}

    /// Call it after each frame. Throws an Error that names the step at which startup failed, with the message on screen.
    bool HasReachedGoal();

private:
    /// Empty at the goal.
    std::optional<std::string> PendingStep();

    Application& game;
    const Goal goal;
    const double begin = engine::SecondsSinceStart();
    bool hasAccepted = false, isEnteringBattle = false;
};
