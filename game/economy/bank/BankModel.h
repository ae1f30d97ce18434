#pragma once

#include "game/ports/IBankModel.h"
#include "game/ui/binding/ModelBase.h"

namespace Bank {

class BankModel : public ModelBase, public IBankModel {
    ENGINE_CLASS(BankModel)
public:
    const BankData& Data() const { return data; }
    /// Replaces everything at once.
    void InitializeParameters(BankData parsed);
};

/// Which special offers the player has used up. None before the first profile.
class BankProfileDataModel : public ModelBase {
    ENGINE_CLASS(BankProfileDataModel)
public:
    struct Limits {
        bool gold = false, silver = false, vip = false;
    };

    bool IsGoldDiscountLimitReached() const { return reached.gold; }
    bool IsSilverDiscountLimitReached() const { return reached.silver; }
    bool IsVipDiscountLimitReached() const { return reached.vip; }
    void SetLimitsReached(const Limits& limits);

private:
    Limits reached;
};

}  // namespace Bank
