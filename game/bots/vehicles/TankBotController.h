/*
 * Declares a bot's tank that takes its movement and fire input from a BotDriver, so the inherited
 * tank code can ask for controls as usual and gets zeros while no AI exists.
 */
#pragma once

#include "game/bots/vehicles/BotDriver.h"
#include "game/vehicle/TankController.h"

/// A bot's tank with a hit-scan gun. It has no consumables, and its turret does not turn.
class TankBotController : public TankController {
    ENGINE_CLASS(TankBotController)
public:
    ::BotAI* BotAI() const override { return driver.AI(); }
    float XAxisControl() const override { return driver.XAxisControl(); }
    float YAxisControl() const override { return driver.YAxisControl(); }
    bool FireButtonPressed() const override { return driver.FireButtonPressed(); }
    float ZoomRotationSpeed() const override { return RotationSpeed(); }
    void OnCritHit(VehicleController& attacker) override { driver.OnCritHit(attacker); }
    bool PrimaryFire() override;

protected:
    void OnFrame() override;
    void OnDestroy() override;
    void ReanimateBot() override;
    void OnSwitchMasterFromMe(EventId id, EventInfo* info) override;

private:
    // The tank is still under construction here, which is fine because BotDriver's constructor
    // merely stores the reference.
    BotDriver driver{*this};
};
