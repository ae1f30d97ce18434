#pragma once

#include <memory>
#include <vector>

#include "engine/base/OrderedMap.h"
#include "game/model/records/BankRecords.h"
#include "game/ui/binding/IModelBase.h"

/// The bank's part of the server's options.
struct BankData {
    engine::OrderedMap<std::string, std::shared_ptr<VequorProduct>> productCatalog;  // by id, active or not
    engine::OrderedMap<std::string, BankOffer> bankOffers;                           // by product id
    std::vector<VIPOffer> vipOffers;
    std::vector<VIPRenewal> vipRenewals;
    std::int64_t offersEndTime = 0;  // of all special offers, in seconds since 1970
    bool isBlackFriday = false, isNewYear = false;
    engine::OrderedMap<std::string, bool> offerCheckboxes;  // all switches of the offers, by name
    int battlesCountToShowKits = 0;  // hangar entries between two promotions of the kits
};

/// Empty until the options arrive; then it notifies a change of each property.
class IBankModel : public virtual IModelBase {
public:
    const auto& ProductCatalog() const { return data.productCatalog; }
    /// Null when the catalogue lacks it.
    std::shared_ptr<VequorProduct> FindProduct(std::string_view id) const {
        const auto* product = data.productCatalog.Find(id);
        return product ? *product : nullptr;
    }
    const auto& BankOffers() const { return data.bankOffers; }
    const auto& VipOffers() const { return data.vipOffers; }
    const auto& VipRenewals() const { return data.vipRenewals; }
    std::int64_t OffersEndTime() const { return data.offersEndTime; }
    bool IsBlackFriday() const { return data.isBlackFriday; }
    bool IsNewYear() const { return data.isNewYear; }
    const auto& OfferCheckboxes() const { return data.offerCheckboxes; }
    int BattlesCountToShowKits() const { return data.battlesCountToShowKits; }

    // Whether there are offers, whatever their end time.
    bool IsGoldSaleGoing() const { return HasOfferIn(VQ::PriceCurrency::Gold); }
    bool IsSilverSaleGoing() const { return HasOfferIn(VQ::PriceCurrency::Silver); }
    bool IsCurrencySaleGoing() const { return !data.bankOffers.IsEmpty(); }
    bool HasOfferIn(VQ::PriceCurrency currency) const {
        for (const auto& [id, offer] : data.bankOffers) {
            if (offer.Price.Currency == currency) return true;
        }
        return false;
    }

protected:
    BankData data;
};
