/*
 * Declares the controller that links the server's prolongation terms, the player's gold and the
 * running battle. It holds no terms or prices itself: they live in the model, which
 * ProcessServerData fills and ProlongGame reads.
 */
#pragma once

#include "engine/base/Value.h"
#include "engine/services/Lifecycle.h"
#include "game/battle/prolong/IProlongBattleController.h"

class BattleServer;
class IProfile;
class IProlongBattleModel;
class ISceneLauncher;
class IServerDataSource;

class ProlongBattleController : public IProlongBattleController,
                                public engine::Initializable,
                                public engine::Disposable {
public:
    ProlongBattleController(IProfile& profile, IServerDataSource& serverDataSource,
                            IProlongBattleModel& prolongBattleModel, BattleServer& battleServer,
                            ISceneLauncher& sceneLauncher);
    void Initialize() override;
    void Dispose() override;

    bool CanBuyProlong() const override;
    void ProlongGame() override;

private:
    void ProcessServerData(engine::Value& options);
    void ReportPurchase(int gold) const;

    /* All five are references that the controller doesn't own, so they must outlive it. */
    IProfile& profile;
    IServerDataSource& serverDataSource;
    IProlongBattleModel& prolongBattleModel;
    BattleServer& battleServer;
    ISceneLauncher& sceneLauncher;
};
