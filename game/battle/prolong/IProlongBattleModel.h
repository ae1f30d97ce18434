#pragma once

#include "game/ui/binding/IModelBase.h"

/// The terms on which a player can buy more battle time. Times are in seconds, prices in gold.
class IProlongBattleModel : public virtual IModelBase {
public:
    virtual bool IsProlongEnabled() const = 0;
    virtual void SetIsProlongEnabled(bool enabled) = 0;
    /// The offer shows when at most this much of the battle is left.
    virtual float TimeRemainsToShowProlong() const = 0;
    virtual void SetTimeRemainsToShowProlong(float seconds) = 0;
    /// Of a battle's first purchase.
    virtual int StartedProlongPrice() const = 0;
    virtual void SetStartedProlongPrice(int gold) = 0;
    virtual float ProlongIncreaseRatio() const = 0;
    virtual void SetProlongIncreaseRatio(float ratio) = 0;
    /// What one purchase adds.
    virtual float ProlongTimeAdditional() const = 0;
    virtual void SetProlongTimeAdditional(float seconds) = 0;
    /// Of the next purchase; a change is announced as "CurrentProlongCost".
    virtual int CurrentProlongCost() const = 0;
    virtual void SetCurrentProlongCost(int gold) = 0;
    /// Raises the cost after a purchase.
    virtual void UpdateCurrentProlongCost() = 0;
};
