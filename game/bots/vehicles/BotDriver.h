#pragma once

#include <memory>

#include "engine/scene/Routine.h"
#include "game/bots/BotBehaviours.h"

class BotAI;
class VehicleController;

/// What all bot vehicles have in common: an AI while this client simulates the vehicle, and none while it shows a copy.
class BotDriver {
public:
    explicit BotDriver(VehicleController& vehicle);
    ~BotDriver();

    /// Starts a new AI and registers it with the bot dispatcher.
    void Start(BotBehaviours kind);
    void Stop();
    /// Null on a copy.
    BotAI* AI() const { return ai.get(); }

    /// Once a frame: runs the AI, or moves the copy.
    void Update();
    void OnCritHit(VehicleController& attacker) const;

    // --- The AI's output; at rest without one
    float XAxisControl() const;
    float YAxisControl() const;
    bool FireButtonPressed() const;

private:
    engine::Routine StartWhenSettingsAreLoaded(BotBehaviours kind);

    VehicleController& vehicle;
    std::unique_ptr<BotAI> ai;
    engine::RoutineHandle starting;
};
