#pragma once

#include "game/bots/vehicles/BotDriver.h"
#include "game/model/records/BotBehaviourType.h"
#include "game/vehicle/TankControllerVL.h"

class IConsumablesModel;

/// A bot's tank of this game: it fires shells, and answers damage with the consumables of its kind.
class TankBotControllerVL : public TankControllerVL {
    ENGINE_CLASS(TankBotControllerVL)
public:
    void InitializeVehicle() override;

    ::BotAI* BotAI() const override { return driver.AI(); }
    float XAxisControl() const override { return driver.XAxisControl(); }
    float YAxisControl() const override { return driver.YAxisControl(); }
    bool FireButtonPressed() const override { return driver.FireButtonPressed(); }
    float XAxisAcceleration() override { return CalcXAxisAcceleration(); }
    float YAxisAcceleration() override { return CalcYAxisAcceleration(); }
    float ZoomRotationSpeed() const override { return RotationSpeed(); }
    void OnCritHit(VehicleController& attacker) override { driver.OnCritHit(attacker); }

    /// How far the turret of its kind may turn.
    const VQ::Bots::BotBehaviourType::TurretRotation& TurretRotation() const {
        return botBehaviourType.turretRotation;
    }
    /// Uses one that is ready, unless it has tried within its kind's period of use.
    void TryToUseConsumable();

protected:
    void OnFrame() override;
    void OnDestroy() override;
    void ReanimateBot() override;
    void OnSwitchMasterFromMe(EventId id, EventInfo* info) override;
    void OurVehicleTakeDamage(int attackerId) override;

private:
    engine::Routine TryToUseSuperWeapon(int consumableId);

    IConsumablesModel* catalogue = nullptr;
    BotDriver driver{*this};
    VQ::Bots::BotBehaviourType botBehaviourType;
    engine::OrderedMap<int, int> consumablesDic;  // the units that are left, by id
    double consumablesCoolingUntil = 0;           // game time
};
