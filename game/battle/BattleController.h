// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "game/ports/IBattleController.h"

/// Runs a battle. So far it only keeps its time.
class BattleController : public engine::Component, public IBattleController {
    ENGINE_CLASS(BattleController)
public:
    double TimeRemaining() const override;
    IVehicleController* MyVehicle() const override { return nullptr; }
    int MyPlayerId() const override { return -1; }
    float TimeInBattleStage() const override;
    float TimeInBattleRealtime() const override { return TimeInBattleStage(); }
    bool IsTeamMode() const override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    double startTime = 0;
};
