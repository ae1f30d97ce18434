#pragma once

#include "engine/base/Object.h"
#include "engine/services/Lifecycle.h"
#include "game/app/Dispatcher.h"
#include "game/ports/IGPGSWrapper.h"

/// Reports the silver and gold that the player gets and spends as events of the platform's game service. That service
/// is reached through the hangar's Achievements, so what a battle changes is part of the next report.
class GPGSWrapper : public engine::Object, public IGPGSWrapper, public engine::Disposable {
public:
    GPGSWrapper();
    void Dispose() override { subscriptions.Clear(); }

    /// Whether there is an account id to send to the game server.
    bool IsSignedIn() const override { return !PlayerId().empty(); }
    std::string PlayerId() const override { return accountId; }

    /// Signs in first if necessary. The first totals of a run are only recorded.
    void LogBalanceChange(int silverTotal, int goldTotal);

private:
    void OnMoneyChange(EventId, EventInfo* info);
    void ReportDifferences(int silverTotal, int goldTotal);

    std::string accountId;  // as of the last report: requests ask for it in any scene
    int previousSilverAmountTotal = 0, previousGoldAmountTotal = 0;
    Dispatcher::Subscriptions subscriptions;
};
