#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/OrderedMap.h"

/// Something that the bank sells.
class VequorProduct {
public:
    std::string ID;
    bool IsActive = false;
    double CostForPlayer = 0;   // in real money
    std::string Currency = "";  // of that: its ISO 4217 code, such as "USD"
};

class IBankModel {
public:
    virtual ~IBankModel() = default;
    virtual const engine::OrderedMap<std::string, std::shared_ptr<VequorProduct>>& ProductCatalog() const = 0;
    /// The ids of the products; empty until the options are there.
    virtual const std::vector<std::string>& VipOffers() const = 0;
    virtual bool IsCurrencySaleGoing() const = 0;
};
