// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IBankModel.h"

/// What the bank offers; empty until its options are read.
class BankModel : public IBankModel {
public:
    const engine::OrderedMap<std::string, std::shared_ptr<VequorProduct>>& ProductCatalog() const override {
        return productCatalog;
    }
    const std::vector<std::string>& VipOffers() const override { return vipOffers; }
    bool IsCurrencySaleGoing() const override { return isCurrencySaleGoing; }

    engine::OrderedMap<std::string, std::shared_ptr<VequorProduct>> productCatalog;
    std::vector<std::string> vipOffers;
    bool isCurrencySaleGoing = false;
};
