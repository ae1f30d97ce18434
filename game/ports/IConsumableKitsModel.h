#pragma once

#include <memory>

#include "engine/base/OrderedMap.h"
#include "game/model/catalogue/ConsumableKitsInfoModel.h"

/// The kits of consumables that are sold.
class IConsumableKitsModel {
public:
    using InfoModelMap = engine::OrderedMap<int, std::shared_ptr<ConsumableKitsInfoModel>>;

    virtual ~IConsumableKitsModel() = default;
    /// By id, in the server's order; empty until the options arrive.
    virtual const InfoModelMap& InfoModels() const = 0;
};
