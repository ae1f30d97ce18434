#pragma once

#include <memory>

#include "engine/base/OrderedMap.h"

struct DiscountInfo;

/// A kit of consumables as the shop offers it.
class IConsumableKitsInfoModel {
public:
    virtual ~IConsumableKitsInfoModel() = default;
    virtual bool HasActiveDiscount() const = 0;
    /// Null without one.
    virtual DiscountInfo* Discount() = 0;
};

class IConsumableKitsModel {
public:
    virtual ~IConsumableKitsModel() = default;
    /// By their ids; empty until the kits are known.
    virtual const engine::OrderedMap<int, std::shared_ptr<IConsumableKitsInfoModel>>& InfoModels() const = 0;
};
