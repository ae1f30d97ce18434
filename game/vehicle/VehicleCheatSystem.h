// Developers' keyboard commands for one vehicle. No installer binds them, so players can't reach them; to use them,
// add a line to VehicleBattleInstaller:
//
//     c.Bind<VehicleController::VehiclePlayerCheatSystem>().AtStart();
#pragma once

#include "engine/scene/Timer.h"
#include "engine/services/Lifecycle.h"
#include "game/vehicle/VehicleController.h"

class VehicleController::VehicleCheatSystem : public engine::Tickable {
public:
    void Tick() final { CheatInput(); }

protected:
    explicit VehicleCheatSystem(VehicleController& vehicle) : vehicle(vehicle) {}
    virtual void CheatInput() = 0;

    VehicleController& vehicle;
};

/// M explodes the bot, comma has it use a consumable, period has it fire, H freezes and unfreezes all bots.
class VehicleController::VehicleBotCheatSystem : public VehicleCheatSystem,
                                                 public engine::Initializable,
                                                 public engine::LateTickable {
public:
    explicit VehicleBotCheatSystem(VehicleController& vehicle) : VehicleCheatSystem(vehicle) {}
    ~VehicleBotCheatSystem() override { initialFreeze.Cancel(); }

    static bool FreezeBots() { return freezeBots; }
    /// Only the first call of a frame counts: every bot sees the same key.
    static void SetFreezeBots(bool freeze);
    void SetBotFreezeState(bool freeze);

    void Initialize() override;
    void LateTick() override { canChangefreezeBots = true; }

private:
    void CheatInput() override;

    inline static bool freezeBots = false, canChangefreezeBots = false;
    engine::Timer initialFreeze;
};

/// R respawns the vehicle. On the keypad 8, 2, 4 and 6 move it, 1 and 3 turn it, and 1 also toggles a slow gun.
class VehicleController::VehiclePlayerCheatSystem : public VehicleCheatSystem {
public:
    explicit VehiclePlayerCheatSystem(VehicleController& vehicle) : VehicleCheatSystem(vehicle) {}

    void ActivateDeactivateSlowpoke();

private:
    void CheatInput() override;
    void MoveOrTurn();

    bool slowpokeActivated = false;
};
