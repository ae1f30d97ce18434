// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/services/Factory.h"

class VehicleController;

class BotAI {
public:
    explicit BotAI(VehicleController& vehicle) : vehicle(vehicle) {}
    virtual ~BotAI() = default;

    VehicleController& vehicle;
};

/// Drives a tank that nobody plays.
class TankBotAI : public BotAI {
public:
    using Factory = engine::Factory<TankBotAI, VehicleController&>;
    using BotAI::BotAI;
};
