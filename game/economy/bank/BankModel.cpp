/*
 * Holds the parsed bank data and the player's used-up discounts, and tells listeners by property
 * name when they are set.
 */
#include "game/economy/bank/BankModel.h"

ENGINE_MEMBERS(Bank::BankModel, ModelBase) {}
ENGINE_MEMBERS(Bank::BankProfileDataModel, ModelBase) {}

namespace Bank {

void BankModel::InitializeParameters(BankData parsed) {
    // The data is replaced before the first notification, so a listener that also reads other
    // properties finds the new values there. The names are announced whether or not their values
    // differ.
    data = std::move(parsed);
    for (const char* property : {"ProductCatalog", "BankOffers", "VipOffers", "VipRenewals", "OffersEndTime",
                                 "IsBlackFriday", "IsNewYear", "OfferCheckboxes", "BattlesCountToShowKits",
                                 "IsSilverSaleGoing", "IsGoldSaleGoing", "IsCurrencySaleGoing"})
        OnPropertyChanged(property);
}

void BankProfileDataModel::SetLimitsReached(const Limits& limits) {
    Set(reached.gold, limits.gold, "IsGoldDiscountLimitReached");
    Set(reached.silver, limits.silver, "IsSilverDiscountLimitReached");
    Set(reached.vip, limits.vip, "IsVipDiscountLimitReached");
}

}  // namespace Bank
