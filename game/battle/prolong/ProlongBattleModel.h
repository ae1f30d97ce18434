/*
 * Stores the prolongation terms in plain fields and announces changes of the current cost. The
 * controller sets the terms from server data, then calls UpdateCurrentProlongCost after each
 * purchase.
 */
#pragma once

#include "game/battle/prolong/IProlongBattleModel.h"
#include "game/ui/binding/ModelBase.h"

class ProlongBattleModel : public ModelBase, public IProlongBattleModel {
    ENGINE_CLASS(ProlongBattleModel)
public:
    bool IsProlongEnabled() const override { return isProlongEnabled; }
    void SetIsProlongEnabled(bool enabled) override { isProlongEnabled = enabled; }
    float TimeRemainsToShowProlong() const override { return timeRemainsToShowProlong; }
    void SetTimeRemainsToShowProlong(float seconds) override { timeRemainsToShowProlong = seconds; }
    int StartedProlongPrice() const override { return startedProlongPrice; }
    void SetStartedProlongPrice(int gold) override { startedProlongPrice = gold; }
    float ProlongIncreaseRatio() const override { return prolongIncreaseRatio; }
    void SetProlongIncreaseRatio(float ratio) override { prolongIncreaseRatio = ratio; }
    float ProlongTimeAdditional() const override { return prolongTimeAdditional; }
    void SetProlongTimeAdditional(float seconds) override { prolongTimeAdditional = seconds; }
    int CurrentProlongCost() const override { return currentProlongCost; }
    /* The only setter that goes through Set, because the cost is the one property registered for
       binding. Writing the field directly would leave the display stale. */
    void SetCurrentProlongCost(int gold) override { Set(currentProlongCost, gold, "CurrentProlongCost"); }
    void UpdateCurrentProlongCost() override;

private:
    /* Until the server's terms arrive, the offer is disabled and every number is 0. */
    bool isProlongEnabled = false;
    float timeRemainsToShowProlong = 0, prolongIncreaseRatio = 0, prolongTimeAdditional = 0;
    int startedProlongPrice = 0, currentProlongCost = 0;
};
